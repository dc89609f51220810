import { availableParallelism } from 'node:os'
import { defineConfig } from '@playwright/test'
import journeys from '../playwright.config'

/**
 * For `npm run bench`. Runs one test per four processors: each test uses two, and more tests would slow each other
 * down.
 */
export default defineConfig({
  ...journeys,
  testDir: '.',
  testMatch: '*.bench.ts',
  workers: Math.floor(availableParallelism() / 4) || 1,
  timeout: 180_000,
  reporter: './table.ts',
  // A dense screen, as phones have. On others, the browser smooths text with subpixels, and has to repaint a list for
  // each step of scrolling.
  use: { ...journeys.use, deviceScaleFactor: 1.5, contextOptions: { reducedMotion: 'no-preference' } },
})
