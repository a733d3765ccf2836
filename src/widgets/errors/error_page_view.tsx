/*
 * Draws an error as a card that covers the screen and opens it through the navigator.
 * CoveringErrorPages takes the page data from the core's error handling and lays the view over the
 * current pages. The close button and both actions end in the same cover.close(), so the view
 * holds no state of its own.
 */
import Close from '@mui/icons-material/Close';
import ErrorOutlined from '@mui/icons-material/ErrorOutlined';
import Lock from '@mui/icons-material/Lock';
import Login from '@mui/icons-material/Login';
import WifiOff from '@mui/icons-material/WifiOff';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import type { CSSProperties } from 'react';
import { type ErrorAction, type ErrorPageData, ErrorPages } from '@/core/errors/error_pages';
import { navigator } from '@/core/navigator';
import styles from './error_page_view.module.css';

const icons = { login: Login, lock: Lock, offline: WifiOff, error: ErrorOutlined };
// Dark enough for the white label of the button.
const colors = { orange: '#c2570c', grey: '#616161', red: '#c62828' };

/** A failure in the middle of the screen. Whatever is tapped closes it first. */
function ErrorPageView({ page, onClose }: { page: ErrorPageData; onClose: () => void }) {
  const Icon = icons[page.icon];
  // Builds the handler for one button. Closing comes before the action, so that whatever the
  // action opens does not meet this cover. An action without onTap merely closes.
  const act = (action: ErrorAction) => () => {
    onClose();
    action.onTap?.();
  };
  // The cast is needed because CSSProperties knows no custom properties such as --color.
  return (
    <div className={styles.cover} style={{ '--color': colors[page.color] } as CSSProperties}>
      <div className={styles.card}>
        <IconButton aria-label="关闭" className={styles.close} onClick={onClose}>
          <Close />
        </IconButton>
        <div className={styles.icon}>
          <Icon fontSize="inherit" />
        </div>
        <h2 className={styles.title}>{page.title}</h2>
        <p className={styles.message}>{page.message}</p>
        <Button fullWidth variant="contained" size="large" className={styles.primary} onClick={act(page.primary)}>
          {page.primary.label}
        </Button>
        {page.secondary && (
          <Button fullWidth className={styles.secondary} onClick={act(page.secondary)}>
            {page.secondary.label}
          </Button>
        )}
      </div>
    </div>
  );
}

/**
 * Gives ErrorPages its way of drawing. It covers the screen with whatever page it is handed and
 * does not itself look for one that is already open.
 */
export class CoveringErrorPages extends ErrorPages {
  override open(page: ErrorPageData) {
    return navigator.cover((cover) => <ErrorPageView page={page} onClose={() => cover.close()} />, {
      label: page.title,
    });
  }
}
