/*
 * Tests the phone and code fields of the login in a real browser, with real focus, caret and key
 * presses. Both widgets leave their value to their parent, so two small components hold it in
 * state and pass it back, as a page would. The mocks record what the widgets report, and the code
 * is read from the page.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { clock } from '@/base/clock';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { PhoneInputWidget } from './phone_input_widget';
import { VerificationCodeInputWidget } from './verification_code_input_widget';

/**
 * The tests share these mocks and check exact call counts, so each test has to begin with no calls
 * recorded.
 */
const onSubmitted = vi.fn();
const onCompleted = vi.fn();
const onResend = vi.fn();

function Phone() {
  const [phone, setPhone] = useState('');
  return <PhoneInputWidget phone={phone} onChanged={setPhone} onSubmitted={() => onSubmitted(phone)} />;
}

/**
 * An `output` element has the role `status`, which is how the tests read the joined code.
 * `initial` fills boxes in advance without any typing.
 */
function Code({ initial = '' }) {
  const [code, setCode] = useState(initial);
  return (
    <>
      <VerificationCodeInputWidget code={code} onChanged={setCode} onCompleted={onCompleted} onResend={onResend} />
      <output>{code}</output>
    </>
  );
}

/**
 * Only the last test uses it, to move the time.
 */
let world: TestWorld;
beforeEach(async () => {
  world = await testWorld();
});

test('a phone number is grouped, cut at eleven digits and submitted whole', async () => {
  const screen = await render(<Phone />);
  const input = screen.getByRole('textbox');
  await expect.element(input).toHaveFocus();
  // Ten digits remain once the letter and the dash are dropped, so Enter submits nothing. Of the
  // `012` that follows, the 0 is the eleventh digit and the rest is ignored.
  await userEvent.keyboard('1a38-0013800{Enter}');
  await expect.element(input).toHaveValue('138 0013 800');
  expect(onSubmitted).not.toHaveBeenCalled();
  await userEvent.keyboard('012{Enter}');
  await expect.element(input).toHaveValue('138 0013 8000');
  expect(onSubmitted.mock.calls).toEqual([['13800138000']]);
});

// Positions count the gaps: in `139 0013 8000` the 9 is at 2, the first gap at 3, and the end at
// 13. A caret at 4 stands behind that gap, so a backspace there removes the 9 and leaves the caret
// at 2.
test.each([
  { name: 'one digit is replaced', select: [2, 3], type: '{Delete}8', value: '138 0013 8000', caret: 3 },
  {
    name: 'a backspace behind a gap takes the digit before it',
    select: [4, 4],
    type: '{Backspace}',
    value: '130 0138 000',
    caret: 2,
  },
  { name: 'a digit too many pushes out none', select: [1, 1], type: '7', value: '139 0013 8000', caret: 1 },
  {
    name: 'a whole number is pasted',
    select: [0, 13],
    paste: '+86 １３７-0013-7000',
    value: '137 0013 7000',
    caret: 13,
  },
  {
    name: 'a number with the international code is pasted',
    select: [0, 13],
    paste: '008613700137000',
    value: '137 0013 7000',
    caret: 13,
  },
])('the caret stays when $name', async ({ select, type, paste, value, caret }) => {
  const screen = await render(<Phone />);
  await userEvent.keyboard('13900138000');
  const input = screen.getByRole('textbox').element() as HTMLInputElement;
  input.setSelectionRange(select[0]!, select[1]!);
  // `insertText` delivers the whole text as one input, unlike the keyboard, which sends it key by
  // key.
  if (type) await userEvent.keyboard(type);
  else document.execCommand('insertText', false, paste);
  expect([input.value, input.selectionStart, input.selectionEnd]).toEqual([value, caret, caret]);
});

/**
 * Gives null when no box has the focus, because the page's body has no label.
 */
const focusedBox = () => document.activeElement?.getAttribute('aria-label');

test('digits typed one by one start the login once; one corrected later does not', async () => {
  const screen = await render(<Code />);
  // The full-width ３ must arrive as a plain 3. The sixth digit completes the code and takes the
  // focus out of the boxes.
  await userEvent.keyboard('12３456');
  await expect.element(screen.getByRole('status')).toHaveTextContent('123456');
  expect(onCompleted).toHaveBeenCalledOnce();
  expect(focusedBox()).toBeNull();

  await screen.getByLabelText('验证码第2位').click();
  await userEvent.keyboard('9');
  await expect.element(screen.getByRole('status')).toHaveTextContent('193456');
  expect(focusedBox()).toBe('验证码第3位');
  expect(onCompleted).toHaveBeenCalledOnce();
});

