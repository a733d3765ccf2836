/*
 * Draws the bar that leads from one list of flashcards to another, and supplies the function that
 * switches main pages, which the empty states of the library use too. A tap passes the index of a
 * list to the navigation controller. The route serves only to tell which button is the current
 * one.
 */
import AutoAwesome from '@mui/icons-material/AutoAwesome';
import ErrorOutline from '@mui/icons-material/ErrorOutlineOutlined';
import PhotoCameraOutlined from '@mui/icons-material/PhotoCameraOutlined';
import type SvgIcon from '@mui/material/SvgIcon';
import { useContext } from 'react';
import { type DrawerIndex, NavigationController } from '@/core/navigation_controller';
import type { RouteName } from '@/core/routes';
import { MainPageContext, usePage, useService } from '@/widgets/navigation/page_context';
import styles from './flashcard_bottom_nav.module.css';

interface FlashcardPage {
  readonly label: string;
  readonly Icon: typeof SvgIcon;
  readonly route: RouteName;
  readonly index: DrawerIndex;
}

/**
 * The order here is the order of the buttons. Routes must be unique, as they are the keys and
 * decide which button is marked.
 */
const pages: readonly FlashcardPage[] = [
  { label: 'AI生成的', Icon: AutoAwesome, route: '/flashcard_summary', index: 'FlashcardSummary' },
  { label: '我拍的', Icon: PhotoCameraOutlined, route: '/my_uploads', index: 'MyUploads' },
  { label: '错题本', Icon: ErrorOutline, route: '/flashcard_summary/mistake_book', index: 'MistakeBook' },
];

/** Switches between the three lists of flashcards. */
export function FlashcardBottomNav({ currentRoute }: { currentRoute: RouteName }) {
  const showMainPage = useMainPages();
  return (
    <nav className={styles.bar} aria-label="题卡">
      {pages.map(({ label, Icon, route, index }) => {
        // A tap on the current button does nothing, so it does not close a page that was opened by
        // itself either.
        const isCurrent = route === currentRoute;
        return (
          <button
            key={route}
            type="button"
            aria-current={isCurrent ? 'page' : undefined}
            onClick={() => !isCurrent && showMainPage(index)}
          >
            <Icon />
            {label}
          </button>
        );
      })}
    </nav>
  );
}

/** Gives a function that shows a main page. A page that was opened by itself makes way for it. */
export function useMainPages(): (index: DrawerIndex) => void {
  // The hooks run while the component is drawn; the returned function may then be called from a
  // handler, where hooks are not allowed.
  const navigation = useService(NavigationController);
  const page = usePage();
  const isMainPage = useContext(MainPageContext);
  return (index) => {
    // The index changes first, so the wanted main page is already set when the page on top of it
    // closes. A main page itself must not be closed.
    navigation.changeIndex(index);
    if (!isMainPage) page.close();
  };
}
