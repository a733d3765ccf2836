import { expect, test, vi } from 'vitest';
import { BrowserPreferences } from './preferences';

test('what could not be written is handed to the next page, and written with the next change', async () => {
  const preferences = await BrowserPreferences.open();
  preferences.setString('draft', 'old');
  await preferences.saved();

  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  preferences.setString('draft', 'new');
  await expect(preferences.saved()).rejects.toThrow('full');
  put.mockRestore();
  expect(JSON.stringify(sessionStorage)).toContain('new');

  preferences.setString('other', '1');
  await preferences.saved();
  expect(sessionStorage).toHaveLength(0);
  expect((await BrowserPreferences.open()).getString('draft')).toBe('new');
});
