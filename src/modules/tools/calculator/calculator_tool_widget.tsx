/*
 * Draws a calculator and hands each key press to the one CalculatorController that the widget
 * holds. The tables of keys become buttons, and a button calls its key's own press with that
 * controller. The display and the angle key observe the controller and redraw by themselves, so
 * the widget around them needn't observe anything. The history opens in a sheet, reads the same
 * controller and gives a chosen entry back to it.
 */
import History from '@mui/icons-material/History';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { EmptyState } from '@/widgets/empty_state';
import { SheetHeader } from '@/widgets/sheet_header';
import { KeypadKey } from '../keypad_key';
import { useTyping } from '../use_typing';
import { CalculatorController } from './calculator_controller';
import { type CalculatorKey, clearKeys, equalsKey, functionKeys, numberKeys, operatorKeys } from './calculator_keys';
import styles from './calculator_tool_widget.module.css';

interface CalculatorProps {
  calculator: CalculatorController;
}

/** The scientific calculator. Shown again, it begins afresh. */
export function CalculatorToolWidget() {
  // The function is run for the first render of a mounted widget, not for later ones. A bare new
  // CalculatorController() here would build another one at every render, only to throw it away.
  const [calculator] = useState(() => new CalculatorController());
  const keypad = useRef<HTMLDivElement>(null);
  useTyping(keypad);
  // Labels serve as React keys, so no two keys of one list may share a label. The arrow around
  // press binds the key to this widget's controller, as the tables themselves know of none.
  const keysOf = (keys: readonly CalculatorKey[], className: string | undefined) =>
    keys.map((key) => (
      <KeypadKey
        key={key.label}
        name={key.name}
        className={className}
        haptic={key.haptic}
        typed={key.typed}
        onPress={() => key.press(calculator)}
      >
        {key.label}
      </KeypadKey>
    ));
  return (
    <div ref={keypad} className={styles.calculator}>
      <Display calculator={calculator} />
      <div className={styles.functions}>
        <AngleKey calculator={calculator} />
        {functionKeys.flat().map((group) => (
          <div key={group[0]!.label} className={styles.group} style={{ '--keys': group.length } as CSSProperties}>
            {keysOf(group, styles.function)}
          </div>
        ))}
      </div>
      <div className={styles.keypad}>
        <div className={styles.clearing}>{keysOf(clearKeys, styles.clear)}</div>
        <div className={styles.numbers}>{keysOf(numberKeys, styles.number)}</div>
        <div className={styles.operators}>
          {keysOf(operatorKeys, styles.operator)}
          {keysOf([equalsKey], styles.equals)}
        </div>
      </div>
    </div>
  );
}

const Display = observer(({ calculator }: CalculatorProps) => {
  // Reading the three fields inside the observer is what makes a change to them redraw the
  // display. Below, hasError || undefined leaves the attribute out when there is no error; a plain
  // false would be written as data-error="false" and still match a selector for the attribute.
  const { expression, result, hasError } = calculator;
  const line = useRef<HTMLDivElement>(null);
  // What is typed stays in view, also after a look at the beginning.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the new text itself counts
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the new text is never seen at the old
    // scroll position. The element is attached by then, hence no check for null.
    line.current!.scrollLeft = 0;
  }, [expression]);
  return (
    <section className={styles.display} data-error={hasError || undefined}>
      <div ref={line} className={styles.expression}>
        <span>{expression}</span>
      </div>
      <Tooltip title="历史记录">
        <IconButton onClick={() => showHistory(calculator)}>
          <History />
        </IconButton>
      </Tooltip>
      <output className={styles.result} style={{ '--length': result.length } as CSSProperties}>
        <span>{result}</span>
      </output>
    </section>
  );
});

/**
 * The toggle is passed on without its controller, so it has to work when called as a bare
 * function.
 */
const AngleKey = observer(({ calculator }: CalculatorProps) => (
  <KeypadKey
    className={`${styles.angle} ${calculator.isDegreeMode ? styles.degrees : ''}`}
    onPress={calculator.toggleAngleMode}
  >
    {calculator.isDegreeMode ? 'DEG' : 'RAD'}
  </KeypadKey>
));

/**
 * The sheet gets the controller that the display shows, so an entry chosen there goes back to the
 * same calculation.
 */
function showHistory(calculator: CalculatorController): void {
  navigator.sheet((sheet) => <CalculationHistory calculator={calculator} sheet={sheet} />, {
    heights: [0.5],
    label: '计算历史',
  });
}

/**
 * Being an observer, the list follows the history while the sheet is open. With no entries, the
 * notice stands alone.
 */
const CalculationHistory = observer(({ calculator, sheet }: CalculatorProps & { sheet: OverlayHandle }) => (
  <>
    <SheetHeader title="计算历史" sheet={sheet} />
    {calculator.history.length === 0 && <EmptyState title="暂无历史记录" />}
    {calculator.history.map((entry, index) => (
      <button
        // biome-ignore lint/suspicious/noArrayIndexKey: the same may have been calculated twice
        key={index}
        type="button"
        className={styles.entry}
        onClick={() => {
          calculator.selectFromHistory(entry);
          sheet.close();
        }}
      >
        {entry}
      </button>
    ))}
  </>
));
