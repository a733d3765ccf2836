/*
 * Tests the calculator from the outside, through the expressions it evaluates and the keys that
 * are pressed. shown() evaluates a whole expression on a new controller, while press() goes
 * through the key definitions and so covers what each key inserts or clears.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { CalculatorController } from './calculator_controller';
import { clearKeys, equalsKey, functionKeys, numberKeys, operatorKeys } from './calculator_keys';

/**
 * flat(2) undoes both the rows and the groups of functionKeys. Labels must be unique across the
 * lists, since a later key would replace an earlier one. equalsKey is in none of them, so press()
 * treats '=' separately.
 */
const keys = new Map([...functionKeys.flat(2), ...clearKeys, ...numberKeys, ...operatorKeys].map((k) => [k.label, k]));

// The controller looks up Haptics in the registry while it is constructed, so the world has to be
// set up before each test creates one.
beforeEach(() => testWorld());

/** What the result line shows for a typed expression. */
function shown(expression: string, isDegreeMode = true): string {
  const calculator = new CalculatorController();
  calculator.isDegreeMode = isDegreeMode;
  calculator.input(expression);
  calculator.calculate();
  return calculator.result;
}

function press(calculator: CalculatorController, ...labels: readonly string[]): CalculatorController {
  for (const label of labels) (label === '=' ? equalsKey : keys.get(label)!).press(calculator);
  return calculator;
}

// Some results follow from precedence: 2^3^2 is 2^9 = 512, 1/2pi is half of pi, and 10+7mod3*2 is
// 10 + 1*2 = 12. A percent sign belongs to its own number alone, so 200+10% is 200 + 0.1.
it.each(
  Object.entries({
    // Order and signs
    '2+3*2': '8',
    '-2^2': '-4',
    '2^3^2': '512',
    '2^-1': '0.5',
    '2*-3--4': '-2',
    '.5+5.': '5.5',
    '1/2pi': '1.5707963268',
    // Side by side
    '2log10(100)': '4',
    '3abs(5)': '15',
    '(1)(2)3': '6',
    '2(3+sqrt(16': '14',
    '2e': '5.4365636569',
    '2sin(30)^2': '0.5',
    // What belongs to the value before it
    '200+10%': '200.1',
    '50%': '0.5',
    '10+7mod3*2': '12',
    '2^7mod3': '2',
    '-7mod3': '-1',
    '7mod-3': '1',
    '(3)!': '6',
    'log10((100))': '2',
    // Angles
    'sin(30)': '0.5',
    'tan(45)': '1',
    'cos(90)': '0',
    'sin((10+20))': '0.5',
    'abs(sin(-30))': '0.5',
    'asin(0.5)': '30',
    'acos(cos(60))': '60',
    'atan(1)': '45',
    // Rounding leaves no trace
    '0.1+0.2-0.3': '0',
    '1000000.1-1000000-0.1': '0',
    '0.3mod0.1': '0',
    '(1/3)mod(1/9)': '0',
    'floor(4.35*100)': '435',
    'floor(log10(1000))': '3',
    'floor(1/3*3)': '1',
    'round(8.345*100)': '835',
    'round(-2.5)': '-3',
    'floor(-2.5)^2': '9',
    '(0.1*30)!': '6',
    'cbrt(27)': '3',
    '1234567.89+0.01': '1234567.9',
    // Long and small
    '1/3': '0.3333333333',
    '100/3': '3.333333e+1',
    '2^62': '4611686018427387904',
    '3^39': '4052555153018976267',
    '2^64': '1.844674e+19',
    '10^25': '1e+25',
    '1.6*10^-19': '1.600000e-19',
    '6.67*10^-11': '6.670000e-11',
    '-1/10^20': '-1.000000e-20',
    'abs(0.0000001)': '0.0000001',
    '170!': '7.257416e+306',
  }),
)('shows for %s: %s', (expression, result) => {
  expect(shown(expression)).toBe(result);
});

it.each([
  ...['1/0', '1/(1/0)', '7mod0', 'tan(90)', 'ln(0)', 'sqrt(-1)', '171!', '3.5!', '(-1)!', 'asin(2)'],
  ...['9^9^9', '-2^1024'],
  ...['1.2.3', '1+', '(', '2)', 'sin', 'sin30', '()', '.', '*2', 'mod3', '3mod', 'NaN', '2**3', '(10^50)mod7'],
])('shows no number for %s', (expression) => {
  expect(shown(expression)).toBe('错误');
});

it('takes angles in radians when it is told to', () => {
  expect(shown('sin(30)', false)).toBe('-9.880316e-1');
  // sin(pi) counts as 0 and atan(1) is pi/4, so the sum comes to exactly 1.
  expect(shown('sin(pi)+atan(1)*4/pi', false)).toBe('1');
  expect(shown('tan(pi/2)', false)).toBe('错误');
});

describe('keys after an evaluation', () => {
  const five = () => press(new CalculatorController(), '2', '+', '3', '=');

  it('go on with the expression, or begin anew', () => {
    // The sign goes on with the expression, not with the result: 2+3*2 is 8, where 5*2 would be
    // 10.
    expect(press(five(), '×', '2', '=').result).toBe('8');
    expect(press(five(), '7')).toMatchObject({ expression: '7', result: '0' });
    expect(press(five(), 'mod')).toMatchObject({ expression: 'mod', result: '0' });
    // Backspace shortens 2+3 to 2+ and ends the evaluated state, so the 4 is appended instead of
    // beginning anew.
    expect(press(five(), '⌫', '4')).toMatchObject({ expression: '4' });
  });

  it('leave a failure standing until something else is typed', () => {
    const calculator = press(new CalculatorController(), '1', '÷', '0', '=', '⌫');
    expect(calculator).toMatchObject({ expression: '1/', result: '错误', hasError: true, history: [] });
    expect(press(calculator, '×')).toMatchObject({ expression: '1/*', hasError: false });
    expect(press(calculator, '⌫', '⌫', '⌫', '=')).toMatchObject({ expression: '', result: '0', history: [] });
  });

  it('find the last fifty evaluations, the newest first', () => {
    const calculator = five();
    // With the one from five() this makes 51 evaluations, so 2+3 = 5 drops out and 1 = 1 becomes
    // the oldest.
    for (let turn = 1; turn <= 50; turn++) press(calculator, 'C', ...String(turn), '=');
    expect(calculator.history).toHaveLength(50);
    expect(calculator.history[0]).toBe('50 = 50');
    calculator.selectFromHistory(calculator.history[49]!);
    // Selecting an entry restores only its expression; the result line still shows 50 until the
    // next evaluation.
    expect(calculator).toMatchObject({ expression: '1', result: '50', justCalculated: false });
  });
});
