/*
 * Tells in a dialog what the gestures of the floating button do, and turns the way it was closed
 * into a yes or no. The gestures and the 25 minutes are only described here; the button's own
 * handlers carry them out, so both must be changed together.
 */
import KeyboardDoubleArrowUp from '@mui/icons-material/KeyboardDoubleArrowUp';
import OpenWith from '@mui/icons-material/OpenWith';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import TouchApp from '@mui/icons-material/TouchAppOutlined';
import Button from '@mui/material/Button';
import { navigator } from '@/core/navigator';
import { DialogFrame } from '@/widgets/dialogs';
import styles from './choices.module.css';

const title = '免打扰悬浮按钮可以这样用';

const gestures = [
  { Icon: TouchApp, name: '单击', text: '快速开启25分钟勿扰模式' },
  { Icon: KeyboardDoubleArrowUp, name: '双击', text: '快速开启25分钟专注模式' },
  { Icon: TimerOutlined, name: '长按', text: '自定义时长和模式' },
  { Icon: OpenWith, name: '拖拽', text: '移动到合适位置' },
];

/** True when the student need not see it again. */
export async function showFocusGuide(): Promise<boolean> {
  const guide = navigator.dialog<boolean>(
    (dialog) => (
      <DialogFrame
        title={title}
        actions={
          <Button fullWidth variant="contained" onClick={() => dialog.close(true)}>
            知道了，不再展示
          </Button>
        }
      >
        <ul className={styles.gestures}>
          {gestures.map(({ Icon, name, text }) => (
            <li key={name}>
              <Icon />
              <strong>{name}</strong>
              {text}
            </li>
          ))}
        </ul>
        <p className={styles.note}>专注模式仅全屏显示，勿扰模式限制应用切换和通知</p>
      </DialogFrame>
    ),
    { label: title, closesByTapBeside: false },
  );
  // A dialog closed without the button has no true to give; the comparison makes that false, and
  // the next tap on the ball shows the guide again.
  return (await guide.result) === true;
}
