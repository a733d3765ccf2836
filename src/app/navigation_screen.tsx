import { observer } from 'mobx-react-lite';
import { NavigationController } from '@/core/navigation_controller';
import { Failure, FailureBoundary } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';
import { BuildDrawerScreen } from './build_drawer_screen';

/** The page of route "/": the current main page under the drawer. */
export const NavigationScreen = observer(() => {
  const controller = useService(NavigationController);
  const { currentPage: Page, currentIndex } = controller;
  const goHome = currentIndex === 'HOME' ? undefined : () => controller.changeIndex('HOME');
  return (
    <BuildDrawerScreen selectedIndex={currentIndex} onDestinationSelected={controller.changeIndex}>
      {Page ? (
        <FailureBoundary subject={Page} fallback={(retry) => <Failure onRetry={retry} onBack={goHome} />}>
          {() => <Page />}
        </FailureBoundary>
      ) : controller.hasFailed ? (
        <Failure onRetry={controller.retry} onBack={goHome} />
      ) : (
        <LoadingState />
      )}
    </BuildDrawerScreen>
  );
});
