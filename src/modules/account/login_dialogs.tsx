import { navigator } from '@/core/navigator';
import { confirm } from '@/widgets/dialogs';
import { PuzzleVerifyWidget } from './puzzle_verify_widget';

export function askForLoginConsent(): Promise<boolean> {
  return confirm({
    title: '用户协议及隐私保护',
    text: '为了更好地保护您的权益，请您阅读并同意《用户服务协议》和《隐私政策》的全部条款。',
    cancelLabel: '不同意',
    confirmLabel: '同意并登录',
    dismissible: false,
  });
}

/** Only the back key closes the puzzle unsolved: a drag that ends beside it must not. */
export async function solvePuzzle(): Promise<boolean> {
  const dialog = navigator.dialog<boolean>(
    (handle) => <PuzzleVerifyWidget onResult={(isSolved) => handle.close(isSolved)} />,
    {
      label: '安全验证',
      closesByTapBeside: false,
    },
  );
  return (await dialog.result) === true;
}
