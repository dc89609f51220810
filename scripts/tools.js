import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import * as util from 'node:util'

export const root = fileURLToPath(new URL('..', import.meta.url))
process.chdir(root)

// `util.parseEnv` isn't imported by its name, because Node.js 18 lacks it: that import would fail before this check.
const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Orvane needs Node.js 20.19 or newer, and this is ${process.version}.`)
  process.exit(1)
}

/** Installs the packages if some are missing or have another version than in the lock file. */
export function installPackages() {
  if (arePackagesInstalled()) return
  console.log('Installing the packages…')
  const { status } = spawnSync('npm', ['ci', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status) process.exit(status)
}

function arePackagesInstalled() {
  const installedLock = 'node_modules/.package-lock.json' // npm writes it at the end of each installation
  if (!existsSync(installedLock)) return false
  const readPackages = file => JSON.parse(readFileSync(file, 'utf8')).packages
  const installed = readPackages(installedLock)
  const { '': _project, ...required } = readPackages('package-lock.json')
  // Optional packages may be for another system.
  return Object.entries(required).every(
    ([folder, { version, optional }]) => optional || installed[folder]?.version === version,
  )
}

/** Settings for test builds: only the samples, nothing from `.env.production.local`. */
export const sampleSettings = {
  ...Object.fromEntries(
    readFileSync('src/env.d.ts', 'utf8')
      .match(/(?<=readonly )VITE_\w+/g)
      .map(name => [name, '']),
  ),
  ...util.parseEnv(readFileSync('.env', 'utf8')),
}

/** Runs a package's command with the current Node.js, which works the same on every system. */
export function run(name, args = [], options = {}) {
  const manifest = path.join(root, 'node_modules', name, 'package.json')
  const { bin } = JSON.parse(readFileSync(manifest, 'utf8'))
  const file = typeof bin === 'string' ? bin : (bin[name.split('/').at(-1)] ?? Object.values(bin)[0])
  return runScript(path.join(path.dirname(manifest), file), { args, ...options })
}

export function runScript(file, { args = [], env, quiet = false } = {}) {
  const child = spawn(process.execPath, [file, ...args], {
    stdio: quiet ? ['ignore', 'pipe', 'pipe'] : 'inherit',
    env: { ...process.env, ...env },
  })
  let output = ''
  for (const stream of [child.stdout, child.stderr])
    stream?.on('data', chunk => {
      output += chunk
    })
  return new Promise(resolve => child.on('close', status => resolve({ status: status ?? 1, output })))
}

const browserCommands = [
  'chromium-headless-shell',
  'chromium',
  'google-chrome',
  'google-chrome-stable',
  'chromium-browser',
  'microsoft-edge',
]
const browserFiles = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
]

function findInstalledBrowser() {
  const folders = (process.env.PATH ?? '').split(path.delimiter)
  const commandFiles = browserCommands.flatMap(command => folders.map(folder => path.join(folder, command)))
  return [...commandFiles, ...browserFiles].find(file => existsSync(file))
}

/**
 * Path of the browser for the journeys: `BROWSER_PATH`, or an installed one. As root on Debian, installs one if
 * necessary.
 */
export function findBrowser() {
  const browser = process.env.BROWSER_PATH || findInstalledBrowser()
  if (browser) return browser
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing a browser…')
    spawnSync('apt-get', ['update', '-qq'], { stdio: 'ignore' })
    spawnSync('apt-get', ['install', '-y', '-qq', 'chromium-headless-shell', 'fonts-noto-cjk'], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  }
  const installed = findInstalledBrowser()
  if (installed) return installed
  console.error('The journeys need a browser: install Chrome, Chromium or Edge, or name one in BROWSER_PATH.')
  process.exit(1)
}
