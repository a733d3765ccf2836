/*
 * Checks VirtualList in a real browser, since drawn rows, scroll positions and touches depend on
 * actual layout. Each test renders a list into a box of fixed height, scrolls, resizes or touches
 * it, and reads the outcome from the DOM, from the `place` object or from mocked callbacks. Layout
 * settles over several frames, so expected changes are polled for, while a few frames are let pass
 * before checking that something stayed as it was.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { swipe } from '@/testing/swipe';
import { Freeze } from '../navigation/freeze';
import { type ListPlace, VirtualList } from './virtual_list';

/**
 * Heights repeat as 40, 65, 90, 115 and 140, 90 on average, so 200 rows take 18000 pixels and no
 * single row height fits them all.
 */
const rows = (count: number) => Array.from({ length: count }, (_, id) => ({ id, height: 40 + (id % 5) * 25 }));
const frame = (children: React.ReactNode) => <div style={{ height: 600, display: 'flex' }}>{children}</div>;

function PagingList({ place, asked }: { place: ListPlace; asked: (length: number) => void }) {
  const [items, setItems] = useState(() => rows(200));
  return frame(
    <VirtualList
      items={items}
      keyOf={(row) => row.id}
      header={<div style={{ height: 90 }}>header</div>}
      place={place}
      onEndReached={() => {
        // Passes on the length at the time of the call, which tells a request made with 200 rows
        // from one made with 400.
        asked(items.length);
        if (items.length < 400) setItems(rows(400));
      }}
    >
      {(row) => <div style={{ height: row.height }}>row {row.id}</div>}
    </VirtualList>,
  );
}

test('draws only what is in view, asks for the next page near the end and keeps its place', async () => {
  const place: ListPlace = { offset: 0, length: 0 };
  const asked = vi.fn();
  const screen = await render(<PagingList place={place} asked={asked} />);
  await expect.element(screen.getByText('row 0', { exact: true })).toBeVisible();
  // All 200 rows would be here if the list drew everything.
  expect(screen.getByText(/^row/).elements().length).toBeLessThan(30);
  expect(asked).not.toHaveBeenCalled();

  const scroller = screen.container.querySelector<HTMLElement>('[class*=scroller]')!;
  // Far beyond the end; the browser stops at the last possible position.
  scroller.scrollTop = 1e6;
  await vi.waitFor(() => expect(asked).toHaveBeenCalledWith(200));
  scroller.scrollTop = 9000;
  // Rows above that are measured only now move the list a little.
  await vi.waitFor(() => expect(place.offset / 9000).toBeCloseTo(1, 1));
  // The list writes its position into `place`, which has to settle on the real one before it is
  // noted.
  await expect.poll(() => place.offset).toBe(scroller.scrollTop);
  const left = place.offset;
  // Rows cut off by the upper edge are left out, so the first entry is the topmost row that begins
  // within the view.
  const shown = screen
    .getByText(/^row/)
    .elements()
    .filter((row) => row.getBoundingClientRect().top >= scroller.getBoundingClientRect().top)
    .map((row) => row.textContent);

  await screen.unmount();
  // A fresh component knows the former position only through `place`. It gets as many rows as the
  // first list had grown to.
  const again = await render(
    frame(
      <VirtualList items={rows(400)} keyOf={(row) => row.id} header={<div style={{ height: 90 }} />} place={place}>
        {(row) => <div style={{ height: row.height }}>row {row.id}</div>}
      </VirtualList>,
    ),
  );
  await expect.element(again.getByText(shown[0]!, { exact: true })).toBeInTheDocument();
  const scrollerAgain = again.container.querySelector<HTMLElement>('[class*=scroller]')!;
  expect(scrollerAgain.scrollTop).toBe(left);
  // Tab leads on to what lies beyond the view, and a fling shows no blank screens.
  const end = scrollerAgain.getBoundingClientRect().bottom;
  const isBeyond = (row: Element) => row.getBoundingClientRect().top > end;
  await expect.poll(() => again.getByText(/^row/).elements().filter(isBeyond).length).toBeGreaterThan(5);
});

test('rows that do not fill the window, or no longer do, ask for the next page', async () => {
  const asked = vi.fn();
  const list = (count: number, windowHeight: number) => (
    <div style={{ height: windowHeight, display: 'flex' }}>
      <VirtualList items={rows(count)} keyOf={(row) => row.id} onEndReached={asked}>
        {() => <div style={{ height: 100 }} />}
      </VirtualList>
    </div>
  );
  // Five rows of 100 pixels leave 100 of the window empty.
  const screen = await render(list(5, 600));
  await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(1));
  // Ten rows fill the window, but only 400 pixels lie beneath it, which is still close enough to
  // the end to ask.
  await screen.rerender(list(10, 600));
  await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(2));
  await screen.rerender(list(20, 600));
  // A call that must not come can't be waited for, so six frames give it time to show up. With 20
  // rows 1400 pixels lie below.
  for (let frame = 0; frame < 6; frame++) await new Promise(requestAnimationFrame);
  expect(asked).toHaveBeenCalledTimes(2);
  // Changes the outer box without rendering, so the list has to notice its new size by itself.
  // Only 500 pixels are left below then.
  screen.container.querySelector<HTMLElement>('[style]')!.style.height = '1500px';
  await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(3));
});

