/*
 * Draws the bar of buttons that start something new from a fixed table of labels, icons and tap
 * handlers. Writing a note and the photo menu are called directly, while the other two entries
 * navigate to a named route.
 */
import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import CameraAltRounded from '@mui/icons-material/CameraAltRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import { navigator } from '@/core/navigator';
import { writeNote } from '../create/new_notes';
import styles from './note_list_bottom_input_bar.module.css';
import { showPhotoMenu } from './photo_menu';

/**
 * The label also serves as the React key, so two entries must not share one.
 */
const entries = [
  { label: '记一记', Icon: EditOutlined, onTap: writeNote },
  { label: '拍一拍', Icon: CameraAltRounded, onTap: showPhotoMenu },
  { label: '问一问', Icon: AutoAwesomeOutlined, onTap: () => navigator.toNamed('/chat') },
  { label: '自习室', Icon: GroupsOutlined, onTap: () => navigator.toNamed('/study-room') },
];

/** Where everything new begins. */
export function NoteListBottomInputBar() {
  return (
    <nav className={styles.bar} aria-label="新建">
      {entries.map(({ label, Icon, onTap }) => (
        <button key={label} type="button" className={styles.button} onClick={onTap}>
          <Icon />
          {label}
        </button>
      ))}
    </nav>
  );
}
