/*
 * Opens a dialog that edits the nickname and saves it through the AuthController. The text stays
 * local until it is saved; a refused or failed save keeps the dialog open with the reason under
 * the field, and a successful one closes it and confirms with a snackbar.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { DialogFrame } from '@/widgets/dialogs';
import type { AuthController } from './auth_controller';
import { showSuccess } from './messages';

const longest = 20;

interface NicknameDialogProps {
  auth: AuthController;
  nickname: string;
  dialog: OverlayHandle;
}

export function editNickname(auth: AuthController, nickname: string): void {
  navigator.dialog((dialog) => <NicknameDialog auth={auth} nickname={nickname} dialog={dialog} />, {
    label: '编辑昵称',
  });
}

const NicknameDialog = observer(({ auth, nickname, dialog }: NicknameDialogProps) => {
  const [text, setText] = useState(nickname);
  const [error, setError] = useState('');

  const save = async () => {
    const wanted = text.trim();
    // The length counts after trimming: " a " has 1 character left and is too short, while blanks
    // alone leave nothing and get the message for an empty name.
    if (wanted.length < 2) {
      setError(wanted ? '昵称长度至少2个字符' : '昵称不能为空');
    } else if (await auth.updateProfile({ nickname: wanted })) {
      dialog.close();
      showSuccess('昵称更新成功');
    } else {
      setError(auth.error ?? '更新失败，请重试');
    }
  };

  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew. A submit
        // during a running request is dropped, so two saves do not overlap.
        event.preventDefault();
        if (!auth.isLoading) void save();
      }}
    >
      <DialogFrame
        title="编辑昵称"
        actions={
          <>
            <Button onClick={() => dialog.close()}>取消</Button>
            <Button type="submit" variant="contained" loading={auth.isLoading}>
              保存
            </Button>
          </>
        }
      >
        <TextField
          autoFocus
          fullWidth
          size="small"
          label="昵称"
          placeholder="请输入昵称"
          value={text}
          error={error !== ''}
          helperText={
            <span style={{ display: 'flex', justifyContent: 'space-between' }}>
              <span role="alert">{error}</span>
              {text.length}/{longest}
            </span>
          }
          onChange={(event) => {
            // The old reason no longer fits the changed text, so it goes with the first edit.
            setText(event.target.value);
            setError('');
          }}
          slotProps={{ htmlInput: { maxLength: longest } }}
        />
      </DialogFrame>
    </form>
  );
});
