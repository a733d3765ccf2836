/*
 * Fills the empty note list with a heading and a showcase of the features that turns by itself.
 * Without a message it invites the student to write the first note and may point to another
 * address where older notes could be. With one, the message replaces the invitation and the hint
 * is left out.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import NoteAddOutlined from '@mui/icons-material/NoteAddOutlined';
import { useEffect } from 'react';
import { Haptics } from '@/platform/haptics';
import { printedAddress } from '@/platform/printed_address';
import { useService } from '@/widgets/navigation/page_context';
import { Showcase } from '@/widgets/showcase';
import styles from './empty_note_placeholder.module.css';
import { features } from './feature_showcase';

/**
 * Built once when the module loads, so the showcase gets the same array in each render.
 */
const cards = features.map(({ title, color, description, tips }) => ({
  title,
  color,
  content: (
    <>
      <p className={styles.text}>{description}</p>
      <ul className={styles.tips}>
        {tips.map((tip) => (
          <li key={tip}>
            <CheckCircle />
            {tip}
          </li>
        ))}
      </ul>
    </>
  ),
}));

/**
 * Stands in for the list while it has nothing to show, and presents the application's features in turn. The message says
 * why; without one there are no notes at all.
 */
export function EmptyNotePlaceholder({ message }: { message: string | null }) {
  const haptics = useService(Haptics);
  // The hint fits only a library without notes; where a message explains the empty list, the
  // address isn't even looked up.
  const otherAddress = message === null ? printedAddress() : null;
  // A light tap follows 400 ms after the placeholder appears. If it goes away sooner, the cleanup
  // cancels the timer and nothing is felt.
  useEffect(() => {
    const greeting = setTimeout(() => haptics.tap('light'), 400);
    return () => clearTimeout(greeting);
  }, [haptics]);

  return (
    <div className={styles.page}>
      <div className={styles.head}>
        <NoteAddOutlined />
        <h2>{message ?? '开始创建你的第一条笔记吧'}</h2>
        <p>借助AI陪读，让学习变得有趣和高效</p>
        {otherAddress && (
          <p>
            找不到以前的笔记？它们可能保存在另一个网址：
            <a className={styles.address} href={otherAddress}>
              {otherAddress}
            </a>
          </p>
        )}
      </div>
      <div className={styles.showcase}>
        <Showcase cards={cards} period={4000} onTap={() => haptics.tap('medium')} />
      </div>
    </div>
  );
}
