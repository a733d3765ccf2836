import ArrowBack from '@mui/icons-material/ArrowBack';
import IconButton from '@mui/material/IconButton';
import type { ReactNode, Ref } from 'react';
import styles from './app_page.module.css';
import { usePage } from './navigation/page_context';

interface AppPageProps {
  title?: ReactNode;
  /** A search field in the title's place. */
  search?: ReactNode;
  /** Replaces the arrow back; null leaves the place empty. */
  leading?: ReactNode;
  actions?: ReactNode;
  /** Stays above the content, below the bar. */
  below?: ReactNode;
  /** Stays below the content. */
  footer?: ReactNode;
  /** For a page whose content scrolls by itself, such as a virtual list. */
  isFixed?: boolean;
  contentRef?: Ref<HTMLDivElement>;
  className?: string;
  children?: ReactNode;
}

/** The frame of a page: its bar with the way back, title and actions, and the content that scrolls beneath. */
export function AppPage(props: AppPageProps) {
  const { title, search, leading = <BackButton />, actions, below, footer, isFixed, contentRef, className } = props;
  return (
    <div className={`${styles.page} ${className ?? ''}`}>
      <header className={styles.bar}>
        {leading}
        {search ?? <h1 className={styles.title}>{title}</h1>}
        {actions}
      </header>
      {below}
      <main ref={contentRef} className={`${styles.content} ${isFixed ? styles.fixed : ''}`}>
        {props.children}
      </main>
      {footer}
    </div>
  );
}

/** Takes the student back, unless the page gives the arrow a task of its own. */
export function BackButton({ onTap }: { onTap?: () => void }) {
  const page = usePage();
  return (
    <IconButton aria-label="返回" color="inherit" onClick={onTap ?? (() => void page.back())}>
      <ArrowBack />
    </IconButton>
  );
}

/** Keeps the place free in which the menu button lies above the main pages. */
export function MenuSpace() {
  return <span className={styles.menuSpace} />;
}
