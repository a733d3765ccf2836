import { type ReactNode, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { DrawerIndex } from '@/core/navigation_controller';
import { usePage } from '@/widgets/navigation/page_context';
import styles from './build_drawer_screen.module.css';
import { SidebarMenu } from './sidebar_menu';

interface BuildDrawerScreenProps {
  selectedIndex: DrawerIndex;
  onDestinationSelected: (index: DrawerIndex) => void;
  children: ReactNode;
}

/**
 * The page lies in a sideways scroller to the right of the sidebar, so the browser itself lets it follow the finger
 * and settle at one of the two ends. All that changes on the way is tied to the scroll position in the style sheet.
 */
export function BuildDrawerScreen({ selectedIndex, onDestinationSelected, children }: BuildDrawerScreenProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const isOpening = useRef(false);
  const [isOpen, setOpen] = useState(false);
  const page = usePage();

  const move = useCallback((willOpen: boolean, behavior: ScrollBehavior = 'smooth') => {
    isOpening.current = willOpen;
    scroller.current!.scrollTo({ left: willOpen ? 0 : scroller.current!.scrollWidth, behavior });
  }, []);

  // The back key closes an open drawer before anything else.
  useEffect(() => {
    if (!isOpen) return;
    return page.addBackGuard(() => {
      move(false);
      return false;
    });
  }, [isOpen, page, move]);

  useLayoutEffect(() => {
    const element = scroller.current!;
    element.scrollLeft = element.scrollWidth;
    // A turned or resized screen moves the closed position.
    const observer = new ResizeObserver(() => {
      if (!element.dataset.open) element.scrollLeft = element.scrollWidth;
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

  /** A page that is drawn meanwhile can stop the movement half way. */
  const onScrollEnd = useCallback(() => {
    const { scrollLeft, scrollWidth, clientWidth } = scroller.current!;
    if (scrollLeft > 1 && scrollLeft < scrollWidth - clientWidth - 1) move(isOpening.current, 'instant');
  }, [move]);

  const onDrawerClick = useCallback(() => move(scroller.current!.scrollLeft > 1), [move]);

  return (
    <div
      ref={scroller}
      className={styles.scroller}
      onScroll={onScroll}
      onScrollEnd={onScrollEnd}
      data-open={isOpen || undefined}
    >
      <i className={styles.openPosition} />
      <nav className={styles.sidebar} inert={!isOpen} aria-label="主菜单">
        <SidebarMenu
          selectedIndex={selectedIndex}
          onSelected={(index) => {
            onDrawerClick();
            onDestinationSelected(index);
          }}
        />
      </nav>
      <div className={styles.page}>
        <div className={styles.content} inert={isOpen}>
          {children}
        </div>
        {isOpen && <div className={styles.cover} onClick={onDrawerClick} />}
        <button
          type="button"
          className={styles.menu}
          aria-label={isOpen ? '关闭菜单' : '打开菜单'}
          aria-expanded={isOpen}
          onClick={() => {
            if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
            onDrawerClick();
          }}
        >
          <span className={styles.icon}>
            <i />
            <i />
            <i />
          </span>
        </button>
      </div>
    </div>
  );
}
