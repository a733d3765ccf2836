/*
 * Switches between two sets of buttons depending on whether a selection is in progress. During
 * one, the buttons act on the selected notes through the controller; otherwise they lead to
 * groups, search and a menu with sorting, selecting and filters. Only the outermost component
 * observes the controller, and it reads just the selection state, so that is what swaps the sets.
 * Dialogs and sheets opened from here receive the same controller and write their results to it.
 */
import Close from '@mui/icons-material/Close';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Favorite from '@mui/icons-material/Favorite';
import FavoriteBorder from '@mui/icons-material/FavoriteBorder';
import FilterAltOutlined from '@mui/icons-material/FilterAltOutlined';
import FolderOutlined from '@mui/icons-material/FolderOutlined';
import MoreVert from '@mui/icons-material/MoreVert';
import School from '@mui/icons-material/School';
import Search from '@mui/icons-material/Search';
import SelectAll from '@mui/icons-material/SelectAll';
import Sort from '@mui/icons-material/Sort';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { navigator } from '@/core/navigator';
import { CustomPopupMenuButton, type PopupMenuEntry } from '@/widgets/custom_popup_menu_button';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import { EndedByBack } from '@/widgets/navigation/ended_by_back';
import { showGroupManagement, showGroupSelection } from '../group/filing';
import { openKeywordFilter } from '../keywords/open_keyword_filter';
import type { NoteController } from '../shared/note_controller';
import { showMasteryFilterDialog } from './filters/mastery_filter_dialog';
import { SortOptionsDialog } from './filters/sort_options_dialog';
import { deleteSelection, toggleFavoriteOfSelection } from './selection_actions';

/** What can be done with the library or, as long as notes are selected, with these. */
export const NoteActionBar = observer(({ controller }: { controller: NoteController }) =>
  controller.selection.isSelecting ? (
    <SelectionActions controller={controller} />
  ) : (
    <LibraryActions controller={controller} />
  ),
);

function SelectionActions({ controller }: { controller: NoteController }) {
  // Taken off the selection and called without it, by the close button and through EndedByBack, so
  // it has to work without its receiver.
  const { end } = controller.selection;
  return (
    <>
      <EndedByBack end={end} />
      <Action label="添加到分组" icon={<FolderOutlined />} onTap={() => showGroupSelection(controller)} />
      <Action label="删除所选" icon={<DeleteOutlined />} onTap={() => void deleteSelection(controller)} />
      <Action
        label="收藏/取消收藏"
        icon={<FavoriteBorder />}
        onTap={() => void toggleFavoriteOfSelection(controller)}
      />
      <Action label="取消选择" icon={<Close />} onTap={end} />
    </>
  );
}

/**
 * Leaves the end of the selection to onTap. The label doubles as tooltip and accessible name,
 * because the button shows only an icon.
 */
function Action({ label, icon, onTap }: { label: string; icon: ReactNode; onTap: () => void }) {
  return (
    <IconButton
      color="primary"
      aria-label={label}
      title={label}
      onClick={() => {
        // Other buttons stand there once the selection has ended.
        ignoreSecondTap();
        // Runs after the guard is set, since this call may already replace the buttons under the
        // finger.
        onTap();
      }}
    >
      {icon}
    </IconButton>
  );
}

/**
 * Needs no observer: nothing of the controller is read while rendering, only when the menu asks
 * for its entries.
 */
function LibraryActions({ controller }: { controller: NoteController }) {
  return (
    <>
      <IconButton color="inherit" aria-label="分组管理" title="分组管理" onClick={showGroupManagement}>
        <FolderOutlined />
      </IconButton>
      <IconButton
        color="inherit"
        aria-label="搜索笔记"
        title="搜索笔记"
        onClick={() => navigator.toNamed('/note/search')}
      >
        <Search />
      </IconButton>
      <CustomPopupMenuButton
        icon={<MoreVert htmlColor="var(--mui-palette-text-primary)" />}
        label="更多"
        itemBuilder={() => menuEntries(controller)}
      />
    </>
  );
}

/**
 * Called through itemBuilder, so the entries reflect the controller at the moment the menu asks
 * for them and not at the last render of the bar.
 */
function menuEntries(controller: NoteController): PopupMenuEntry[] {
  // Decides the wording of the last entry, which names what a tap will lead to: while only
  // favourites are shown it offers all notes, with the filled heart.
  const { showFavoritesOnly } = controller;
  return [
    { text: '排序', icon: <Sort />, onSelected: () => showSortDialog(controller) },
    { text: '多选模式', icon: <SelectAll />, onSelected: controller.toggleAllNotes },
    { text: '关键词筛选', icon: <FilterAltOutlined />, onSelected: () => openKeywordFilter(controller) },
    { text: '掌握程度筛选', icon: <School />, onSelected: () => showMasteryFilterDialog(controller) },
    {
      text: showFavoritesOnly ? '所有笔记' : '仅显示收藏',
      icon: showFavoritesOnly ? <Favorite /> : <FavoriteBorder />,
      onSelected: controller.toggleFavoriteFilter,
    },
  ];
}

/**
 * Unlike the mastery filter, the sort dialog has no opener of its own, so the handle is passed to
 * it here.
 */
function showSortDialog(controller: NoteController): void {
  navigator.dialog((dialog) => <SortOptionsDialog controller={controller} dialog={dialog} />, { label: '排序方式' });
}
