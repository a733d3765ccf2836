import CheckCircle from '@mui/icons-material/CheckCircle';
import NoteAddOutlined from '@mui/icons-material/NoteAddOutlined';
import { useEffect } from 'react';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import { Showcase } from '@/widgets/showcase';
import styles from './empty_note_placeholder.module.css';
import { features } from './feature_showcase';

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

/** Stands in for the list while it has nothing to show, and presents the application's features in turn. */
export function EmptyNotePlaceholder({ message }: { message: string }) {
  const haptics = useService(Haptics);
  useEffect(() => {
    const greeting = setTimeout(() => haptics.tap('light'), 400);
    return () => clearTimeout(greeting);
  }, [haptics]);

  return (
    <div className={styles.page}>
      <div className={styles.head}>
        <NoteAddOutlined />
        <h2>{message}</h2>
        <p>借助AI陪读，让学习变得有趣和高效</p>
      </div>
      <div className={styles.showcase}>
        <Showcase cards={cards} period={4000} onTap={() => haptics.tap('medium')} />
      </div>
    </div>
  );
}
