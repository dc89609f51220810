import { defineConfig } from '@playwright/test'
import journeys from '../playwright.config'

/** Run by `npm run bench`. One measure at a time, or they would slow one another. */
export default defineConfig({
  ...journeys,
  testDir: '.',
  testMatch: '*.bench.ts',
  fullyParallel: false,
  workers: 1,
  timeout: 180_000,
  reporter: './table.ts',
  use: { ...journeys.use, contextOptions: { reducedMotion: 'no-preference' } },
})
