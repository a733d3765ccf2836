/*
 * Builds the popup menu of one note from its flags and its place in the review plan. The entries
 * are put together by a builder function, in the order note, reviews, deletion and times, with
 * dividers between. Choosing one hands over to the interaction controller, the review actions, the
 * group selection or the navigator, so the menu itself changes no data. The note must have been
 * stored, because its id is taken as present.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EventNote from '@mui/icons-material/EventNote';
import FlashOn from '@mui/icons-material/FlashOn';
import FolderOpen from '@mui/icons-material/FolderOpen';
import PushPin from '@mui/icons-material/PushPin';
import PushPinOutlined from '@mui/icons-material/PushPinOutlined';
import Star from '@mui/icons-material/Star';
import StarBorder from '@mui/icons-material/StarBorder';
import ToggleOff from '@mui/icons-material/ToggleOffOutlined';
import ToggleOn from '@mui/icons-material/ToggleOn';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import { TimeUtils } from '@/base/time_texts';
import { navigator } from '@/core/navigator';
import { ReviewService } from '@/data/review/review_service';
import type { MemoryHealth } from '@/models/memory_health';
import type { NoteModel } from '@/models/note_model';
import { formatNextReviewTime, pauseReviews, reviewNow, startReviews } from '@/modules/review/note_menu_actions';
import { CustomPopupMenuButton, type PopupMenuEntry } from '@/widgets/custom_popup_menu_button';
import { useService } from '@/widgets/navigation/page_context';
import { showGroupSelectionForNote } from '../group/filing';
import { NoteInteractionController } from './note_interaction_controller';

interface NoteMoreMenuProps {
  note: NoteModel;
  /** The menu stands on the note's own page. */
  isDetailView?: boolean;
}

/** All that can be done with a single note, behind three dots. */
export function NoteMoreMenu({ note, isDetailView = false }: NoteMoreMenuProps) {
  const reviews = useService(ReviewService);
  return (
    <CustomPopupMenuButton
      icon={isDetailView ? verticalDots : horizontalDots}
      label="更多操作"
      itemBuilder={() => [
        ...noteEntries(note, isDetailView),
        'divider',
        ...reviewEntries(note.id!, reviews.getMemoryHealth(note.id!)),
        'divider',
        {
          text: '删除',
          icon: <DeleteOutlined />,
          tone: 'error',
          // The interaction controller keeps no state between actions, so a new one is made on
          // selection and looks up the note controller at that moment.
          onSelected: () => new NoteInteractionController().deleteNote(note),
        },
        'divider',
        [`创建: ${TimeUtils.formatDateTime(note.createTime)}`, `编辑: ${TimeUtils.formatDateTime(note.updateTime)}`],
      ]}
    />
  );
}

/**
 * Drawn once in a row around the center (12, 12) and shared by both icons.
 */
const dots = (
  <>
    <circle cx="5" cy="12" r="2" />
    <circle cx="12" cy="12" r="2" />
    <circle cx="19" cy="12" r="2" />
  </>
);
const horizontalDots = (
  <svg viewBox="0 0 24 24" width="1em" height="1em" fill="currentColor" aria-hidden="true">
    {dots}
  </svg>
);
/**
 * A quarter turn about the center stands the row upright: the dot at (5, 12) moves to (12, 5).
 */
const verticalDots = (
  <svg viewBox="0 0 24 24" width="1em" height="1em" fill="currentColor" aria-hidden="true">
    <g transform="rotate(90 12 12)">{dots}</g>
  </svg>
);

function noteEntries(note: NoteModel, isDetailView: boolean): PopupMenuEntry[] {
  const noteId = note.id!;
  // Left out on the note's own page, where it would lead to the page already open.
  const open: PopupMenuEntry = {
    text: '查看详情',
    icon: <VisibilityOutlined />,
    onSelected: () => navigator.toNamed('/note', { arguments: { noteId } }),
  };
  // For pin and favorite, the text names what a tap will do, while the icon shows the present
  // state. A pinned note thus has a filled pin beside the words for unpinning.
  return [
    {
      text: note.isPinned ? '取消置顶' : '置顶',
      icon: note.isPinned ? <PushPin color="primary" /> : <PushPinOutlined />,
      onSelected: () => new NoteInteractionController().toggleNotePinned(note),
    },
    ...(isDetailView ? [] : [open]),
    {
      text: note.isFavorite ? '取消收藏' : '收藏',
      icon: note.isFavorite ? <Star color="secondary" /> : <StarBorder />,
      onSelected: () => new NoteInteractionController().toggleNoteFavorite(note),
    },
    { text: '添加到分组', icon: <FolderOpen />, onSelected: () => showGroupSelectionForNote(noteId) },
  ];
}

/**
 * Null health means that the note has no running review plan, and a single entry offers to start
 * one. With a plan there are three: pausing it, viewing it, and reviewing at once, which also
 * tells the next planned time.
 */
function reviewEntries(noteId: number, health: MemoryHealth | null): PopupMenuEntry[] {
  if (!health) {
    // Staying open lets the menu show the entries of the new plan right where the tap was made.
    return [{ text: '开启复习', icon: <ToggleOff />, staysOpen: true, onSelected: () => startReviews(noteId) }];
  }
  return [
    { text: '关闭复习', icon: <ToggleOn />, tone: 'primary', onSelected: () => pauseReviews(noteId) },
    {
      text: '查看复习计划',
      icon: <EventNote color="primary" />,
      isIndented: true,
      onSelected: () => navigator.toNamed('/note_review_plan', { arguments: { noteId } }),
    },
    {
      text: '立即复习',
      icon: <FlashOn color="primary" />,
      isIndented: true,
      detail: `下次复习: ${formatNextReviewTime(health.nextReviewTime)}`,
      // Reviews now whatever the planned time is; the detail above is for information.
      onSelected: () => reviewNow(noteId),
    },
  ];
}
