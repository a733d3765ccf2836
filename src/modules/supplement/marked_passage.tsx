import FormatQuote from '@mui/icons-material/FormatQuote';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import styles from './marked_passage.module.css';

/** The passage of the note that an idea or a question is about. */
export function MarkedPassage({ text }: { text: string }) {
  return (
    <section className={styles.passage}>
      <h2>
        <FormatQuote />
        标注文本
      </h2>
      {MarkdownStyleProvider.buildSupplementNoteMarkdown(text)}
    </section>
  );
}
