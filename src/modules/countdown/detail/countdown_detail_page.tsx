/*
 * Shows one countdown on its own page, with its pin state, a card and a bar of actions. The
 * binding builds a controller from the page's arguments and the home controller, and the view
 * reads that controller for as long as it is drawn. Pinning, deleting and reminders go through the
 * controller, while editing opens the create page and sharing is handed to a helper. Until there
 * is a countdown to draw, a spinner, a failure with a retry or an empty state takes its place.
 */
import ErrorOutlineOutlined from '@mui/icons-material/ErrorOutlineOutlined';
import PushPin from '@mui/icons-material/PushPin';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { navigator, type PageDefinition, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { type CountdownModel, shortTitle } from '@/models/countdown_model';
import { AppPage } from '@/widgets/app_page';
import { confirm } from '@/widgets/dialogs';
import { UnsavedNotice } from '@/widgets/draft_notice';
import { EmptyState } from '@/widgets/empty_state';
import { Failure } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { CountdownHomeController, draftOf } from '../countdown_home_controller';
import { openCreatePage } from '../create/open_create_page';
import { typeColor } from '../type_color';
import { CountdownActionBar } from './countdown_action_bar';
import { CountdownDetailCard } from './countdown_detail_card';
import { CountdownDetailController } from './countdown_detail_controller';
import styles from './countdown_detail_page.module.css';
import { ReminderBottomSheet } from './reminder_bottom_sheet';
import { shareCountdown } from './share_countdown';

const title = '倒数日详情';

const CountdownDetailPage = observer(() => {
  const page = usePage();
  const detail = useService(CountdownDetailController);
  // Detached from the controller here, readAgain has to work without being called as a method of
  // it.
  const { countdown, hasFailed, readAgain } = detail;
  // Past this line undefined means that nothing has been read yet, and null that there is no such
  // countdown. A failed read matters just while the value is undefined, so a countdown already at
  // hand stays on the screen.
  if (countdown) return <Detail detail={detail} countdown={countdown} />;
  return (
    <AppPage title={title}>
      {countdown === undefined && hasFailed ? (
        <Failure text="倒数日没有读取成功" onRetry={readAgain} />
      ) : countdown === undefined ? (
        <LoadingState />
      ) : (
        <EmptyState
          icon={<ErrorOutlineOutlined />}
          title="倒数日不存在或已被删除"
          action={
            <Button variant="contained" onClick={() => page.close()}>
              返回
            </Button>
          }
        />
      )}
    </AppPage>
  );
});

/** One countdown, as large as the screen, and what can be done with it. */
function Detail({ detail, countdown }: { detail: CountdownDetailController; countdown: CountdownModel }) {
  const page = usePage();
  // The sheet gets the controller and not the countdown, so that it reads the current reminders
  // itself and follows each change while it is open.
  const showReminders = () =>
    navigator.sheet((sheet) => <ReminderBottomSheet detail={detail} sheet={sheet} />, {
      label: '提醒设置',
      heights: [0.7],
    });
  const edit = async () => {
    // The create page answers with an id, or with undefined if nothing came of it. An id other
    // than the present one means that the page has to show another record from now on.
    const id = await openCreatePage({ type: countdown.type, countdown }).result;
    if (id !== undefined && id !== countdown.id) detail.follow(id);
  };
  const remove = async () => {
    const text = (
      <>
        确定要删除「{shortTitle(countdown)}」吗？
        <br />
        删除后无法恢复。
      </>
    );
    const isSure = await confirm({ title: '确认删除', text, confirmLabel: '删除', isDangerous: true });
    // The page closes after a confirmed deletion that has succeeded; otherwise the countdown stays
    // open.
    if (isSure && (await detail.delete())) page.close();
  };
  return (
    <div {...typeColor(countdown.getCategoryColor())}>
      <AppPage
        className={styles.page}
        title={title}
        isFixed
        actions={
          countdown.isPinned && (
            <span className={styles.pinned}>
              <PushPin />
              已置顶
            </span>
          )
        }
        below={<UnsavedNotice draft={draftOf(countdown.id)} onEdit={() => void edit()} />}
      >
        <div className={styles.place}>
          <CountdownDetailCard countdown={countdown} />
        </div>
        <CountdownActionBar
          countdown={countdown}
          onShare={() => void shareCountdown(countdown)}
          onReminder={showReminders}
          onPin={() => void detail.switchPin()}
          onEdit={() => void edit()}
          onDelete={() => void remove()}
        />
      </AppPage>
    </div>
  );
}

export const page: PageDefinition<PageOf<'/countdown/detail'>> = {
  view: CountdownDetailPage,
  // The controller has to be in the registry before the view is drawn, because the view looks it
  // up there.
  binding: (handle) => {
    const home = registry.find(CountdownHomeController);
    registry.put(CountdownDetailController, new CountdownDetailController(handle.arguments, home));
  },
};
