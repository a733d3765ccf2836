/*
 * Shows the score being typed with the exam's type, day and full score, and the keys to type it.
 * The three buttons open their sheets, and the keys call the GradeInputController, which decides
 * what is accepted. This component keeps no score of its own; it observes the controller and
 * redraws when something changes there.
 */
import BackspaceOutlined from '@mui/icons-material/BackspaceOutlined';
import CalendarToday from '@mui/icons-material/CalendarToday';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { today } from '@/core/today';
import { ExamTypes } from '@/models/exam_type';
import { KeypadKey } from '../keypad_key';
import { useTyping } from '../use_typing';
import { chooseExamDate, chooseExamType, chooseFullScore } from './exam_sheets';
import type { GradeInputController } from './grade_input_controller';
import styles from './grade_keypad.module.css';

/**
 * In the order in which they are laid out; backspace follows as the twelfth. A key may be pressed
 * at any time, as the controller passes over what makes no score, such as a point before the first
 * digit or a second point.
 */
const keys = ['7', '8', '9', '4', '5', '6', '1', '2', '3', '0', '.'];

/** What is being typed, the exam that it belongs to, and the keys. */
export const GradeKeypad = observer(({ input }: { input: GradeInputController }) => {
  // Number drops the leading zero: "2027-01-05" gives 1 and 5. The year isn't shown.
  const [, month, day] = input.examDay.split('-').map(Number);
  // Rounded for display only. Likewise the 0 in the output stands for an empty text and isn't
  // entered as a score.
  const fullScore = input.currentFullScore.toFixed(0);
  // Encloses the keys alone, without the buttons above them.
  const keypad = useRef<HTMLDivElement>(null);
  useTyping(keypad);
  return (
    <section className={styles.panel}>
      <div className={styles.line}>
        <button type="button" className={styles.chip} onClick={() => chooseExamType(input)}>
          {ExamTypes.label(input.typed.examType)}
        </button>
        <button type="button" className={styles.chip} onClick={() => chooseExamDate(input)}>
          <CalendarToday />
          {input.examDay === today.key ? '今天' : `${month}月${day}日`}
        </button>
        <output className={styles.score}>{input.currentInput || '0'}</output>
        <button
          type="button"
          className={styles.fullScore}
          aria-label={`设置满分 / ${fullScore}`}
          onClick={() => chooseFullScore(input)}
        >
          / {fullScore}
        </button>
      </div>
      <div ref={keypad} className={styles.keys}>
        {keys.map((key) => (
          <KeypadKey key={key} className={styles.key} haptic="light" typed={key} onPress={() => input.inputNumber(key)}>
            {key}
          </KeypadKey>
        ))}
        <KeypadKey
          name="退格"
          className={`${styles.key} ${styles.delete}`}
          haptic="light"
          typed="Backspace"
          onPress={input.deleteLastInput}
        >
          <BackspaceOutlined />
        </KeypadKey>
      </div>
    </section>
  );
});
