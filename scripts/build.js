import { installPackages, run } from './tools.js'

installPackages()
const { status } = await run('vite', ['build', ...process.argv.slice(2)])
process.exit(status)
