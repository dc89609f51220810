import { installPackages, run } from './tools.js'

installPackages()
// Prints only warnings: the list of all 900 files would hide them.
const { status } = await run('vite', ['build', '--logLevel', 'warn', ...process.argv.slice(2)])
if (!status) console.log('The app is built.')
process.exit(status)