test('what is in view stays there when rows come or move above it', async () => {
  const list = (ids: number[]) =>
    frame(
      <VirtualList items={ids} keyOf={(id) => id}>
        {(id) => <div style={{ height: 40 + (id % 5) * 25 }}>row {id}</div>}
      </VirtualList>,
    );
  const ids = rows(200).map(({ id }) => id);
  const screen = await render(list(ids));
  await expect.element(screen.getByText('row 5', { exact: true })).toBeVisible();
  screen.container.querySelector('[class*=scroller]')!.scrollTop = 4700;
  const row = screen.getByText('row 52', { exact: true });
  await expect.element(row).toBeVisible();
  // Rounded, because positions may differ by fractions of a pixel.
  const placeOf = () => Math.round(row.element().getBoundingClientRect().top);
  const place = placeOf();

  // Each order starts from the original ids, not from the one before: a new row on top, then a row
  // from above row 52 moved there, then the one right after it.
  for (const changed of [
    [900, ...ids],
    [50, ...ids.filter((id) => id !== 50)],
    [53, ...ids.filter((id) => id !== 53)],
  ]) {
    await screen.rerender(list(changed));
    // Rows of other heights than those before them in the same place are measured again first.
    for (let frame = 0; frame < 6; frame++) await new Promise(requestAnimationFrame);
    // Compared with the first position each time, so small shifts can't add up unnoticed.
    expect(placeOf()).toBe(place);
  }
});

test('a tap right after the list has moved reaches its row', async () => {
  const screen = await render(
    frame(
      <VirtualList items={rows(200)} keyOf={(row) => row.id}>
        {(row) => <div style={{ height: row.height }}>row {row.id}</div>}
      </VirtualList>,
    ),
  );
  await expect.element(screen.getByText('row 10', { exact: true })).toBeVisible();
  const scroller = screen.container.querySelector('[class*=scroller]')!;
  // Listens before the position is set, or the event could be missed.
  const hasScrolled = new Promise((resolve) => scroller.addEventListener('scroll', resolve, { once: true }));
  scroller.scrollTop = 300;
  await hasScrolled;
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  // The row itself must be hit: an element around several rows would have their texts run together
  // and not match.
  expect(document.elementFromPoint(100, 300)!.textContent).toMatch(/^row \d+$/);
});

test('pulling down refreshes without dropping the rows', async () => {
  let finish = () => {};
  const refresh = vi.fn(
    () =>
      new Promise<void>((resolve) => {
        // Keeps the refresh open until the test calls `finish`, so that the state in between can
        // be looked at.
        finish = resolve;
      }),
  );
  const screen = await render(
    frame(
      <VirtualList items={rows(30)} keyOf={(row) => row.id} onRefresh={refresh}>
        {(row) => <div style={{ height: row.height }}>row {row.id}</div>}
      </VirtualList>,
    ),
  );
  await expect.element(screen.getByText('row 0', { exact: true })).toBeVisible();
  const target = screen.getByText('row 0', { exact: true }).element();
  // Sixty pixels count as 30, short of the 64 needed; the 200 of the next swipe are capped at 96
  // and suffice.
  swipe(target, 100, 160);
  expect(refresh).not.toHaveBeenCalled();
  swipe(target, 100, 300);
  expect(refresh).toHaveBeenCalledOnce();
  await expect.element(screen.getByLabelText('刷新中')).toBeInTheDocument();
  await expect.element(screen.getByText('row 0', { exact: true })).toBeVisible();
  finish();
  await expect.element(screen.getByLabelText('刷新中')).not.toBeInTheDocument();
});

test('a finger that pulls while another page comes lets go of the covered list', async () => {
  const onRefresh = vi.fn();
  const view = (isFrozen: boolean) => (
    <Freeze isFrozen={isFrozen}>
      {frame(
        <VirtualList items={rows(1)} keyOf={(row) => row.id} onRefresh={onRefresh}>
          {(row) => <p>row {row.id}</p>}
        </VirtualList>,
      )}
    </Freeze>
  );
  const screen = await render(view(false));
  await expect.element(screen.getByText('row 0')).toBeVisible();
  const target = screen.getByText('row 0').element();
  // Without heights the touch list is empty, as when the last finger has left the screen.
  const touch = (type: string, ...touches: number[]) =>
    target.dispatchEvent(
      new TouchEvent(type, {
        touches: touches.map((clientY) => new Touch({ identifier: 1, target, clientY })),
        bubbles: true,
        cancelable: true,
      }),
    );
  touch('touchstart', 100);
  touch('touchmove', 300);
  // Hides the list in the middle of the pull, with the finger still down.
  await screen.rerender(view(true));
  expect(target.checkVisibility()).toBe(false);
  touch('touchend');
  // The hidden list must still hear the finger leave, so its touch listeners have to outlast being
  // covered.
  expect(onRefresh).toHaveBeenCalledOnce();
});
