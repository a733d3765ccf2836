/*
 * Describes the calculator's keys as data: label, haptic strength, keyboard equivalents, and the
 * controller method that a press calls. The helpers typing and calling build the keys that add to
 * the expression, and firm gives such a key a stronger haptic.
 */
import type { HapticStrength } from '@/platform/haptics';
import type { CalculatorController } from './calculator_controller';

export interface CalculatorKey {
  readonly label: string;
  readonly haptic: HapticStrength;
  readonly press: (calculator: CalculatorController) => void;
  /** What a screen reader says where the label is only a sign. */
  readonly name?: string;
  /** The keys of a keyboard that press it. */
  readonly typed?: string;
}

/**
 * For text that goes in literally. After an evaluation a single digit begins anew, while anything
 * else, such as ^2 or +, goes on with the expression.
 */
const typing = (label: string, text = label, name?: string): CalculatorKey => ({
  label,
  name,
  typed: text,
  haptic: 'selection',
  press: (calculator) => calculator.input(text),
});
/**
 * For names that insertionOf translates: sqrt becomes sqrt( and π becomes pi, while an unknown
 * name adds nothing. After an evaluation these keys clear the expression first.
 */
const calling = (label: string, called = label, name?: string): CalculatorKey => ({
  label,
  name,
  typed: called,
  haptic: 'selection',
  press: (calculator) => calculator.inputFunction(called),
});
/**
 * Returns a copy; haptic must follow the spread to override the helper's value.
 */
const firm = (key: CalculatorKey): CalculatorKey => ({ ...key, haptic: 'light' });

/** Row by row, in groups. The key that switches the angle mode stands before them all. */
export const functionKeys: readonly (readonly (readonly CalculatorKey[])[])[] = [
  [
    [calling('sin'), calling('cos'), calling('tan')],
    [calling('asin'), calling('acos')],
  ],
  [
    [calling('ln'), calling('log₁₀', 'log10'), calling('log₂', 'log2')],
    [calling('√', 'sqrt', '平方根'), calling('∛', 'cbrt', '立方根')],
    [calling('atan')],
  ],
  [
    [typing('x²', '^2', '平方'), typing('x³', '^3', '立方'), calling('xʸ', '^', '乘方')],
    [calling('π'), calling('e')],
    [calling('1/x', '1/', '倒数')],
  ],
  [
    [calling('abs', 'abs', '绝对值'), calling('!', '!', '阶乘'), typing('%', '%', '百分号')],
    [calling('mod', 'mod', '取余'), calling('⌊x⌋', 'floor', '向下取整'), calling('⌈x⌉', 'ceil', '向上取整')],
  ],
];

export const clearKeys: readonly CalculatorKey[] = [
  { label: 'C', name: '清除', typed: 'Delete', haptic: 'light', press: (calculator) => calculator.clear() },
  firm(calling('(', '(', '左括号')),
  firm(calling(')', ')', '右括号')),
  { label: '⌫', name: '退格', typed: 'Backspace', haptic: 'light', press: (calculator) => calculator.clearEntry() },
];

export const numberKeys: readonly CalculatorKey[] = ['7', '8', '9', '4', '5', '6', '1', '2', '3', '0', '.'].map(
  (digit) => typing(digit),
);

/**
 * The labels are typographic signs, while the inserted text is the plain character that the
 * expression uses.
 */
export const operatorKeys: readonly CalculatorKey[] = [
  firm(typing('÷', '/', '除以')),
  firm(typing('×', '*', '乘以')),
  firm(typing('−', '-', '减')),
  firm(typing('+', '+', '加')),
];

export const equalsKey: CalculatorKey = {
  label: '=',
  name: '等于',
  typed: 'Enter =',
  haptic: 'medium',
  press: (calculator) => calculator.calculate(),
};
