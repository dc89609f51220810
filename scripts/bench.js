import { findBrowser, installPackages, run } from './tools.js'

installPackages()
const env = { BROWSER_PATH: findBrowser() }
const built = await run('vite', ['build', '--logLevel', 'warn'])
const { status } = built.status ? built : await run('@playwright/test', ['test', '--config', 'bench', ...process.argv.slice(2)], { env })
process.exit(status)
