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
  for (const [, number, kind] of plain.matchAll(/^(?: +Tests .*?| +)(\d+) (passed|failed)\b/gm)) counts[kind] += Number(number)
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
