import { expect, test } from 'vitest';
import { navigator } from '@/core/navigator';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { testWorld } from '@/testing/test_world';
import { DoNotDisturb } from './do_not_disturb';

test('on a full phone the student hears once that the time does not count, and may try again', async () => {
  const world = await testWorld({ expectedErrors: /disk is full/ });
  const assistant = world.put(FocusAssistantController, {
    startDoNotDisturbMode: (): Promise<boolean> => Promise.reject(new Error('database or disk is full')),
  });
  const doNotDisturb = new DoNotDisturb();
  for (let i = 1; i <= 2; i++) expect(await doNotDisturb.start(1)).toBe(false);
  expect(navigator.snackbars.map(({ message }) => message)).toEqual(['无法启动勿扰模式，但可以继续学习']);
  expect(doNotDisturb.hasBegun).toBe(false);
  assistant.startDoNotDisturbMode = async () => true;
  expect(await doNotDisturb.start(1)).toBe(true);
});
