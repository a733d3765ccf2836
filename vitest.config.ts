import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import type { BrowserCommand } from 'vitest/node';
import { chromiumArguments, findChromium } from './scripts/chromium.mjs';
import viteConfig from './vite.config.ts';

let lastPaste = Promise.resolve();

/** All pages of a browser share one clipboard: each copies and pastes before the next one does. */
const copyAndPaste: BrowserCommand<[]> = ({ page }) => {
  const press = async () => {
    await page.keyboard.press('Control+C');
    await page.keyboard.press('Control+V');
  };
  lastPaste = lastPaste.then(press, press);
  return lastPaste;
};

export default mergeConfig(
  viteConfig,
  defineConfig({
    // Runs side by side would take each other's prepared packages away: each names a folder of its own.
    cacheDir: process.env.CACHE_FOLDER,
    test: {
      // Several browsers and builds may share the machine.
      testTimeout: 60_000,
      hookTimeout: 60_000,
      expect: { poll: { timeout: 10_000 } },
      setupFiles: ['./vitest.setup.ts'],
      projects: [
        {
          extends: true,
          test: {
            name: 'node',
            environment: 'node',
            include: ['src/**/*.test.ts', 'server/**/*.test.ts'],
            sequence: { groupOrder: 0 },
          },
        },
        {
          extends: true,
          // A package found only while tests run would make the page load again in the middle of them.
          // What an earlier run found tells nothing of the imports that came since.
          optimizeDeps: {
            entries: ['src/**/*.tsx'],
            include: ['react/jsx-dev-runtime', 'react-dom/client'],
            force: true,
          },
          test: {
            name: 'browser',
            include: ['src/**/*.test.tsx'],
            sequence: { groupOrder: 1 },
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              commands: { copyAndPaste },
              viewport: { width: 390, height: 844 },
              provider: playwright({
                launchOptions: { executablePath: findChromium() ?? undefined, args: chromiumArguments() },
                contextOptions: { locale: 'zh-CN', timezoneId: 'Asia/Shanghai' },
              }),
              instances: [{ browser: 'chromium' }],
            },
          },
        },
        {
          extends: true,
          test: {
            name: 'e2e',
            environment: 'node',
            include: ['e2e/**/*.test.ts'],
            // Each file has a browser of its own, and each of these keeps several cores busy.
            maxWorkers: 3,
            sequence: { groupOrder: 2 },
            hookTimeout: 120_000,
          },
        },
      ],
    },
  }),
);
