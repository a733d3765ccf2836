/*
 * Tries the hall's forms and sheets in a real browser, with fakes only for the services behind
 * them. The tests find elements by the words and labels that a student sees, so a changed text in
 * the interface breaks them too.
 */
import { expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { AvatarModel, AvatarType, defaultAvatar } from '@/models/avatar_model';
import { StudySchedule } from '@/models/study_schedule';
import { testScreen } from '@/testing/test_screen';
import { StudyRoomController } from '../session/study_room_controller';
import { ActiveRooms } from './active_rooms';
import { ActiveRoomsCard } from './active_rooms_card';
import { openAvatarSelection } from './avatar_selection_sheet';
import { page as createPage } from './study_room_create_page';

const button = (name: string) => browser.getByRole('button', { name, exact: true });

test('a room is created once as chosen; after a failure all choices are still there, later its name', async () => {
  // Local time, since the page shows a local clock time. Late in the evening the end falls after
  // midnight.
  const world = await testScreen({
    now: new Date(2027, 0, 1, 22, 50),
    pages: { '/study-room/create': { view: createPage.view } },
  });
  // Null stands for a failed creation. The delay of 200 ms keeps the first attempt running while
  // the second click of the double click arrives.
  const createRoom = vi.fn<StudyRoomController['createRoom']>(
    () => new Promise((resolve) => setTimeout(resolve, 200, null)),
  );
  world.put(StudyRoomController, { createRoom });
  navigator.toNamed('/study-room/create');
  await expect.element(browser.getByText('90分钟')).toBeVisible();
  await browser.getByLabelText('房间名称').fill('  ');
  await browser.getByLabelText('专注时长').selectOptions('60分钟');
  await browser.getByLabelText('最大人数').selectOptions('9人');
  // Two focus times of 60 minutes with a break of 10 between them make 130 minutes, which lead
  // from 22:50 to 01:00.
  await expect.element(browser.getByText('01:00')).toBeVisible();
  await button('创建房间').dblClick();
  // The name of two blanks has become null.
  const room = { name: null, maxMembers: 9, schedule: new StudySchedule(60, 10, 2) };
  expect(createRoom).toHaveBeenCalledExactlyOnceWith(room, navigator.topPage);
  await expect.element(button('创建房间')).toBeEnabled();
  await expect.element(browser.getByLabelText('最大人数')).toHaveValue('9');

  await browser.getByLabelText('房间名称').fill('晚自习');
  navigator.topPage!.close();
  // Waits until the old page is gone, or the next lookup could find its field instead of the new
  // one.
  await expect.element(browser.getByLabelText('房间名称')).not.toBeInTheDocument();
  navigator.toNamed('/study-room/create');
  await expect.element(browser.getByLabelText('房间名称')).toHaveValue('晚自习');
});

test('without an answer nobody says that there are no rooms', async () => {
  const world = await testScreen();
  const refreshActiveRooms = vi.fn(async () => {});
  // isActiveRoomsRefreshing is left out and so counts as false, which leads the card past its
  // loading notice to the failure.
  world.put(ActiveRooms, { activeRooms: [], hasFailed: true, refreshActiveRooms });
  world.show(<ActiveRoomsCard />);
  await button('重试').click();
  expect(refreshActiveRooms).toHaveBeenCalled();
  expect(browser.getByText('暂无开启的自习室').query()).toBeNull();
});

test('only another avatar than the present one can be confirmed', async () => {
  const world = await testScreen();
  world.show(<div />);
  const sheet = openAvatarSelection(defaultAvatar);
  await expect.element(button('😊')).toHaveAttribute('aria-pressed', 'true');
  // The present avatar is already marked, but confirming it would change nothing.
  await expect.element(button('确认选择')).toBeDisabled();
  await button('👨‍🎓').click();
  await button('确认选择').click();
  expect(await sheet.result).toEqual(new AvatarModel(AvatarType.emoji, '👨‍🎓'));
});
