import { useState } from 'react';
import { cutSigns, hashOf } from '@/base/text';
import type { StudyMemberModel } from '@/models/study_member_model';
import { textOn } from '@/widgets/theme/color_utils';
import styles from './member_face.module.css';

const colors = ['#4caf50', '#2196f3', '#ff9800', '#9c27b0', '#f44336', '#00bcd4', '#8bc34a', '#ff5722'];

/** It comes from another phone, so nothing but the plain name of a file may follow the folder. */
const fileName = /^[\w-]+(\.[\w-]+)+$/;

/** The avatar that a member has chosen, or the beginning of the name. It fills the box around it. */
export function MemberFace({ member }: { member: StudyMemberModel }) {
  const { userId, nickname, avatarType, displayAvatar } = member;
  const [broken, setBroken] = useState<string | null>(null);
  const type = avatarType?.toLowerCase();
  if (type === 'emoji') return <span className={styles.face}>{displayAvatar ?? '😀'}</span>;
  const picture = displayAvatar ?? 'default.png';
  if (type === 'asset' && fileName.test(picture) && picture !== broken) {
    return <img className={styles.face} src={`assets/avatars/${picture}`} alt="" onError={() => setBroken(picture)} />;
  }
  const color = colors[hashOf(userId) % colors.length]!;
  return (
    <span className={styles.face} style={{ background: color, color: textOn(color) }}>
      {cutSigns(nickname ?? '', 1).toUpperCase() || '?'}
    </span>
  );
}
