import { availableParallelism } from 'node:os'
import { defineConfig } from '@playwright/test'
import journeys from '../playwright.config'

/** Run by `npm run bench`. One measure at a time for every four processors: each keeps two busy, and more would slow one another. */
export default defineConfig({
  ...journeys,
  testDir: '.',
  testMatch: '*.bench.ts',
  workers: Math.floor(availableParallelism() / 4) || 1,
  timeout: 180_000,
  reporter: './table.ts',
  // As on every phone's dense screen, letters get no coloured edges: with them the browser paints a list anew for each step.
  use: { ...journeys.use, deviceScaleFactor: 1.5, contextOptions: { reducedMotion: 'no-preference' } },
})
