/*
 * Builds the app with sample settings, then runs the benchmarks in the browser found; a failed
 * build skips them.
 */
import { findBrowser, installPackages, run, sampleSettings } from './tools.js'

installPackages()
const env = { BROWSER_PATH: findBrowser() }
const built = await run('vite', ['build', '--logLevel', 'warn'], { env: sampleSettings })
const { status } = built.status
  ? built
  : await run('@playwright/test', ['test', '--config', 'bench', ...process.argv.slice(2)], { env })
process.exit(status)
