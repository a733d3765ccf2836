/*
 * Shows the note groups in a sheet, either to pick one for notes or to manage them; the presence
 * of onGroupSelected decides which, from the title down to what a row does. NoteGroupController
 * holds the groups, the search and the selected notes, while the sheet keeps just the id of the
 * group that carries the tip. Creating a group runs through the name dialog, the store, the offer
 * to add the selected notes and then perhaps the tip.
 */
import Add from '@mui/icons-material/Add';
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import Close from '@mui/icons-material/Close';
import FolderOutlined from '@mui/icons-material/FolderOutlined';
import TouchApp from '@mui/icons-material/TouchApp';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { Draft } from '@/core/drafts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import type { NoteGroup } from '@/models/note_group';
import { Preferences } from '@/platform/preferences';
import { ListStates } from '@/widgets/list/list_states';
import { useService } from '@/widgets/navigation/page_context';
import { SheetHeader } from '@/widgets/sheet_header';
import { askGroupName } from './group_dialogs';
import styles from './note_group_bottom_sheet.module.css';
import { NoteGroupController } from './note_group_controller';
import { NoteGroupRow } from './note_group_row';

interface SheetOptions {
  /** The part of the screen that the sheet is given. It opens a little lower and can be drawn up over the whole. */
  share: number;
  /** Takes the group that the student picks for notes. Without it, the sheet is there to manage the groups. */
  onGroupSelected?: (group: NoteGroup) => unknown;
}

/**
 * The handle goes into the content so that the header and the rows can work on this very sheet. A
 * share of 0.6 gives the heights 0.51 and 0.95.
 */
export function openGroupSheet({ share, onGroupSelected }: SheetOptions): OverlayHandle {
  return navigator.sheet((sheet) => <NoteGroupBottomSheet sheet={sheet} onGroupSelected={onGroupSelected} />, {
    heights: [share * 0.85, 0.95],
    label: onGroupSelected ? '选择分组' : '笔记分组',
  });
}

const blue = 0xff2196f3;
const hideTipKey = 'hideGroupTooltip';

type SheetProps = Pick<SheetOptions, 'onGroupSelected'> & { sheet: OverlayHandle };

const NoteGroupBottomSheet = observer(({ sheet, onGroupSelected }: SheetProps) => {
  const controller = useService(NoteGroupController);
  const preferences = useService(Preferences);
  const [tipGroupId, setTipGroupId] = useState<string | null>(null);
  // Reads the groups again whenever the sheet mounts. The void matters: React takes what an effect
  // returns for its cleanup, and a promise is none. A failed read ends up in hasFailed, so nothing
  // has to be caught here.
  useEffect(() => void controller.loadGroupsWithStats(), [controller]);

  const createGroup = async () => {
    // The cast keeps the type wide. The assignment happens inside the store callback, which
    // TypeScript does not follow, so a plain null would stay narrowed to null after the dialog.
    let group = null as NoteGroup | null;
    await askGroupName({
      title: '创建新分组',
      hint: '输入分组名称，如：期末复习',
      confirmLabel: '创建',
      draft: new Draft('new-group', { text: '' }),
      // Answers false when no group was stored. The group is kept outside because the steps after
      // the dialog need its id and the name it was really stored under.
      store: async (name) => {
        group = await controller.createGroup(name, blue);
        return group !== null;
      },
      others: controller.groups,
    });
    if (!group) return;
    // Without onGroupSelected, the undefined argument brings in the default of fillNewGroup, which
    // adds the selected notes itself.
    await controller.fillNewGroup(group, onGroupSelected);
    // The tip belongs to managing and stays away once hideTip has set the preference. It hangs
    // below the row with this id, so a search that filters the new group out hides it too.
    if (!onGroupSelected && !preferences.getBool(hideTipKey)) setTipGroupId(group.id);
  };
  const hideTip = () => {
    preferences.setBool(hideTipKey, true);
    setTipGroupId(null);
  };

  const { filteredGroups: groups, selectedNoteIds } = controller;
  return (
    <div className={styles.sheet}>
      <SheetHeader title={onGroupSelected ? '选择分组' : '笔记分组'} sheet={sheet} />
      {onGroupSelected && (
        <p className={styles.info}>
          <CheckCircleOutlined />
          {selectedNoteIds.length > 1
            ? `已选择 ${selectedNoteIds.length} 条笔记，请点击下方想加入的分组`
            : '请选择要添加笔记的分组'}
        </p>
      )}
      <ListStates
        list={controller}
        failure={{ title: '分组没有读取成功' }}
        onRetry={controller.loadGroupsWithStats}
        empty={<NoGroups isSearched={controller.searchQuery !== ''} />}
      >
        <div className={styles.groups}>
          {groups.map((group) => (
            <div key={group.id}>
              <NoteGroupRow controller={controller} sheet={sheet} group={group} onGroupSelected={onGroupSelected} />
              {group.id === tipGroupId && <Tip onClose={hideTip} />}
            </div>
          ))}
        </div>
      </ListStates>
      <Button variant="contained" size="large" className={styles.create} startIcon={<Add />} onClick={createGroup}>
        创建新分组
      </Button>
    </div>
  );
});

const NoGroups = ({ isSearched }: { isSearched: boolean }) => (
  <div className={styles.nothing}>
    <FolderOutlined />
    {isSearched
      ? '没有找到匹配的分组'
      : '创建分组，将笔记进行分类管理，如模拟考试、期末复习等，长按笔记可将多条添加到分组中'}
  </div>
);

/**
 * The inline ref is a new function on each render, so React calls it again and the scroll is
 * repeated; with 'nearest' nothing moves while the tip is in full view.
 */
function Tip({ onClose }: { onClose: () => void }) {
  return (
    <div className={styles.tip} ref={(tip) => tip?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })}>
      <TouchApp />
      试试长按笔记，可将多条笔记添加到分组
      <IconButton size="small" aria-label="不再提示" onClick={onClose}>
        <Close fontSize="inherit" />
      </IconButton>
    </div>
  );
}
