import { type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react';
import type { DrawerIndex } from '@/core/navigation_controller';
import { navigator } from '@/core/navigator';
import { EndedByBack } from '@/widgets/navigation/ended_by_back';
import { MainPageContext } from '@/widgets/navigation/page_context';
import { useFocusOnTop } from '@/widgets/navigation/use_focus_on_top';
import styles from './build_drawer_screen.module.css';
import { SidebarMenu } from './sidebar_menu';

interface BuildDrawerScreenProps {
  selectedIndex: DrawerIndex;
  /** Another one takes the focus, as every new page does. Null while there is none yet. */
  shownPage: unknown;
  onDestinationSelected: (index: DrawerIndex) => void;
  children: ReactNode;
}

/**
 * The page lies in a sideways scroller to the right of the sidebar, so the browser itself lets it follow the finger
 * and settle at one of the two ends. All that changes on the way is tied to the scroll position in the style sheet.
 */
export function BuildDrawerScreen(props: BuildDrawerScreenProps) {
  const { selectedIndex, shownPage, onDestinationSelected, children } = props;
  const scroller = useRef<HTMLDivElement>(null);
  /** Where the menu sent the drawer, or the finger left it. */
  const isWantedOpen = useRef(false);
  const isMovedByFinger = useRef(false);
  const [isOpen, setOpen] = useState(false);
  const sidebar = useRef<HTMLElement>(null);
  const main = useRef<HTMLElement>(null);
  useFocusOnTop(sidebar, isOpen);
  useFocusOnTop(main, isOpen ? null : shownPage);

  const move = useCallback((willOpen: boolean, isAtOnce = navigator.isStill) => {
    isWantedOpen.current = willOpen;
    isMovedByFinger.current = false;
    const left = willOpen ? 0 : scroller.current!.scrollWidth;
    scroller.current!.scrollTo({ left, behavior: isAtOnce ? 'instant' : 'smooth' });
  }, []);

  useLayoutEffect(() => {
    const element = scroller.current!;
    // Also when the page comes to light again: what lay covered has lost its place.
    isWantedOpen.current = false;
    element.scrollLeft = element.scrollWidth;
    // A turned or resized screen moves the closed position. The first call comes a moment after this, and must not undo
    // a tap that was faster.
    const observer = new ResizeObserver(() => {
      if (!isWantedOpen.current && !element.dataset.open) element.scrollLeft = element.scrollWidth;
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  // Scroll positions can be fractional, so both ends have a tolerance of one pixel.
  const onScroll = useCallback(() => {
    const { scrollLeft, scrollWidth, clientWidth } = scroller.current!;
    if (scrollLeft <= 1) setOpen(true);
    else if (scrollLeft >= scrollWidth - clientWidth - 1) setOpen(false);
  }, []);

  const onFinger = useCallback(() => {
    isMovedByFinger.current = true;
  }, []);

  /**
   * Only the student moves the drawer. A page that is drawn meanwhile can stop it half way or send it back, and whatever
   * scrolls a button into view can pull it open.
   */
  const onScrollEnd = useCallback(() => {
    const { scrollLeft, scrollWidth, clientWidth } = scroller.current!;
    const isAtOpen = scrollLeft <= 1;
    const isAtClosed = scrollLeft >= scrollWidth - clientWidth - 1;
    if (isMovedByFinger.current) {
      // A finger may rest half way.
      if (!isAtOpen && !isAtClosed) return;
      isWantedOpen.current = isAtOpen;
      isMovedByFinger.current = false;
    } else if (!(isWantedOpen.current ? isAtOpen : isAtClosed)) {
      move(isWantedOpen.current, true);
    }
  }, [move]);

  return (
    <div
      ref={scroller}
      className={styles.scroller}
      onScroll={onScroll}
      onScrollEnd={onScrollEnd}
      onTouchMove={onFinger}
      onWheel={onFinger}
      data-open={isOpen || undefined}
    >
      <i className={styles.openPosition} />
      <nav ref={sidebar} className={styles.sidebar} inert={!isOpen} tabIndex={-1} aria-label="主菜单">
        <SidebarMenu
          selectedIndex={selectedIndex}
          onSelected={(index) => {
            move(false);
            onDestinationSelected(index);
          }}
        />
      </nav>
      <section ref={main} tabIndex={-1} className={styles.page}>
        <button
          type="button"
          className={styles.menu}
          aria-label={isOpen ? '关闭菜单' : '打开菜单'}
          aria-expanded={isOpen}
          onClick={() => move(!isOpen)}
        >
          <span className={styles.icon}>
            <i />
            <i />
            <i />
          </span>
        </button>
        <div className={styles.content} inert={isOpen}>
          <MainPageContext value={true}>{children}</MainPageContext>
        </div>
        {isOpen && <div className={styles.cover} onClick={() => move(false)} />}
        {isOpen && <EndedByBack end={() => move(false)} />}
      </section>
    </div>
  );
}
