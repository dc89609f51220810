import { installPackages, run } from './tools.js'

installPackages()
// Without the list of its 900 files, which hides what the build has to say.
const { status } = await run('vite', ['build', '--logLevel', 'warn', ...process.argv.slice(2)])
if (!status) console.log('The app is built.')
process.exit(status)
