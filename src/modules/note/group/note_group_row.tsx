/*
 * Draws one group of the sheet and carries out what the student does with it. With
 * onGroupSelected, the row is a single button that hands the group over and closes the sheet;
 * without it, the row opens the group's page and offers buttons to rename, delete and open. Writes
 * go through the controller, which reports their failures, so their answers are not looked at
 * again here.
 */
import AddCircleOutline from '@mui/icons-material/AddCircleOutlineOutlined';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Folder from '@mui/icons-material/Folder';
import OpenInNew from '@mui/icons-material/OpenInNew';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { log } from '@/base/log';
import { Draft } from '@/core/drafts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { storedNow } from '@/core/stored_now';
import type { NoteGroup } from '@/models/note_group';
import { groupColor } from './group_color';
import { askGroupName, confirmGroupDeletion } from './group_dialogs';
import type { NoteGroupController } from './note_group_controller';
import styles from './note_group_row.module.css';

interface NoteGroupRowProps {
  controller: NoteGroupController;
  sheet: OverlayHandle;
  group: NoteGroup;
  onGroupSelected: ((group: NoteGroup) => unknown) | undefined;
}

export const NoteGroupRow = observer(({ controller, sheet, group, onGroupSelected }: NoteGroupRowProps) => {
  // The sheet stays until the page has given its result. Then the groups are read once more, as
  // their notes may have changed there, and the sheet closes; if opening fails, it stays open.
  const open = async () => {
    try {
      await navigator.toNamed('/group_detail', { arguments: group }).result;
    } catch (error) {
      log('打开分组页面失败: ', error);
      return;
    }
    await controller.loadGroupsWithStats();
    sheet.close();
  };
  // The result of select is not awaited: the sheet closes at once, even while the notes are still
  // being added.
  const choose = (select: (group: NoteGroup) => unknown) => {
    select(group);
    sheet.close();
  };
  const rename = async () => {
    // The key must begin with group/, the id and a slash, because deleteGroup ends the drafts
    // under that prefix.
    const draft = `group/${group.id}/name` as const;
    // Looks the group up in the controller again, since the one in the props may be older; without
    // a stored group, no dialog opens.
    const stored = await storedNow(draft, group, async () => controller.getGroupStats(group.id!)?.group ?? null);
    if (!stored) return;
    await askGroupName({
      title: '修改分组名称',
      confirmLabel: '保存',
      draft: new Draft(draft, { text: stored.name }),
      // Copies from the stored group rather than the props, so that a rename does not put older
      // values back into the other fields.
      store: (name) => controller.updateGroup(stored.copyWith({ name })),
    });
  };
  const remove = async () => {
    if (await confirmGroupDeletion(group)) await controller.deleteGroup(group.id!);
  };
  return (
    <div className={styles.row}>
      <button
        type="button"
        className={styles.group}
        onClick={() => (onGroupSelected ? choose(onGroupSelected) : open())}
      >
        <Folder style={{ color: groupColor(group) }} />
        <span className={styles.texts}>
          <strong>{group.name}</strong>
          包含 {controller.getGroupStats(group.id!)?.noteCount ?? 0} 条笔记
        </span>
        {onGroupSelected && <AddCircleOutline color="primary" />}
      </button>
      {!onGroupSelected && (
        <>
          <IconButton aria-label={`修改 ${group.name}`} onClick={rename}>
            <EditOutlined fontSize="small" />
          </IconButton>
          <IconButton color="error" aria-label={`删除 ${group.name}`} onClick={remove}>
            <DeleteOutlined fontSize="small" />
          </IconButton>
          <IconButton aria-label={`打开 ${group.name}`} onClick={open}>
            <OpenInNew fontSize="small" />
          </IconButton>
        </>
      )}
    </div>
  );
});
