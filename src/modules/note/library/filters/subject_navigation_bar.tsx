/*
 * Shows the subjects as a row of buttons that filter the notes and can be dragged into another
 * order. Until the counts are there, a placeholder stands in; after that the bar is either folded,
 * with chips for the chosen subjects, or unfolded, with the sortable row. Taps, folding and moves
 * all go to the controller, and the observer redraws from it. The row may leave out some subjects,
 * so positions on screen are not positions in the controller's list.
 */
import { useSortable } from '@dnd-kit/sortable';
import AccountBalance from '@mui/icons-material/AccountBalance';
import Biotech from '@mui/icons-material/Biotech';
import Calculate from '@mui/icons-material/Calculate';
import HistoryEdu from '@mui/icons-material/HistoryEdu';
import KeyboardArrowDown from '@mui/icons-material/KeyboardArrowDown';
import KeyboardArrowUp from '@mui/icons-material/KeyboardArrowUp';
import Language from '@mui/icons-material/Language';
import MenuBook from '@mui/icons-material/MenuBook';
import Psychology from '@mui/icons-material/Psychology';
import Public from '@mui/icons-material/Public';
import School from '@mui/icons-material/School';
import Science from '@mui/icons-material/Science';
import Spa from '@mui/icons-material/Spa';
import { observer } from 'mobx-react-lite';
import type { ComponentType, CSSProperties } from 'react';
import type { TagModel } from '@/models/tag_model';
import { ignoreSecondTap, useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { SortedItems } from '@/widgets/list/sorted_items';
import { tagColor } from '@/widgets/tag_colors';
import type { NoteController } from '../../shared/note_controller';
import { NoteTagChip } from '../note_tag_chip';
import { SubjectBarRoom } from './subject_bar_room';
import styles from './subject_navigation_bar.module.css';

/**
 * Looked up by the exact subject name; a name that is not listed here gets the School icon.
 */
const icons: ReadonlyMap<string, ComponentType> = new Map([
  ['语文', MenuBook],
  ['数学', Calculate],
  ['英语', Language],
  ['物理', Science],
  ['化学', Biotech],
  ['生物', Spa],
  ['政治', AccountBalance],
  ['历史', HistoryEdu],
  ['地理', Public],
  ['科学', Psychology],
]);

/** Narrows the library to one subject. Held for a moment, a subject can be moved to another place. */
export const SubjectNavigationBar = observer(({ controller }: { controller: NoteController }) => {
  const { subjectTags } = controller;
  // Which subjects to show depends on their counts, so this has to be settled before the filtering
  // below.
  if (!controller.hasSubjectCounts) return <SubjectBarRoom controller={controller} />;
  const isSelected = (tag: TagModel) => controller.selectedSubjects.some((selected) => selected.equals(tag));
  // A chosen subject stays in sight without notes too, or nobody could see why the list is empty.
  const shown = subjectTags.filter((tag) => controller.getSubjectNoteCount(tag.name) > 0 || isSelected(tag));
  // Happens when no subject has notes and none is selected.
  if (shown.length === 0) return null;
  const fold = () => {
    // The list moves by the height of the bar.
    ignoreSecondTap();
    // The same handler folds and unfolds, since it only flips the state kept on the controller.
    controller.toggleSubjectBarExpanded();
  };
  if (!controller.isSubjectBarExpanded) {
    return (
      <nav className={styles.folded} aria-label="学科">
        {controller.selectedSubjects.map((tag) => (
          <NoteTagChip key={tag.id} label={tag.name} onDeleted={() => controller.filterBySubject(tag)} />
        ))}
        <button type="button" className={styles.unfold} onClick={fold}>
          点击展开学科导航
          <span className={styles.badge}>
            <KeyboardArrowDown />
          </span>
        </button>
      </nav>
    );
  }
  const move = (...ids: readonly [moved: number, other: number]) => {
    // Searched in the full list and not in the shown one, because hidden subjects count too. With
    // A, B, C, D and B hidden, C is second on screen but has index 2 here.
    const [from, to] = ids.map((id) => subjectTags.findIndex((tag) => tag.id === id));
    // A move towards the end is passed one index further, a move towards the start as it is. In A,
    // B, C, D, dropping A on C gives (0, 3), and dropping D on B gives (3, 1).
    controller.reorderSubjectTags(from!, to! > from! ? to! + 1 : to!);
  };
  return (
    <nav className={styles.bar} aria-label="学科">
      <SortedItems isHorizontal ids={shown.map((tag) => tag.id!)} onMoved={move} className={styles.list}>
        {shown.map((tag) => (
          <Subject
            key={tag.id}
            tag={tag}
            count={controller.getSubjectNoteCount(tag.name)}
            isSelected={isSelected(tag)}
            onTap={() => controller.filterBySubject(tag)}
          />
        ))}
      </SortedItems>
      <button type="button" className={styles.fold} aria-label="收起学科导航" onClick={fold}>
        <span className={styles.badge}>
          <KeyboardArrowUp />
        </span>
      </button>
    </nav>
  );
});

interface SubjectProps {
  tag: TagModel;
  count: number;
  isSelected: boolean;
  onTap: () => void;
}

function Subject({ tag, count, isSelected, onTap }: SubjectProps) {
  // The id must be the one listed for this tag in the ids of SortedItems, or dnd-kit cannot match
  // the button to its place.
  const { setNodeRef, attributes, listeners, transform, transition, isDragging } = useSortable({ id: tag.id! });
  const Icon = icons.get(tag.name) ?? School;
  // Only the horizontal offset is used, so a dragged subject stays in its row. The offset is set
  // through translate while dnd-kit's transition names transform, so the name is swapped;
  // otherwise the shift would not be animated.
  const style = {
    '--subject': tagColor(tag.name),
    translate: transform ? `${transform.x}px` : undefined,
    transition: transition?.replace('transform', 'translate'),
  } as CSSProperties;
  // Of dnd-kit's attributes only aria-describedby is taken, since they also carry an aria-pressed
  // that would compete with the one for the selection. The double tap guard is a hook called
  // inside this markup, so no early return may be put before it.
  return (
    <button
      ref={setNodeRef}
      type="button"
      className={isDragging ? `${styles.item} ${styles.lifted}` : styles.item}
      style={style}
      aria-pressed={isSelected}
      aria-describedby={attributes['aria-describedby']}
      onClickCapture={useDoubleTapGuard(isSelected)}
      onClick={onTap}
      {...listeners}
    >
      <span className={styles.icon}>
        <Icon />
      </span>
      <span className={styles.name}>{tag.name}</span>
      <span className={styles.count}>{count}</span>
    </button>
  );
}
