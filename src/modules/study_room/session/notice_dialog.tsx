import Button from '@mui/material/Button';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { DialogFrame } from '@/widgets/dialogs';

/** Tells what the student has to know before going on. The result is true once "确定" was tapped. */
export function openNotice(title: string, text: string): OverlayHandle<true> {
  return navigator.dialog<true>(
    (dialog) => (
      <DialogFrame title={title} actions={<Button onClick={() => dialog.close(true)}>确定</Button>}>
        {text}
      </DialogFrame>
    ),
    { label: title },
  );
}

export const tellOfClosedRoom = () =>
  openNotice('房间已关闭', '该房间已被关闭或结束。如果您是房主，可以尝试重新激活房间。');
