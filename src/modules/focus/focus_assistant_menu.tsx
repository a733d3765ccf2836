import Schedule from '@mui/icons-material/Schedule';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { observer } from 'mobx-react-lite';
import { FocusMode } from '@/models/focus_log_model';
import { CustomPopupMenuButton, type PopupMenuEntry } from '@/widgets/custom_popup_menu_button';
import { useService } from '@/widgets/navigation/page_context';
import { showDurationPicker } from './dial/duration_picker';
import { FocusAssistantController } from './focus_assistant_controller';
import styles from './focus_assistant_menu.module.css';
import { showFocusSettings } from './focus_settings_dialog';
import { modeTexts, type RunningMode } from './mode_texts';
import { startSession } from './start_session';

/** For the bars of pages. Its place stays empty while a session runs: the floating clock stands in for it. */
export const FocusAssistantMenu = observer(() => {
  const { hasTimeLeft } = useService(FocusAssistantController);
  return (
    <span className={styles.place}>
      {!hasTimeLeft && <CustomPopupMenuButton icon={<Schedule />} label="专注助手" itemBuilder={entries} />}
    </span>
  );
});

const entries = (): PopupMenuEntry[] => [
  modeEntry(FocusMode.focus),
  modeEntry(FocusMode.doNotDisturb),
  { text: '设置', icon: <SettingsOutlined />, onSelected: showFocusSettings },
];

function modeEntry(mode: RunningMode): PopupMenuEntry {
  const { name, Icon } = modeTexts[mode];
  return { text: name, icon: <Icon />, onSelected: () => startDialled(mode) };
}

async function startDialled(mode: RunningMode): Promise<void> {
  const duration = await showDurationPicker();
  if (duration !== undefined) await startSession(mode, duration, { isAnnounced: false });
}
