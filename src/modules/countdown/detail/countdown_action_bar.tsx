/*
 * Shows the five actions of a countdown as icon buttons and hands each tap to the owner's
 * callback. Nothing is stored here: the pin's look and name follow the countdown that is passed
 * in. Clicks run through the double tap guard on the toolbar first, in the capture phase, and then
 * reach the button.
 */
import Delete from '@mui/icons-material/Delete';
import Edit from '@mui/icons-material/Edit';
import Notifications from '@mui/icons-material/Notifications';
import PushPin from '@mui/icons-material/PushPin';
import PushPinOutlined from '@mui/icons-material/PushPinOutlined';
import Share from '@mui/icons-material/Share';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { registry } from '@/core/registry';
import type { CountdownModel } from '@/models/countdown_model';
import { Haptics } from '@/platform/haptics';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { useService } from '@/widgets/navigation/page_context';
import { AwesomeNotificationService } from '../reminders/awesome_notification_service';
import styles from './countdown_detail_page.module.css';

interface CountdownActionBarProps {
  countdown: CountdownModel;
  onShare: () => void;
  onReminder: () => void;
  onPin: () => void;
  onEdit: () => void;
  onDelete: () => void;
}

export const CountdownActionBar = observer(({ countdown, ...actions }: CountdownActionBarProps) => {
  const { isPinned, reminders } = countdown;
  // Read while drawing, so that the badge can follow a change of the permission. With
  // notifications off the count is 0 and the badge is left out, even if reminders are stored. Ten
  // or more show as 9+.
  const { notificationsEnabled } = useService(AwesomeNotificationService);
  // What will not ring doesn't count.
  const count = notificationsEnabled ? (reminders?.length ?? 0) : 0;
  // A double tap would unpin what it has pinned.
  const guard = useDoubleTapGuard(isPinned);
  return (
    <div className={styles.bar} role="toolbar" aria-label="操作" onClickCapture={guard}>
      <Action name="分享" icon={<Share />} onTap={actions.onShare} />
      <Action name="提醒" icon={<Notifications />} onTap={actions.onReminder}>
        {count > 0 && <i className={styles.badge}>{count > 9 ? '9+' : count}</i>}
      </Action>
      <Action
        name={isPinned ? '取消置顶' : '置顶'}
        icon={isPinned ? <PushPin /> : <PushPinOutlined />}
        look={isPinned ? styles.active : undefined}
        onTap={actions.onPin}
      />
      <Action name="编辑" icon={<Edit />} onTap={actions.onEdit} />
      <Action name="删除" icon={<Delete />} look={styles.danger} onTap={actions.onDelete} />
    </div>
  );
});

interface ActionProps {
  name: string;
  icon: ReactNode;
  /**
   * A class for the button; undefined leaves it in the plain colour of the bar.
   */
  look?: string;
  onTap: () => void;
  children?: ReactNode;
}

/**
 * The icon says nothing to a screen reader, so the name serves both as tooltip and as accessible
 * label. Children come after the icon inside the button, which makes the badge part of its text.
 */
const Action = ({ name, icon, look, onTap, children }: ActionProps) => (
  <Tooltip title={name}>
    <IconButton
      className={look}
      color="inherit"
      aria-label={name}
      onClick={() => {
        // Comes before the callback, so the finger feels the tap whatever the action goes on to
        // do.
        registry.find(Haptics).tap();
        onTap();
      }}
    >
      {icon}
      {children}
    </IconButton>
  </Tooltip>
);
