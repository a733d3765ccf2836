import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { NoteGroup } from '@/models/note_group';
import type { NoteController } from '../shared/note_controller';
import { openGroupSheet } from './note_group_bottom_sheet';
import { NoteGroupController } from './note_group_controller';

export function showGroupManagement(): void {
  openGroupSheet({ share: 0.75 });
}

/** Lets the student pick or create the group that takes the notes selected in the library. */
export function showGroupSelection(library: NoteController): void {
  if (library.selectedNotes.length > 0) fileNotes(library.selection.end);
  else navigator.snackbar('提示', '请先选择需要添加到分组的笔记');
}

/** Lets the student pick or create the group that takes this one note, whatever is selected in the library. */
export async function showGroupSelectionForNote(noteId: number): Promise<void> {
  const controller = registry.find(NoteGroupController);
  controller.chooseNotes([String(noteId)]);
  await fileNotes(({ name }) => {
    navigator.snackbar('添加成功', `已将笔记添加到"${name}"分组`, {
      position: 'bottom',
      duration: 2000,
      tone: 'success',
    });
  });
  controller.chooseNotes(null);
}

/** Files the notes that the group controller holds now; returns once the sheet is closed. */
async function fileNotes(onFiled: (group: NoteGroup) => void): Promise<void> {
  const controller = registry.find(NoteGroupController);
  const noteIds = controller.selectedNoteIds;
  const sheet = openGroupSheet({
    share: 0.6,
    onGroupSelected: async (group) => {
      if (!(await controller.addSelectedNotesToGroup(group.id!, noteIds))) return;
      sheet.close();
      onFiled(group);
    },
  });
  await sheet.result;
}
