/*
 * Draws each entry of a navigator's stack as a layer of its own, in which only the top one takes
 * input. NavigatorView works out which layers are covered; Layer sees to focus, Escape and
 * freezing, then hands the entry to Page or, for a dialog, sheet or other overlay, to Overlay.
 * Both put the content inside a failure boundary and a Suspense, so that content which breaks or
 * still loads is replaced within its own layer. NavigatorView, Layer and Page are observers and
 * draw again when observable state they read changes.
 */
import { observer } from 'mobx-react-lite';
import { type CSSProperties, Suspense, type UIEvent, useEffect, useRef, useState } from 'react';
import { type Navigator, navigator, type OverlayHandle, type PageHandle, type StackEntry } from '@/core/navigator';
import { useDoubleTapGuard } from '../double_tap_guard';
import { Failure, FailureBoundary } from '../failure_boundary';
import { LoadingState } from '../loading_state';
import { NightTheme } from '../theme/night_theme';
import { BottomSheetFrame } from './bottom_sheet_frame';
import { Freeze } from './freeze';
import styles from './navigator_view.module.css';
import { PageContext } from './page_context';
import { SnackbarHost } from './snackbar_host';
import { useFocusOnTop } from './use_focus_on_top';
import { useKey } from './use_key';
import { useSaveKey } from './use_save_key';

/** Draws the stack of pages, dialogs and sheets, and above them the floating controls and snackbars. */
export const NavigatorView = observer(({ source = navigator }: { source?: Navigator }) => {
  const { top } = source;
  // Open layers below this index are covered. With page, dialog, page, sheet and the second page
  // on top of the pages, it is 2: the first page and its dialog are covered, the page under the
  // sheet is not. Without a top page lastIndexOf gives -1, and nothing is covered.
  const topPage = source.entries.lastIndexOf(source.topPage as StackEntry);
  useSaveKey();
  return (
    <div className={styles.root} onClickCapture={useDoubleTapGuard(top)}>
      {source.entries.map((entry, index) => (
        <Layer key={entry.id} entry={entry} isTop={entry === top} isCovered={index < topPage && entry.isOpen} />
      ))}
      {source.floating.map((entry) => (
        <div key={entry.id} className={styles.floating}>
          <FailureBoundary fallback={() => null}>{entry.render}</FailureBoundary>
        </div>
      ))}
      <SnackbarHost source={source} />
    </div>
  );
});

const Layer = observer(({ entry, isTop, isCovered }: { entry: StackEntry; isTop: boolean; isCovered: boolean }) => {
  const element = useRef<HTMLDivElement>(null);
  // With a duration of 300 a layer freezes 400 ms after it was covered, and thaws in the very
  // render that uncovers it.
  const isFrozen = useLater(isCovered, entry.duration + 100);
  const isPage = entry.kind === 'page';
  const isNight = !isPage && entry.page?.isNight;
  // A page that still loads has nothing to be read out.
  const content = isPage ? (entry.view ?? entry.failure) : entry;
  // An overlay passes itself, which stays the same, so it gets its old focus back when it is on
  // top again. A page passes what it shows, so a view that replaces a failure counts as new.
  useFocusOnTop(element, isTop ? content : null);
  useKey(element, 'Escape', (event) => {
    if (isPage) return;
    event.preventDefault();
    void entry.back({ isKey: true });
  });
  // A covered view may still hear of a scrolling that was under way, but has no elements any more to ask for their place.
  const endScrolling = (event: UIEvent) => isFrozen && event.stopPropagation();
  const moves = isPage ? styles[entry.transition] : styles[entry.kind];
  return (
    <div
      ref={element}
      // A layer that is not on top takes neither touches nor focus, and screen readers skip it.
      inert={!isTop}
      tabIndex={-1}
      role={isPage ? 'group' : undefined}
      data-night={isNight || undefined}
      data-closing={entry.isOpen ? undefined : ''}
      className={`${styles.layer} ${moves}`}
      style={{ '--duration': `${entry.duration}ms` } as CSSProperties}
      onScrollCapture={endScrolling}
      onScrollEndCapture={endScrolling}
    >
      <Freeze isFrozen={isFrozen}>
        {isPage ? <Page page={entry} /> : isNight ? <NightOverlay overlay={entry} /> : <Overlay overlay={entry} />}
      </Freeze>
    </div>
  );
});

const Page = observer(({ page }: { page: PageHandle }) => {
  const View = page.view;
  // A page that doesn't work can't refuse to be left.
  const leave = () => page.close();
  // Must come before the test for a view: a page that failed before it had one would show the
  // loading state for good.
  if (page.failure) return <Failure onRetry={() => page.retry()} onBack={leave} />;
  if (!View) return <LoadingState />;
  return (
    <PageContext value={page}>
      <FailureBoundary fallback={(retry) => <Failure onRetry={retry} onBack={leave} />}>
        {() => (
          <Suspense fallback={<LoadingState />}>
            <View />
          </Suspense>
        )}
      </FailureBoundary>
    </PageContext>
  );
});

const NightOverlay = (props: { overlay: OverlayHandle }) => (
  <NightTheme>
    <Overlay {...props} />
  </NightTheme>
);

function Overlay({ overlay }: { overlay: OverlayHandle }) {
  const content = (
    <FailureBoundary
      fallback={(retry) => <Failure text="内容加载失败，请稍后重试" onRetry={retry} onBack={() => overlay.close()} />}
    >
      {() => <Suspense fallback={<LoadingState />}>{overlay.render(overlay)}</Suspense>}
    </FailureBoundary>
  );
  // A cover fills in no PageContext and has no backdrop. Unless a context lies further out,
  // usePage in it falls back to the navigator's top page, and useService to the registry.
  if (overlay.kind === 'cover') {
    return (
      <div role="dialog" aria-modal="true" aria-label={overlay.options.label} className={styles.coverBox}>
        {content}
      </div>
    );
  }
  return (
    <PageContext value={overlay.page}>
      <div
        className={styles.backdrop}
        onClick={() => {
          // Only an explicit false keeps the overlay open; an option left out counts as true. Like
          // Escape, this goes through back(), while the button of the failure text calls close().
          if (overlay.options.closesByTapBeside ?? true) void overlay.back();
        }}
      />
      {overlay.kind === 'sheet' ? (
        <BottomSheetFrame sheet={overlay}>{content}</BottomSheetFrame>
      ) : (
        <div
          role="dialog"
          aria-modal="true"
          aria-label={overlay.options.label}
          className={overlay.kind === 'drawer' ? styles.drawerBox : styles.dialogBox}
        >
          {content}
        </div>
      )}
    </PageContext>
  );
}

/** True once the value has been true for that long; false at once. */
function useLater(value: boolean, delay: number): boolean {
  const [isLater, setLater] = useState(false);
  useEffect(() => {
    if (!value) {
      // Without this reset, the next time the value turns true it would count as late at once,
      // without the delay.
      setLater(false);
      return;
    }
    const timer = setTimeout(() => setLater(true), delay);
    // A value that turns false before the delay is over never becomes late.
    return () => clearTimeout(timer);
  }, [value, delay]);
  // The effect resets isLater only after a render with the false value, so the value itself has to
  // be asked here too.
  return value && isLater;
}
