/*
 * Offers the focus modes in a page's bar and, for a session that runs without a visible clock, the
 * commands to pause, resume and end it. The two buttons exclude each other: the start menu needs
 * `hasTimeLeft` to be false, the session menu needs it to be true. A chosen mode goes through the
 * duration picker to `startSession`, and once the controller has time left the start menu gives
 * way.
 */
import Pause from '@mui/icons-material/Pause';
import PauseCircleOutline from '@mui/icons-material/PauseCircleOutlineOutlined';
import PlayArrow from '@mui/icons-material/PlayArrow';
import Schedule from '@mui/icons-material/Schedule';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import StopCircle from '@mui/icons-material/StopCircleOutlined';
import { observer } from 'mobx-react-lite';
import { PreferencesController } from '@/core/preferences_controller';
import { FocusMode } from '@/models/focus_log_model';
import { CustomPopupMenuButton, type PopupMenuEntry } from '@/widgets/custom_popup_menu_button';
import { useService } from '@/widgets/navigation/page_context';
import { showDurationPicker } from './dial/duration_picker';
import { FocusAssistantController } from './focus_assistant_controller';
import styles from './focus_assistant_menu.module.css';
import { modeTexts, type RunningMode } from './mode_texts';
import { startSession } from './start_session';
import { isClockShown } from './timer/clock_shown';

/** For the bars of pages. Its place stays empty while the floating clock of a session stands in for it. */
export const FocusAssistantMenu = observer(() => {
  const { hasTimeLeft } = useService(FocusAssistantController);
  return (
    <span className={styles.place}>
      {!hasTimeLeft && <CustomPopupMenuButton icon={<Schedule />} label="专注助手" itemBuilder={entries} />}
      <HiddenSessionMenu />
    </span>
  );
});

/** The way to pause and to end a session whose clock the student has switched off. */
export const HiddenSessionMenu = observer(() => {
  const focus = useService(FocusAssistantController);
  const preferences = useService(PreferencesController);
  if (!focus.hasTimeLeft || isClockShown(focus, preferences)) return null;
  // A falsy `currentMode` takes the texts of `doNotDisturb`, so there is a name to show in that
  // case too.
  const { name } = modeTexts[focus.currentMode || FocusMode.doNotDisturb];
  const Icon = focus.isPaused ? PauseCircleOutline : Schedule;
  // The controller's methods are handed over detached from it, so they have to keep their own
  // `this`.
  return (
    <CustomPopupMenuButton
      icon={<Icon htmlColor="var(--mui-palette-primary-main)" />}
      label={focus.isPaused ? `${name}已暂停` : `${name}进行中`}
      itemBuilder={() => [
        focus.isPaused
          ? { text: '继续', icon: <PlayArrow />, onSelected: focus.resumeTimer }
          : { text: '暂停', icon: <Pause />, onSelected: focus.pauseTimer },
        { text: '结束', icon: <StopCircle />, tone: 'error', onSelected: focus.cancelDurationAndMode },
        settings,
      ]}
    />
  );
});

/**
 * Read only when a menu's entries are built, after the module has been evaluated, so it can stand
 * below the components that use it.
 */
const settings: PopupMenuEntry = {
  text: '设置',
  icon: <SettingsOutlined />,
  // The library loads this menu, and does without the fields.
  onSelected: async () => (await import('./focus_settings_dialog')).showFocusSettings(),
};

const entries = (): PopupMenuEntry[] => [modeEntry(FocusMode.focus), modeEntry(FocusMode.doNotDisturb), settings];

function modeEntry(mode: RunningMode): PopupMenuEntry {
  const { name, Icon } = modeTexts[mode];
  return { text: name, icon: <Icon />, onSelected: () => startDialled(mode) };
}

async function startDialled(mode: RunningMode): Promise<void> {
  // Only `undefined` ends it here; a duration of 0 would still be passed on to `startSession`.
  const duration = await showDurationPicker();
  if (duration !== undefined) await startSession(mode, duration, { isAnnounced: false });
}
