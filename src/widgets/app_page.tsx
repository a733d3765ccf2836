import ArrowBack from '@mui/icons-material/ArrowBack';
import IconButton from '@mui/material/IconButton';
import { type ReactNode, type Ref, useContext } from 'react';
import styles from './app_page.module.css';
import { MainPageContext, usePage } from './navigation/page_context';

interface AppPageProps {
  title?: ReactNode;
  /** A search field in the title's place. */
  search?: ReactNode;
  /** Gives the arrow back a task of its own. */
  onBack?: () => void;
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

/**
 * The frame of a page: its bar with title and actions, and the content that scrolls beneath. The bar begins with the way
 * back, on a main page with the place of the menu button.
 */
export function AppPage(props: AppPageProps) {
  const { title, search, onBack, actions, below, footer, isFixed, contentRef, className } = props;
  const isMainPage = useContext(MainPageContext);
  return (
    <div className={`${styles.page} ${className ?? ''}`}>
      <header className={styles.bar}>
        {isMainPage ? <span className={styles.menuSpace} /> : <BackButton onTap={onBack} />}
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

function BackButton({ onTap }: { onTap?: () => void }) {
  const page = usePage();
  return (
    <IconButton aria-label="返回" color="inherit" onClick={onTap ?? (() => void page.back())}>
      <ArrowBack />
    </IconButton>
  );
}
