import ArrowForward from '@mui/icons-material/ArrowForward';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import { useService } from '@/widgets/navigation/page_context';
import { ComposedMessage } from '../input/composed_message';
import styles from './question_suggestions.module.css';

interface QuestionSuggestionsProps {
  title: string;
  questions: readonly string[];
}

/** Questions to go on with. A tap writes one into the input field, where it can still be changed. */
export function QuestionSuggestions({ title, questions }: QuestionSuggestionsProps) {
  const { propose } = useService(ComposedMessage);
  return (
    <section className={styles.suggestions}>
      <h2 className={styles.title}>
        <LightbulbOutlined />
        {title}
      </h2>
      {questions.map((question) => (
        <button key={question} type="button" className={styles.question} onClick={() => propose(question)}>
          <span>{question}</span>
          <ArrowForward />
        </button>
      ))}
    </section>
  );
}
