/*
 * Opens a menu over a page and another cover, then puts a further page on top, to check that of
 * these only the menu closes.
 */
import { expect, test } from 'vitest';
import { page as screen } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { testScreen } from '@/testing/test_screen';
import { openPopupMenu } from './custom_popup_menu_button';

test('a menu closes when another page comes on top; other covers stay', async () => {
  await testScreen();
  const list = navigator.to({ view: () => <p>笔记</p> });
  const cover = navigator.cover(() => <p>出错了</p>, { label: '错误' });
  const menu = openPopupMenu({ clientX: 100, clientY: 100 }, '更多操作', () => [
    { text: '置顶', icon: null, onSelected: () => {} },
  ]);
  await expect.element(screen.getByRole('menuitem', { name: '置顶' })).toBeVisible();
  const reminded = navigator.to({ view: () => <p>提醒</p> });
  // Settles only once the menu has closed; if it stayed open, the test would hang here until its
  // timeout.
  await menu;
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
  expect([list.isOpen, reminded.isOpen, cover.isOpen]).toEqual([true, true, true]);
});
