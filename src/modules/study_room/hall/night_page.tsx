import type { ReactNode } from 'react';
import { AppPage } from '@/widgets/app_page';
import styles from './night_page.module.css';

interface NightPageProps {
  title: string;
  /** Stands below the title. */
  text?: string;
  actions?: ReactNode;
  children: ReactNode;
}

/** The study rooms are dark, whichever theme the phone has: a column of cards below a fixed header. */
export function NightPage({ title, text, actions, children }: NightPageProps) {
  return (
    <div className={styles.night}>
      <AppPage title={title} actions={actions} below={text && <p className={styles.text}>{text}</p>}>
        <div className={styles.column}>{children}</div>
      </AppPage>
    </div>
  );
}

export function NightCard({ title, children }: { title: ReactNode; children: ReactNode }) {
  return (
    <section className={styles.card}>
      <h2>{title}</h2>
      {children}
    </section>
  );
}
