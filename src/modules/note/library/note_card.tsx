/*
 * Draws a note as a card whose parts depend on where it stands: a grid drops keywords, tags and
 * menu, search results drop keywords and allow a longer preview, and a selection swaps menu and
 * action for a circle. The card takes its note and flags as props and reports taps and long
 * presses to its owner, holding no state. Only the foot is an observer, so changes in the review
 * plan and the passing of time redraw that part alone.
 */
import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import { observeMinutes } from '@/core/today';
import { ReviewService } from '@/data/review/review_service';
import type { NoteModel } from '@/models/note_model';
import { TagCategory } from '@/models/tag_model';
import { useService } from '@/widgets/navigation/page_context';
import { pressHandlers } from '@/widgets/press_handlers';
import { tagColor } from '@/widgets/tag_colors';
import { TextWithMatches } from '@/widgets/text_with_matches';
import { cardIcons } from './card_icons';
import styles from './note_card.module.css';
import { NoteMoreMenu } from './note_more_menu';
import { previewOf, searchPreviewOf } from './note_preview';
import { describeReview, formatUpdateTime } from './note_times';

interface NoteCardProps {
  note: NoteModel;
  onTap: () => void;
  onLongPress: () => void;
  /**
   * Also has an effect outside selection mode, where the card is marked in a different style and
   * shows no circle.
   */
  isSelected?: boolean;
  /** A selection is in progress, so every card shows its circle. */
  isSelectionMode?: boolean;
  isGridView?: boolean;
  isSearchResult?: boolean;
  /** What the search looks for, marked in the preview. */
  searchTerms?: readonly string[];
  /** All that can be done with the note, behind three dots. */
  hasMenu?: boolean;
  /** A `CardAction` that the list around the card adds. It gives way to a selection. */
  action?: ReactNode;
}

/** A note in a list, a grid or among search results. Made of plain elements, because lists are long. */
export function NoteCard(props: NoteCardProps) {
  const { note, onTap, onLongPress, isSelected, isSelectionMode, isGridView, isSearchResult, action } = props;
  // Left out, hasMenu counts as true, but it cannot force the menu into a grid or a selection:
  // true with isGridView still gives no menu.
  const hasMenu = (props.hasMenu ?? true) && !isGridView && !isSelectionMode;
  // Entries that do not apply are false or undefined and are filtered out before joining. A
  // selected card in a list outside selection mode gets card and marked.
  const classes = [
    styles.card,
    isGridView && styles.grid,
    isSelected && (isSelectionMode ? styles.selected : styles.marked),
  ];
  // The press handlers sit on the whole article. The title button has none of its own; its events
  // bubble up to the article, while the button gives the keyboard something to focus.
  return (
    <article translate="no" className={classes.filter(Boolean).join(' ')} {...pressHandlers(onTap, onLongPress)}>
      <div className={hasMenu ? `${styles.head} ${styles.withMenu}` : styles.head}>
        {isSelectionMode && (
          <span className={isSelected ? `${styles.circle} ${styles.checked}` : styles.circle}>
            {isSelected && cardIcons.check}
          </span>
        )}
        <h2 className={styles.title}>
          <button type="button" aria-pressed={isSelectionMode ? isSelected : undefined}>
            {note.title}
          </button>
        </h2>
      </div>
      {hasMenu && (
        <div className={styles.menu}>
          <NoteMoreMenu note={note} />
        </div>
      )}
      {!isGridView && !isSearchResult && <Keywords keywords={note.keywords} />}
      <Preview {...props} />
      {!isGridView && <Tags note={note} />}
      <Foot note={note} isGridView={isGridView} />
      {!isSelectionMode && action}
    </article>
  );
}

function Keywords({ keywords }: { keywords: readonly string[] }) {
  if (keywords.length === 0) return null;
  // Duplicates go before the cut, so they use up none of the three places: a, a, b, c, d shows a,
  // b, c. It also keeps the React keys unique.
  return (
    <div className={styles.keywords}>
      {[...new Set(keywords)].slice(0, 3).map((keyword) => (
        <span key={keyword} className={styles.keyword}>
          {keyword}
        </span>
      ))}
    </div>
  );
}

function Preview({ note, isGridView, isSearchResult, searchTerms }: NoteCardProps) {
  // A search result without terms falls back to the ordinary preview, yet keeps the line limit of
  // a search result below.
  const isSearch = isSearchResult && searchTerms !== undefined && searchTerms.length > 0;
  // One line is given up when the note has keywords, whether or not the card shows them.
  const fewer = note.keywords.length > 0 ? 1 : 0;
  // A summary limits the preview to 4 lines in every layout, and a search result without one gets
  // 20. Otherwise a grid card has 6 and a list card 5, less the line for keywords: a list card
  // with two keywords ends up with 4.
  const lines = note.summary ? 4 : isSearchResult ? 20 : (isGridView ? 6 : 5) - fewer;
  const preview = isSearch ? searchPreviewOf(note, searchTerms) : previewOf(note);
  // Works for both forms of preview, since a string and an array of runs each have a length.
  if (preview.length === 0) return null;
  return (
    <p className={styles.preview} style={{ '--lines': lines } as CSSProperties}>
      {typeof preview === 'string' ? preview : <TextWithMatches runs={preview} />}
    </p>
  );
}

function Tags({ note }: { note: NoteModel }) {
  // Takes at most one tag of each category, the subject before the mastery level whatever their
  // order in the note. A missing category yields an empty array, which flatMap drops.
  const tags = [TagCategory.subject, TagCategory.mastery].flatMap(
    (category) => note.tags.find((tag) => tag.category === category) ?? [],
  );
  if (tags.length === 0) return null;
  return (
    <div className={styles.tags}>
      {tags.map(({ name }) => (
        <span key={name} className={styles.tag} style={{ '--tag': tagColor(name) } as CSSProperties}>
          {name}
        </span>
      ))}
    </div>
  );
}

/** Follows the note's place in the review plan, and the time. */
const Foot = observer(({ note, isGridView }: { note: NoteModel; isGridView: boolean | undefined }) => {
  // Subscribes this render to the clock, so that texts relative to the present are worked out
  // again although the note has not changed.
  observeMinutes();
  // A note without memory health has no next review time, and the foot then shows only when it was
  // updated.
  const next = useService(ReviewService).getMemoryHealth(note.id!)?.nextReviewTime;
  const review = next && describeReview(next);
  // Counts only custom tags, as subject and mastery are already written out above. A grid card
  // gets 0, which hides the icon and the number.
  const ownTags = isGridView ? 0 : note.tags.filter((tag) => tag.category === TagCategory.custom).length;
  return (
    <div className={styles.foot}>
      {cardIcons.clock}
      <span className={styles.times}>
        更新于:{formatUpdateTime(note.updateTime)}
        {review && (
          <>
            {' · '}
            <span className={styles[review.urgency]}>{review.text}</span>
          </>
        )}
      </span>
      {note.isPinned && <span className={styles.primary}>{cardIcons.pin}</span>}
      {!isGridView && note.attachmentRefs.length > 0 && cardIcons.attachment}
      {ownTags > 0 && (
        <>
          {cardIcons.tag}
          {ownTags}
        </>
      )}
      {note.isArchived && cardIcons.archive}
      {note.isFavorite && <span className={styles.secondary}>{cardIcons.star}</span>}
    </div>
  );
});