test.each([
  { pasted: '123456', code: '123456', focus: null },
  { pasted: '12 34 56 78', code: '123456', focus: null },
  { pasted: '12a3', code: '123', focus: '验证码第4位' },
])('a paste of "$pasted" is spread over the boxes', async ({ pasted, code, focus }) => {
  // The paste goes into the second box, yet its digits replace the code from the first box on:
  // `12a3` becomes 123, drops the old 99 and moves the focus to box 4.
  const screen = await render(<Code initial="99" />);
  const box = screen.getByLabelText('验证码第2位');
  await box.click();
  // What a phone's keyboard does with the code of a message.
  document.execCommand('insertText', false, pasted);
  await expect.element(screen.getByRole('status')).toHaveTextContent(code);
  expect(focusedBox() ?? null).toBe(focus);
  expect(onCompleted).toHaveBeenCalledTimes(focus ? 0 : 1);
});

test('a backspace in an empty box takes the digit before it, also where it is no key', async () => {
  const screen = await render(<Code initial="123" />);
  await screen.getByLabelText('验证码第4位').click();
  await userEvent.keyboard('{Backspace}');
  // A plain string would match a part of the text, so `12` would also pass while 123 was still
  // there; hence the anchors.
  await expect.element(screen.getByRole('status')).toHaveTextContent(/^12$/);
  expect(focusedBox()).toBe('验证码第3位');
  // A dispatched event edits nothing by itself, so the digit can disappear only through the
  // widget's own handler.
  const deletion = { inputType: 'deleteContentBackward', bubbles: true, cancelable: true };
  document.activeElement!.dispatchEvent(new InputEvent('beforeinput', deletion));
  await expect.element(screen.getByRole('status')).toHaveTextContent(/^1$/);
  await userEvent.keyboard('{Backspace}');
  // One backspace too many: the code is already empty and must stay so.
  await userEvent.keyboard('{Backspace}');
  await expect.element(screen.getByRole('status')).toHaveTextContent(/^$/);
});

test('a digit deleted in the middle leaves its place to the next one', async () => {
  const screen = await render(<Code initial="123456" />);
  // Reads the boxes themselves, with `_` for an empty one, since the joined code would not show
  // where a gap is.
  const digits = () =>
    screen
      .getByRole('textbox')
      .elements()
      .map((box) => (box as HTMLInputElement).value || '_')
      .join('');
  await screen.getByLabelText('验证码第3位').click();
  await userEvent.keyboard('{Backspace}');
  expect(digits()).toBe('12_456');
  await userEvent.keyboard('{Backspace}');
  expect([digits(), focusedBox()]).toEqual(['1__456', '验证码第2位']);
  // The two digits fill the gaps from box 2 on. The code is whole again as 178456, but
  // `onCompleted` must stay silent, as the last line checks.
  await userEvent.keyboard('78');
  expect([digits(), focusedBox()]).toEqual(['178456', '验证码第4位']);
  await userEvent.keyboard('{Backspace}');
  await screen.getByLabelText('验证码第6位').click();
  // The 9 replaces the 6 in the last box, and the focus goes back to the gap at box 4.
  await userEvent.keyboard('9');
  expect([digits(), focusedBox()]).toEqual(['178_59', '验证码第4位']);
  expect(onCompleted).not.toHaveBeenCalled();
});

test('another code can be asked for after a minute, also one spent in another application', async () => {
  world.now = clock.now();
  const screen = await render(<Code initial="123" />);
  const resend = screen.getByRole('button');
  await expect.element(resend).toBeDisabled();
  // Setting the phone's clock right changes nothing of the wait.
  world.setClock(new Date(clock.now().getTime() - 86_400_000));
  // 61 seconds is just past the wait of 60, which has been running since the fields appeared.
  world.now = new Date(clock.now().getTime() + 61_000);
  await expect.element(resend).toHaveTextContent('重新发送');
  await resend.click();
  // Asking again starts a new wait, empties the boxes and returns the focus to the first.
  await expect.element(resend).toHaveTextContent('60s');
  expect(onResend).toHaveBeenCalledOnce();
  await expect.element(screen.getByRole('status')).toHaveTextContent(/^$/);
  expect(focusedBox()).toBe('验证码第1位');
});
