import { observer } from 'mobx-react-lite';
import { NavigationController } from '@/core/navigation_controller';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';
import { BuildDrawerScreen } from './build_drawer_screen';

/** The page of route "/": the current main page under the drawer. */
export const NavigationScreen = observer(() => {
  const controller = useService(NavigationController);
  const Page = controller.currentPage;
  return (
    <BuildDrawerScreen selectedIndex={controller.currentIndex} onDestinationSelected={controller.changeIndex}>
      {Page ? <Page /> : <LoadingState />}
    </BuildDrawerScreen>
  );
});
