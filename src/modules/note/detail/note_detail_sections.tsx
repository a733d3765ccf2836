/*
 * Draws the read-only parts of a note purely from props, with no state and no access to a store,
 * so a changed note shows up when the parent renders again with it. The one way out is a tapped
 * keyword, which is handed to the caller. Texts of the note itself are kept from browser
 * translation.
 */
import ArchiveOutlined from '@mui/icons-material/ArchiveOutlined';
import FormatQuote from '@mui/icons-material/FormatQuote';
import Star from '@mui/icons-material/Star';
import type { NoteModel } from '@/models/note_model';
import { TagCategory, type TagModel } from '@/models/tag_model';
import { Chip } from '@/widgets/chips';
import styles from './note_detail_sections.module.css';

/** The parts of a note as they are read. Each shows nothing when the note has nothing of its kind. */
export function NoteDetailTitleWidget({ note }: { note: Pick<NoteModel, 'title' | 'isFavorite' | 'isArchived'> }) {
  return (
    <div className={styles.title}>
      <h2 translate="no">{note.title}</h2>
      {note.isFavorite && <Star className={styles.star} titleAccess="已收藏" />}
      {note.isArchived && <ArchiveOutlined className={styles.archived} titleAccess="已归档" />}
    </div>
  );
}

export function NoteDetailTagsWidget({ tags }: { tags: readonly TagModel[] }) {
  // The first subject and the first mastery tag win, so a second one of either is not shown.
  // Custom tags are all shown, in the order of the note.
  const subject = tags.find(({ category }) => category === TagCategory.subject);
  const mastery = tags.find(({ category }) => category === TagCategory.mastery);
  const custom = tags.filter(({ category }) => category === TagCategory.custom);
  if (tags.length === 0) return null;
  return (
    <div translate="no" className={styles.tags}>
      {subject && <LabelledTag label="学科" tag={subject} />}
      {mastery && <LabelledTag label="掌握程度" tag={mastery} />}
      {custom.map((tag) => (
        <span key={tag.id} className={styles.custom}>
          {tag.name}
        </span>
      ))}
    </div>
  );
}

function LabelledTag({ label, tag }: { label: string; tag: TagModel }) {
  return (
    <span className={styles.tag} data-category={tag.category}>
      <span>{label}</span>
      <b>{tag.name}</b>
    </span>
  );
}

interface NoteDetailKeywordsWidgetProps {
  keywords: readonly string[];
  /**
   * Without it the chips get no tap handler at all, rather than one that does nothing.
   */
  onKeywordTap?: (keyword: string) => void;
}

export function NoteDetailKeywordsWidget({ keywords, onKeywordTap }: NoteDetailKeywordsWidgetProps) {
  if (keywords.length === 0) return null;
  // The keyword is the React key, so duplicates must go first. A Set keeps the first of each: 圆,
  // 面积, 圆 becomes 圆, 面积.
  return (
    <div translate="no" className={styles.keywords}>
      {[...new Set(keywords)].map((keyword) => (
        <Chip key={keyword} onTap={onKeywordTap && (() => onKeywordTap(keyword))}>
          {keyword}
        </Chip>
      ))}
    </div>
  );
}

export function NoteDetailSummaryWidget({ summary }: { summary: string | null }) {
  // Null and the empty string both count as no summary.
  if (!summary) return null;
  return (
    <section className={styles.summary} aria-label="摘要">
      <FormatQuote />
      <p translate="no">{summary}</p>
      <FormatQuote />
    </section>
  );
}
