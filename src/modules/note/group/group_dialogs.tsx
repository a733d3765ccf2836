import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import type { NoteGroup } from '@/models/note_group';
import { confirm, DialogFrame } from '@/widgets/dialogs';

interface NameOptions {
  title: string;
  confirmLabel: string;
  initial?: string;
  hint?: string;
  /** Groups whose names can't be given again, whatever the case of their letters. */
  others?: readonly NoteGroup[];
}

/** Gives the trimmed name, or undefined when the student thinks better of it. */
export function askGroupName(options: NameOptions): Promise<string | undefined> {
  return navigator.dialog<string>((dialog) => <GroupNameDialog dialog={dialog} {...options} />, {
    label: options.title,
  }).result;
}

function GroupNameDialog({ dialog, ...options }: NameOptions & { dialog: OverlayHandle<string> }) {
  const { title, confirmLabel, initial = '', hint, others = [] } = options;
  const [text, setText] = useState(initial);
  const submit = () => {
    const name = text.trim();
    if (name === '') {
      navigator.snackbar('提示', '分组名称不能为空');
    } else if (others.some((group) => group.name.toLowerCase() === name.toLowerCase())) {
      navigator.snackbar('提示', `"${name}" 分组已存在，请使用其他名称`, { tone: 'error', duration: 2000 });
    } else {
      dialog.close(name);
    }
  };
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      <DialogFrame
        title={title}
        actions={
          <>
            <Button onClick={() => dialog.close()}>取消</Button>
            <Button type="submit" variant="contained">
              {confirmLabel}
            </Button>
          </>
        }
      >
        <TextField
          autoFocus
          fullWidth
          size="small"
          placeholder={hint}
          value={text}
          onChange={(event) => setText(event.target.value)}
          slotProps={{ htmlInput: { 'aria-label': '分组名称' } }}
        />
      </DialogFrame>
    </form>
  );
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
