/*
 * Draws an avatar as emoji text or as a picture, with a person icon in place of a picture that
 * fails to load.
 */
import Person from '@mui/icons-material/Person';
import { useState } from 'react';
import { log } from '@/base/log';
import { type AvatarModel, AvatarType } from '@/models/avatar_model';
import styles from './avatar_widget.module.css';

/** The face under which a student sits in a study room. */
export function AvatarWidget({ avatar: { type, value }, size }: { avatar: AvatarModel; size: number }) {
  // Keeps the value that failed instead of a mere flag, so a different picture is tried afresh
  // without any reset.
  const [broken, setBroken] = useState('');
  const fail = () => {
    log(`头像图片加载失败: ${value}`);
    setBroken(value);
  };
  const isEmoji = type === AvatarType.emoji;
  const isNobody = !isEmoji && value === broken;
  return (
    <span
      className={`${styles.avatar} ${isNobody ? styles.nobody : ''}`}
      style={{ width: size, height: size, fontSize: size * 0.7 }}
    >
      {isEmoji ? value : isNobody ? <Person fontSize="inherit" /> : <img src={value} alt="" onError={fail} />}
    </span>
  );
}
