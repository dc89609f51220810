import { spawnSync } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
import { findBrowser, installPackages, run, runScript, sampleSettings } from './tools.js'

/**
 * Runs all checks. With names, only those that belong to them: `npm test -- chat` checks the folders, the server's
 * family and the journeys called chat.
 */
const names = process.argv.slice(2)

installPackages()
const env = { BROWSER_PATH: findBrowser(), ...sampleSettings }
const started = Date.now()
const counts = { passed: 0, failed: 0 }

const runQuietly = (name, args) => run(name, args, { env, quiet: true })

/** Prints the result of a check, and adds its tests to `counts`. Resolves with whether it has passed. */
async function report(title, check) {
  const start = Date.now()
  const { status, output } = await check
  console.log(`${status ? '✗' : '✓'} ${title} (${((Date.now() - start) / 1000).toFixed(1)} s)`)
  const plain = output.replaceAll(/\u001B\[[\d;]*m/g, '')
  // Also reports journeys that only passed on the second try.
  const flaky = plain.match(/^ +\d+ flaky\n(?: {4}.*\n)+/m)?.[0]
  if (status) console.log(output)
  else if (flaky) console.log(flaky)
  // Vitest prints a single summary line, Playwright one for each result.
  const summary =
    plain.match(/^ +Tests .*$/m)?.[0] ?? plain.match(/^ +\d+ (?:passed|failed|flaky)\b.*$/gm)?.join(' ') ?? ''
  for (const [, number, kind] of summary.matchAll(/(\d+) (passed|failed|flaky)/g))
    counts[kind === 'failed' ? 'failed' : 'passed'] += Number(number)
  return status === 0
}

/** ESLint looks for faults, Prettier at the format. */
async function lint() {
  const eslintCache = ['--cache', '--cache-location', 'node_modules/.cache/eslint/']
  const [faults, unformatted] = await Promise.all([
    runQuietly('eslint', [...paths, '--concurrency', '4', ...eslintCache]),
    runQuietly('prettier', [...paths, '--list-different', '--cache', '--ignore-unknown']),
  ])
  const advice = unformatted.status ? `Not formatted. Run "npm run format":\n${unformatted.output}` : ''
  return { status: faults.status || unformatted.status, output: faults.output + advice }
}

/** `cache`: name of the file with what the next check needn't do again. */
const checkTypes = (cache, ...args) =>
  runQuietly('vue-tsc', [
    '--noEmit',
    '--incremental',
    '--tsBuildInfoFile',
    `node_modules/.cache/${cache}.tsbuildinfo`,
    ...args,
  ])

/**
 * Uses the settings of the test server. In CI, fails if Capacitor changes committed files: the commit would then build
 * another app.
 */
async function buildForPhones() {
  const settings = {
    ...sampleSettings,
    VITE_API_HOST: 'api.orvane.test',
    VITE_XIAOMI_PUSH_APP_ID: '2882303761500000001',
    VITE_XIAOMI_PUSH_APP_KEY: '5000000000001',
  }
  const built = await runScript('scripts/phone.js', { env: settings, quiet: true })
  const changed = spawnSync('git', ['status', '--porcelain', 'android', 'ios'], { encoding: 'utf8' }).stdout?.trim()
  return built.status || !process.env.CI || !changed
    ? built
    : { status: 1, output: `These files differ after a build for phones:\n${changed}` }
}

const hasGivenName = path => names.some(name => path.split('/').some(part => part.split('.')[0] === name))
const listFolder = folder => readdirSync(folder).map(file => `${folder}/${file}`)
const searchedFolders = [...listFolder('src').filter(path => statSync(path).isDirectory()), 'server', 'tests']
/** Files and folders to check. */
const paths = names.length ? searchedFolders.flatMap(listFolder).filter(hasGivenName) : ['.']
const unitTestPaths = paths.filter(path => !path.startsWith('tests/'))
if (!paths.length) {
  console.error(`Nothing is called ${names.join(' or ')}.`)
  process.exit(1)
}
const journeys = names.map(name => `tests/${name}.test.ts`).filter(existsSync)
const needsApp = !names.length || journeys.length > 0

const checks = [
  report('lint', lint()),
  report('types', checkTypes('types')),
  report('types in the browser', checkTypes('browser', '-p', 'tsconfig.browser.json')),
]
if (unitTestPaths.length)
  checks.push(report('unit tests', runQuietly('vitest', ['run', '--passWithNoTests', ...unitTestPaths])))
const build = needsApp && report('build', runQuietly('vite', ['build', '--logLevel', 'warn']))
const results = await Promise.all([...checks, ...(build ? [build] : [])])
// Phone builds download a newer Node.js, so they only run in CI or on request.
if (process.env.CI || names.includes('phone')) results.push(await report('phone builds', buildForPhones()))
else env.PHONE_FILES = '' // skips the journeys in the phone build
if (await build) results.push(await report('journeys', runQuietly('@playwright/test', ['test', ...journeys])))

console.log(`\n${((Date.now() - started) / 1000).toFixed(0)} s`)
console.log(`${counts.passed} passed, ${counts.failed} failed`)
process.exit(results.every(Boolean) ? 0 : 1)
