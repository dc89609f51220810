import { installPackages, run } from './tools.js'

installPackages()
const { status } = await run('vite', ['--host', ...process.argv.slice(2)])
process.exit(status)
