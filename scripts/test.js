import { findBrowser, installPackages, run } from './tools.js'

installPackages()
const env = { BROWSER_PATH: findBrowser() }
const started = Date.now()
const counts = { passed: 0, failed: 0 }

async function check(title, name, args) {
  const since = Date.now()
  const { status, output } = await run(name, args, { env, quiet: true })
  console.log(`${status ? '✗' : '✓'} ${title} (${((Date.now() - since) / 1000).toFixed(1)} s)`)
  if (status) console.log(output)
  const plain = output.replaceAll(/\u001B\[[\d;]*m/g, '')
  // Vitest sums up in a line of its own, Playwright in one for each kind.
  const summary = plain.match(/^ +Tests .*$/m)?.[0] ?? plain.match(/^ +\d+ (?:passed|failed)\b.*$/gm)?.join(' ') ?? ''
  for (const [, number, kind] of summary.matchAll(/(\d+) (passed|failed)/g)) counts[kind] += Number(number)
  return status === 0
}

const results = await Promise.all([
  check('lint', 'eslint', ['.', '--cache', '--cache-location', 'node_modules/.cache/eslint/']),
  check('types', 'vue-tsc', ['--noEmit']),
  check('unit tests', 'vitest', ['run']),
  check('build', 'vite', ['build', '--logLevel', 'warn']),
])
const built = results.at(-1)
if (built) results.push(await check('journeys', '@playwright/test', ['test']))

console.log(`\n${((Date.now() - started) / 1000).toFixed(0)} s`)
console.log(`${counts.passed} passed, ${counts.failed} failed`)
process.exit(results.every(Boolean) ? 0 : 1)
