/*
 * Fills the drawer with whatever the controller holds: its page if there is one, otherwise the
 * failure view, otherwise the loading state. A choice in the menu goes back to the controller, and
 * the observer draws the result.
 */
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { NavigationController } from '@/core/navigation_controller';
import { Failure, FailureBoundary } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { BuildDrawerScreen } from './build_drawer_screen';

/** The page of route "/": the current main page under the drawer. */
export const NavigationScreen = observer(() => {
  const controller = useService(NavigationController);
  const { currentPage: Page, currentIndex } = controller;
  const isHome = currentIndex === 'HOME';
  // Undefined on HOME, where a way back from a failure would lead to the same page.
  const goHome = isHome ? undefined : () => controller.changeIndex('HOME');
  const page = usePage();
  // The back key leaves the application only from the notes.
  useEffect(() => {
    if (isHome) return;
    // React gets the return value as the effect's cleanup, so the guard doesn't outlast a change
    // to HOME.
    return page.addBackGuard(() => {
      controller.changeIndex('HOME');
      return false;
    });
  }, [isHome, page, controller]);
  return (
    <BuildDrawerScreen
      selectedIndex={currentIndex}
      shownPage={controller.isLoading ? null : Page}
      onDestinationSelected={controller.changeIndex}
    >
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
