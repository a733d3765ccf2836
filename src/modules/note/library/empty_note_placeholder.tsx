import CheckCircle from '@mui/icons-material/CheckCircle';
import NoteAddOutlined from '@mui/icons-material/NoteAddOutlined';
import { type CSSProperties, useEffect, useState } from 'react';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import styles from './empty_note_placeholder.module.css';
import { features } from './feature_showcase';

const tint = (color: string) => ({ '--feature': color }) as CSSProperties;

/** Stands in for the list while it has nothing to show, and presents the application's features in turn. */
export function EmptyNotePlaceholder({ message }: { message: string }) {
  const haptics = useService(Haptics);
  const [front, setFront] = useState(0);

  useEffect(() => {
    const greeting = setTimeout(() => haptics.tap('light'), 400);
    const rotation = setInterval(() => setFront((index) => (index + 1) % features.length), 4000);
    return () => {
      clearTimeout(greeting);
      clearInterval(rotation);
    };
  }, [haptics]);

  const place = (index: number) => {
    const behind = (index - front + features.length) % features.length;
    return behind === 1 ? styles.next : behind === features.length - 1 ? styles.previous : '';
  };
  return (
    <div className={styles.page}>
      <div className={styles.head}>
        <NoteAddOutlined />
        <h2>{message}</h2>
        <p>借助AI陪读，让学习变得有趣和高效</p>
      </div>
      <div className={styles.showcase}>
        <div className={styles.cards}>
          {features.map(({ title, description, tips, color }, index) => (
            <section
              key={title}
              className={`${styles.feature} ${place(index)}`}
              style={tint(color)}
              aria-hidden={index !== front}
              onClick={() => haptics.tap('medium')}
            >
              <h3>{title}</h3>
              <p>{description}</p>
              <ul>
                {tips.map((tip) => (
                  <li key={tip}>
                    <CheckCircle />
                    {tip}
                  </li>
                ))}
              </ul>
            </section>
          ))}
        </div>
        <div className={styles.dots}>
          {features.map(({ title, color }, index) => (
            <i key={title} className={index === front ? styles.front : ''} style={tint(color)} />
          ))}
        </div>
      </div>
    </div>
  );
}
