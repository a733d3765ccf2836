/*
 * Draws the page of one group from a `GroupDetailController`, which the page's binding registers
 * and the view looks up again. The view hands that controller down to small parts, several of them
 * observers, so that a change redraws the parts that read it. Selection mode is the state they
 * share: it switches the title and the actions, hides the add button and changes what a tap on a
 * card does. Taps go back to the controller, whose changes then reach the parts again.
 */
import Add from '@mui/icons-material/Add';
import Close from '@mui/icons-material/Close';
import DescriptionOutlined from '@mui/icons-material/DescriptionOutlined';
import PlayArrow from '@mui/icons-material/PlayArrow';
import RemoveCircleOutline from '@mui/icons-material/RemoveCircleOutlineOutlined';
import Button from '@mui/material/Button';
import Fab from '@mui/material/Fab';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { PageDefinition, PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { NoteModel } from '@/models/note_model';
import { FocusAssistantMenu } from '@/modules/focus/focus_assistant_menu';
import { AppPage } from '@/widgets/app_page';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import { EmptyState } from '@/widgets/empty_state';
import { ListStates } from '@/widgets/list/list_states';
import { VirtualList } from '@/widgets/list/virtual_list';
import { EndedByBack } from '@/widgets/navigation/ended_by_back';
import { useService } from '@/widgets/navigation/page_context';
import { CardAction } from '../library/card_action';
import { NoteCard } from '../library/note_card';
import { GroupDetailController } from './group_detail_controller';
import styles from './group_detail_view.module.css';
import { GroupFigures } from './group_figures';

export const page: PageDefinition<PageOf<'/group_detail'>> = {
  view: GroupDetailView,
  // Puts the controller where `useService` in the view looks for it, under the same class. The
  // page's argument is the group; its notes are read by the controller.
  binding: (handle) => {
    registry.put(GroupDetailController, new GroupDetailController(handle.arguments));
  },
};

interface PartProps {
  controller: GroupDetailController;
}

/** One group: how well its notes are known, and the notes themselves. */
function GroupDetailView() {
  const controller = useService(GroupDetailController);
  return (
    <AppPage
      isFixed
      className={styles.page}
      title={<Title controller={controller} />}
      actions={<Actions controller={controller} />}
    >
      <Content controller={controller} />
      <AddButton controller={controller} />
    </AppPage>
  );
}

/**
 * The properties are taken out of the controller while the observer renders, so MobX tracks them
 * although they stand in the parameter list.
 */
const Title = observer(({ controller: { isSelectionMode, selectedNotes } }: PartProps) =>
  isSelectionMode ? `已选择 ${selectedNotes.length} 项` : '分组详情',
);

/**
 * One of two sets of buttons stands here: those for the selected notes, or the menu and the start
 * of a review.
 */
const Actions = observer(({ controller }: PartProps) =>
  controller.isSelectionMode ? (
    <SelectionActions controller={controller} />
  ) : (
    <>
      <FocusAssistantMenu />
      <Button
        variant="contained"
        size="small"
        className={styles.start}
        startIcon={<PlayArrow />}
        // Before that it would be a review of nothing.
        disabled={!controller.hasLoaded}
        onClick={controller.startReview}
      >
        开始复习
      </Button>
    </>
  ),
);

function SelectionActions({ controller }: PartProps) {
  // The methods can be taken off the controller, and passed as bare handlers elsewhere in this
  // view, only because it binds them with `autoBind`. Without that they would lose `this`.
  const { confirmRemoveSelectedNotes, cancelSelection } = controller;
  return (
    <>
      <EndedByBack end={cancelSelection} />
      <IconButton
        color="error"
        aria-label="移出选中笔记"
        title="移出选中笔记"
        onClick={() => void confirmRemoveSelectedNotes()}
      >
        <RemoveCircleOutline />
      </IconButton>
      <IconButton
        color="inherit"
        aria-label="取消选择"
        title="取消选择"
        onClick={() => {
          // "开始复习" comes back to this place.
          ignoreSecondTap();
          cancelSelection();
        }}
      >
        <Close />
      </IconButton>
    </>
  );
}

/**
 * Is gone during a selection, so notes can't be added until that has ended.
 */
const AddButton = observer(({ controller }: PartProps) =>
  controller.isSelectionMode ? null : (
    <Fab
      color="primary"
      className={styles.add}
      aria-label="添加笔记到分组"
      title="添加笔记到分组"
      onClick={controller.addNotes}
    >
      <Add />
    </Fab>
  ),
);

/**
 * The controller itself serves as the list, since it passes on the loading and failure state of
 * its notes. A retry reads the members of the group first and then the notes.
 */
const Content = ({ controller }: PartProps) => (
  <ListStates list={controller} failure={{ title: '笔记没有读取成功' }} onRetry={controller.loadGroupNotes}>
    <Notes controller={controller} />
  </ListStates>
);

/**
 * The note for an empty group stands in the footer and not in place of the list, so the figures in
 * the header stay visible with no notes. Keys are the stored ids, which let a card keep its
 * identity when its note changes or others leave.
 */
const Notes = observer(({ controller }: PartProps) => (
  <VirtualList
    items={controller.notes}
    keyOf={(note) => note.id!}
    header={<GroupFigures controller={controller} />}
    footer={<div className={styles.end}>{controller.isEmpty && <NoNotes />}</div>}
  >
    {(note) => (
      <div className={styles.row}>
        <GroupCard controller={controller} note={note} />
      </div>
    )}
  </VirtualList>
));

const NoNotes = () => (
  <EmptyState icon={<DescriptionOutlined />} title="此分组中还没有笔记" text="点击右下角按钮添加笔记" />
);

/**
 * Each card asks for its own selection within its own observer, so selecting one more note redraws
 * that card and not its neighbours. Starting or ending the selection redraws them all, because
 * each also reads `isSelectionMode`. A long press toggles the note in either mode and so can start
 * a selection.
 */
const GroupCard = observer(({ controller, note }: PartProps & { note: NoteModel }) => (
  <NoteCard
    note={note}
    isSelected={controller.isSelected(note)}
    isSelectionMode={controller.isSelectionMode}
    onTap={() => controller.handleNoteTap(note)}
    onLongPress={() => controller.toggleNoteSelection(note)}
    action={
      <CardAction
        icon={<RemoveCircleOutline />}
        text="从分组移出"
        isRemoval
        onTap={() => void controller.confirmRemoveNote(note)}
      />
    }
  />
));
