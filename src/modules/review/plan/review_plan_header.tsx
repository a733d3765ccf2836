/*
 * Draws the top of the plan page as one large button that names the note and calls onTap.
 */
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import type { NoteModel } from '@/models/note_model';
import styles from './review_plan_header.module.css';

/** Names the note that the plan is about. */
export function ReviewPlanHeader({ note, onTap }: { note: NoteModel; onTap: () => void }) {
  // A draft shows a fixed text in place of its title and summary. A saved title is marked
  // translate="no", so that browser translation leaves the student's own words alone; an empty
  // summary takes no line.
  return (
    <button type="button" className={styles.header} onClick={onTap}>
      {note.isDraft ? (
        <>
          <span className={styles.title}>
            <span className={styles.badge}>草稿</span>
            已成功开启复习计划
          </span>
          <span className={styles.text}>笔记保存后，将按照艾宾浩斯时间间隔自动提醒复习</span>
        </>
      ) : (
        <>
          <span translate="no" className={styles.title}>
            {note.title}
          </span>
          {note.summary && <span className={styles.text}>{note.summary}</span>}
        </>
      )}
      <small>
        <WbSunnyOutlined />
        艾宾浩斯记忆曲线自动管理中
      </small>
    </button>
  );
}
