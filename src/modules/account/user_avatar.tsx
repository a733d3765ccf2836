import CircularProgress from '@mui/material/CircularProgress';
import { type ReactNode, useEffect, useState } from 'react';
import { log } from '@/base/log';
import { cutText } from '@/base/text';
import styles from './user_avatar.module.css';

/** Stored for a student who has removed the picture. */
export const removedAvatar = 'default_avatar';

interface UserAvatarProps {
  /** As the account keeps it: a data URL or a web address. */
  avatar: string | null;
  /** Stands for a missing picture and for one that can't be shown. */
  fallback: ReactNode;
}

/** The student's picture as a disc that fills its place. */
export function UserAvatar({ avatar, fallback }: UserAvatarProps) {
  return (
    <span className={styles.avatar}>
      {!avatar || avatar === removedAvatar ? fallback : <Picture key={avatar} avatar={avatar} fallback={fallback} />}
    </span>
  );
}

function Picture({ avatar, fallback }: { avatar: string; fallback: ReactNode }) {
  const isKnown = /^(data:image|https?:\/\/)/.test(avatar);
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>(isKnown ? 'loading' : 'failed');
  useEffect(() => {
    if (!isKnown) log(`⚠️ 无法识别的头像: ${cutText(avatar, 50)}`);
  }, [isKnown, avatar]);
  if (state === 'failed') return fallback;
  return (
    <>
      <img src={avatar} alt="" onLoad={() => setState('shown')} onError={() => setState('failed')} />
      {state === 'loading' && <CircularProgress size="40%" color="inherit" className={styles.spinner} aria-hidden />}
    </>
  );
}
