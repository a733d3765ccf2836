/*
 * Checks that settings survive a restart by building a second controller over the same in-memory
 * store, so what it reads can come only from what the first one wrote.
 */
import { expect, test } from 'vitest';
import { MemoryPreferences } from '@/platform/preferences';
import { PreferencesController } from './preferences_controller';
import { UiPositionService } from './ui_position_service';

test('settings have their defaults and outlive a restart', () => {
  const store = new MemoryPreferences();
  const first = new PreferencesController(store);
  expect([first.isLongPressHintShown, first.getBoolSetting(), first.getDoubleSetting('x', 0.5)]).toEqual([
    false,
    true,
    0.5,
  ]);
  first.setLongPressHintShown();
  first.setBoolSetting(false);
  new UiPositionService(store).write('floatingTimer', { x: 12.5, y: 0 });

  const second = new PreferencesController(store);
  expect([second.isLongPressHintShown, second.getBoolSetting()]).toEqual([true, false]);
  // The position was written through the other service; getting 12.5 and not the default 1 ties
  // down the key under which that service stores x.
  expect(second.getDoubleSetting('floatingTimerPositionX', 1)).toBe(12.5);
  expect(new UiPositionService(store).read('floatingTimer')).toEqual({ x: 12.5, y: 0 });
  expect(new UiPositionService(store).read('ball')).toBeNull();
});
