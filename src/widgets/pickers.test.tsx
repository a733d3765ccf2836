/*
 * Tries the wheel, the calendar and the search field in a browser, with its own scrolling, focus
 * and composition of words. Minutes and Search hold the value that their widget reports and hand
 * it back, as a page would. The tests then compare what is shown, where the wheel rests and which
 * calls arrived.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MonthCalendar } from './month_calendar';
import { SearchField } from './search_field';
import { AppTheme } from './theme/app_theme';
import { WheelPicker } from './wheel_picker';

/**
 * The items are 0 to 59, so a value is also the index of its row, and the output shows what the
 * wheel has reported.
 */
function Minutes() {
  const [value, setValue] = useState(30);
  return (
    <>
      <output>{value} 分钟</output>
      <WheelPicker
        items={Array.from({ length: 60 }, (_, index) => index)}
        value={value}
        onChange={setValue}
        label="分"
      />
    </>
  );
}

async function openWheel() {
  const screen = await render(
    <AppTheme mode="light">
      <Minutes />
    </AppTheme>,
  );
  return { screen, wheel: screen.getByRole('spinbutton').element() };
}

test('turning the wheel chooses what comes to rest in the middle', async () => {
  const { screen, wheel } = await openWheel();
  // A row is 40 pixels high, so row 30 rests at 1200.
  expect(wheel.scrollTop).toBe(30 * 40);
  // This is 1809, nine pixels past row 45 and less than half a row, so the wheel has to settle
  // back on 45.
  wheel.scrollTo({ top: 45 * 40 + 9, behavior: 'smooth' });
  await expect.element(screen.getByText('45 分钟')).toBeVisible();
});

test('a wheel that turns to a tapped row stops there, also when the next tap comes meanwhile', async () => {
  const { screen, wheel } = await openWheel();
  // The index is the value only as long as the wheel has no other children before its rows.
  (wheel.children[33] as HTMLElement).click();
  // A tap comes between two frames.
  while (wheel.scrollTop === 30 * 40) await new Promise((resolve) => setTimeout(resolve, 4));
  // Listening starts before the second tap: if that tap stopped the wheel at once, a later
  // listener could miss the event.
  const rests = new Promise((resolve) => wheel.addEventListener('scrollend', resolve, { once: true }));
  // This tap lands outside the wheel while it turns, and must not keep it from reaching row 33.
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await rests;
  expect(wheel.scrollTop).toBe(33 * 40);
  await expect.element(screen.getByText('33 分钟')).toBeVisible();
});

test('weeks of the calendar start on Sunday', async () => {
  const screen = await render(
    <AppTheme mode="light">
      <MonthCalendar value={new Date(2027, 0, 15)} />
    </AppTheme>,
  );
  await expect.element(screen.getByRole('columnheader').first()).toHaveAccessibleName(/日/);
  // 1 January 2027 is a Friday.
  const firstWeek = screen.getByRole('row').nth(1).element();
  // Row 0 holds the names of the days. Counted from Sunday as 0, Friday is 5; in a week from
  // Monday it would be 4.
  expect(firstWeek.children[5]!.textContent).toBe('1');
});

/**
 * Passes on each change as it comes, so the spy sees exactly what the field reports.
 */
function Search({ onSearch }: { onSearch: (text: string) => void }) {
  const [text, setText] = useState('');
  const change = (text: string) => {
    setText(text);
    onSearch(text);
  };
  return <SearchField value={text} onChange={change} autoFocus />;
}

test('a search begins with the composed word, not with its pinyin', async () => {
  const search = vi.fn();
  const screen = await render(
    <AppTheme mode="light">
      <Search onSearch={search} />
    </AppTheme>,
  );
  const field = screen.getByRole('searchbox');
  await userEvent.keyboard('a');
  // These are the steps of one composition. The field shows them, but must not report them.
  for (const text of ['g', 'gu', 'guang']) {
    await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await expect.element(field).toHaveValue('aguang');
  // Ends the composition: 光 takes the place of "guang".
  await cdp().send('Input.insertText', { text: '光' });
  await expect.element(field).toHaveValue('a光');
  await screen.getByRole('button', { name: '清空' }).click();
  // Each call has one argument, so the flat list is the texts in order, with no "ag" or "aguang"
  // between them.
  expect(search.mock.calls.flat()).toEqual(['a', 'a光', '']);
  await expect.element(field).toHaveValue('');
});

test('Enter that picks a pinyin candidate searches for nothing, also where only a number tells of it', async () => {
  const onSubmit = vi.fn();
  const screen = await render(
    <AppTheme mode="light">
      <SearchField value="惯性" onChange={() => {}} onSubmit={onSubmit} />
    </AppTheme>,
  );
  const pressEnter = (how: KeyboardEventInit) =>
    screen
      .getByRole('searchbox')
      .element()
      .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, ...how }));
  pressEnter({ isComposing: true });
  // 229 is the code of a key that the input method has handled. Some browsers send it when
  // isComposing is already false.
  pressEnter({ keyCode: 229 });
  expect(onSubmit).not.toHaveBeenCalled();
  pressEnter({ keyCode: 13 });
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith('惯性');
});
