/*
 * Asks about permissions in two dialogs and gives each answer as a boolean. Both methods open
 * their dialog through the navigator, let its buttons close it with true or false, and wait for
 * the result. Anything other than true counts as a no.
 */
import Button from '@mui/material/Button';
import { navigator } from '@/core/navigator';
import { PermissionDialogs } from '@/core/permission_service';
import { DialogFrame } from './dialogs';
import styles from './permission_dialogs.module.css';

interface PermissionExplanationDialogProps {
  title: string;
  description: string;
  onAllow: () => void;
  onDeny: () => void;
}

/**
 * Keeps no state and doesn't close itself: the callbacks from explain do that, and so settle the
 * answer it waits for.
 */
function PermissionExplanationDialog({ title, description, onAllow, onDeny }: PermissionExplanationDialogProps) {
  return (
    <DialogFrame
      title={<span className={styles.title}>{title}</span>}
      actions={
        <>
          <Button color="inherit" className={styles.button} onClick={onDeny}>
            不允许
          </Button>
          <Button variant="contained" className={styles.button} onClick={onAllow}>
            允许
          </Button>
        </>
      }
    >
      <div className={styles.description}>{description}</div>
    </DialogFrame>
  );
}

export class AppPermissionDialogs extends PermissionDialogs {
  /**
   * The dialog is opened as not dismissible, so that the answer comes from one of its two buttons.
   */
  override async explain(title: string, description: string): Promise<boolean> {
    const answer = await navigator.dialog<boolean>(
      (dialog) => (
        <PermissionExplanationDialog
          title={title}
          description={description}
          onAllow={() => dialog.close(true)}
          onDeny={() => dialog.close(false)}
        />
      ),
      { dismissible: false, label: title },
    ).result;
    // The comparison also turns a result without a value into false, so consent is never assumed.
    return answer === true;
  }

  /**
   * True means that the student chose to go to the settings. Nothing is opened here; that is left
   * to the caller. The permission begins the sentence shown, so it has to be a name that people
   * can read.
   */
  override async showDenied(permission: string): Promise<boolean> {
    const answer = await navigator.dialog<boolean>(
      (dialog) => (
        <DialogFrame
          title={<span className={styles.title}>权限被拒绝</span>}
          actions={
            <>
              <Button className={styles.button} onClick={() => dialog.close(false)}>
                知道了
              </Button>
              <Button variant="contained" className={styles.button} onClick={() => dialog.close(true)}>
                去设置
              </Button>
            </>
          }
        >
          <div className={`${styles.description} ${styles.centred}`}>
            {permission}被拒绝，部分功能可能无法正常使用。{'\n'}您可以在设置中手动开启权限。
          </div>
        </DialogFrame>
      ),
      { label: '权限被拒绝' },
    ).result;
    return answer === true;
  }
}
