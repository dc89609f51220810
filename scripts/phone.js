import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { spawnSync } from 'node:child_process'
import { installPackages, run } from './tools.js'

/**
 * Builds the app for phones and copies it to `android/` and `ios/`. Then Android Studio, Xcode or `npx cap run android`
 * can install it.
 */
installPackages()
const { loadEnv } = await import('vite')
const { VITE_API_HOST, VITE_WECHAT_APP_ID } = loadEnv('production', process.cwd())
if (!VITE_API_HOST) {
  console.error(
    'An app on a phone has to know its server: put VITE_API_HOST=api.example.com into .env.production.local, or before this command.',
  )
  process.exit(1)
}

const built = await run('vite', ['build', '--outDir', 'dist-phone', '--emptyOutDir', '--logLevel', 'warn'])
if (built.status) process.exit(built.status)

// Capacitor redirects outdated browser engines to an error page, but doesn't detect Huawei's engine, which has its own
// version numbers. So the page checks the Chrome version itself, in JavaScript that old engines support.
const versionCheck =
  'if (Number((/Chrome\\/(\\d+)/.exec(navigator.userAgent) || [])[1]) < 111) location.replace("/old-phone.html")'
writeFileSync(
  'dist-phone/index.html',
  readFileSync('dist-phone/index.html', 'utf8').replace('<head>', `<head>\n  <script>${versionCheck}</script>`),
)

// Gradle reads the version from package.json, but Xcode can't. WeChat needs its app id in the URL scheme of the iPhone
// app.
const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
const [major, minor, patch] = version.split('.').map(Number)
const xcodeSettings = {
  MARKETING_VERSION: version,
  CURRENT_PROJECT_VERSION: major * 1_000_000 + minor * 1000 + patch,
  WECHAT_APP_ID: VITE_WECHAT_APP_ID,
}
const project = 'ios/App/App.xcodeproj/project.pbxproj'
writeFileSync(
  project,
  readFileSync(project, 'utf8').replaceAll(/(\w+) = .*;/g, (line, name) =>
    xcodeSettings[name] ? `${name} = ${xcodeSettings[name]};` : line,
  ),
)

// Apple's login plug-in works with this Capacitor version, but its package still requires version 7 and iOS 14, and
// Xcode fails.
const appleManifest = 'node_modules/@capacitor-community/apple-sign-in/Package.swift'
writeFileSync(
  appleManifest,
  readFileSync(appleManifest, 'utf8').replace('from: "7.0.0"', 'from: "8.0.0"').replace('.iOS(.v14)', '.iOS(.v15)'),
)

// Capacitor's command line needs Node.js 22, the app only 20.
const sync = 'node node_modules/@capacitor/cli/bin/capacitor sync'
const hasNewNode = Number(process.versions.node.split('.')[0]) >= 22
const { status } = hasNewNode
  ? spawnSync(sync, { shell: true, stdio: 'inherit' })
  : spawnSync('npx', ['--yes', '-p', 'node@22', '-c', sync], { stdio: 'inherit', shell: process.platform === 'win32' })
if (status === 0 && existsSync('dist-phone/index.html'))
  console.log(`\nOrvane ${version} for ${VITE_API_HOST} is ready: npx cap run android, or npx cap run ios`)
process.exit(status ?? 1)
