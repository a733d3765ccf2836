import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { NavigationController } from '@/core/navigation_controller';
import { EmptyState } from '@/widgets/empty_state';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';
import { BuildDrawerScreen } from './build_drawer_screen';

/** The page of route "/": the current main page under the drawer. */
export const NavigationScreen = observer(() => {
  const controller = useService(NavigationController);
  const Page = controller.currentPage;
  return (
    <BuildDrawerScreen selectedIndex={controller.currentIndex} onDestinationSelected={controller.changeIndex}>
      {Page ? <Page /> : controller.hasFailed ? <Failure onRetry={controller.retry} /> : <LoadingState />}
    </BuildDrawerScreen>
  );
});

function Failure({ onRetry }: { onRetry: () => void }) {
  return <EmptyState title="页面打开失败" text="请稍后重试" action={<Button onClick={onRetry}>重试</Button>} />;
}
