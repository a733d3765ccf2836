import { isSameName } from '@/base/text';
import type { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import type { NoteGroup } from '@/models/note_group';
import { confirm } from '@/widgets/dialogs';
import { promptText } from '@/widgets/prompt_text';

interface NameOptions {
  title: string;
  confirmLabel: string;
  hint?: string;
  draft: Draft<{ text: string }>;
  /** Gets the trimmed name. Until it is stored, the dialog stays. */
  store: (name: string) => Promise<boolean>;
  /** Groups whose names can't be given again, whatever the case of their letters. */
  others?: readonly NoteGroup[];
}

export async function askGroupName({ others = [], store, ...options }: NameOptions): Promise<void> {
  await promptText({
    ...options,
    store: async (name) => {
      const isTaken = others.some((group) => isSameName(group.name, name));
      if (name === '') navigator.snackbar('提示', '分组名称不能为空');
      else if (isTaken) {
        navigator.snackbar('提示', `"${name}" 分组已存在，请使用其他名称`, { tone: 'error', duration: 2000 });
      }
      return name !== '' && !isTaken && store(name);
    },
  });
}

export function confirmGroupDeletion(group: NoteGroup): Promise<boolean> {
  return confirm({
    title: '删除分组',
    text: (
      <>
        确定要删除分组"{group.name}"吗？
        <br />
        <br />
        这不会删除分组内的笔记。
      </>
    ),
    confirmLabel: '删除',
    isDangerous: true,
  });
}

/** Asks whether the notes, as they are named here, are to leave the group. */
export function confirmRemoval(notes: string, group: NoteGroup): Promise<boolean> {
  return confirm({
    title: '移除笔记',
    text: (
      <>
        确定要将{notes}从分组"{group.name}"中移除吗？
        <br />
        <br />
        笔记本身不会被删除。
      </>
    ),
    confirmLabel: '移除',
  });
}
