import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined';
import { observer } from 'mobx-react-lite';
import { useEffect, useMemo, useRef } from 'react';
import { Failure } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import styles from './note_supplement_system.module.css';
import { NoteSupplementSystemController } from './note_supplement_system_controller';
import { SupplementContentCard } from './supplement_content_card';

interface NoteSupplementSystemProps {
  noteId: number;
  /** A note without supplements then shows no title either: for pages on which none can be added. */
  hidesWhenEmpty?: boolean;
}

/** All that the student has added to a note. Its place is below the note's text, on a page that scrolls. */
export const NoteSupplementSystem = observer(({ noteId, hidesWhenEmpty = false }: NoteSupplementSystemProps) => {
  const controller = useMemo(() => new NoteSupplementSystemController(noteId), [noteId]);
  useEffect(() => controller.follow(), [controller]);
  if (hidesWhenEmpty && !controller.hasFailed && !controller.supplementItems?.length) return null;
  return (
    <section aria-label="补充内容">
      <h2 className={styles.title}>
        <LibraryBooksOutlined />
        补充内容
      </h2>
      <SupplementContentList controller={controller} />
    </section>
  );
});

const SupplementContentList = observer(({ controller }: { controller: NoteSupplementSystemController }) => {
  const { supplementItems, shownItems, shownCount, hasMore, hasFailed, showMore, readAgain } = controller;
  if (!supplementItems) {
    return hasFailed ? <Failure text="内容加载失败，请稍后重试" onRetry={readAgain} /> : <LoadingState />;
  }
  if (supplementItems.length === 0) return null;
  return (
    <div className={styles.list}>
      {shownItems.map((item) => (
        <SupplementContentCard key={item.id} item={item} />
      ))}
      {hasMore && <EndDetector key={shownCount} onSeen={showMore} />}
    </div>
  );
});

/** Lies over the last cards, so that more are there before the student reaches the end. */
function EndDetector({ onSeen }: { onSeen: () => void }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const observer = new IntersectionObserver((changes) => changes.some((change) => change.isIntersecting) && onSeen());
    observer.observe(place.current!);
    return () => observer.disconnect();
  }, [onSeen]);
  return <div ref={place} className={styles.end} />;
}
