/*
 * Splits the test files by name and folder into three Vitest projects: plain Node, Node behind a
 * global setup, and headless Chromium. Each extends the shared settings, which are merged over the
 * site's own Vite config, so its asset plugin and prebundled packages apply to tests too.
 */
import { playwright } from '@vitest/browser-playwright';
import { mergeConfig } from 'vite';
import { defineConfig } from 'vitest/config';
import { DRAWING, findBrowser } from './tools/findBrowser.mjs';
import page from './vite.config.ts';

/**
 * Also matches the two narrower patterns below, so the node project has to exclude both; otherwise
 * `src/a.browser.test.ts` would run there as well, without a page.
 */
const tests = '{src,gallery,devserver,tools}/**/*.test.ts';
const browserTests = '{src,gallery,devserver,tools}/**/*.browser.test.ts';
/** The finished game, played by touches alone. */
const playedTests = 'tools/player/*.test.ts';

/**
 * Timeouts set here reach the projects only through their `extends: true`.
 */
export default mergeConfig(
  page,
  defineConfig({
    test: {
      testTimeout: 120_000,
      // The first pages of a run share the machine with everything that starts.
      hookTimeout: 120_000,
      projects: [
        {
          extends: true,
          test: { name: 'node', environment: 'node', include: [tests], exclude: [browserTests, playedTests] },
        },
        {
          extends: true,
          test: {
            name: 'player',
            environment: 'node',
            include: [playedTests],
            globalSetup: './tools/player/site.ts',
          },
        },
        {
          extends: true,
          test: {
            name: 'browser',
            include: [browserTests],
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              viewport: { width: 720, height: 1602 },
              provider: playwright({
                launchOptions: {
                  executablePath: findBrowser(),
                  args: DRAWING,
                },
              }),
              instances: [{ browser: 'chromium' }],
            },
          },
        },
      ],
    },
  }),
);
