import { existsSync, readFileSync } from 'node:fs'
import type { Person } from '../server/world'
import { expect, test } from './app'
import type { App } from './app'
import { putIntoPhone, tellFromPhone } from './phone'

const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string }

test.skip(!existsSync('dist-phone/index.html'), 'the phone build isn\'t there: npm test -- phone makes it')

const start = (app: App) => app.page.goto('https://localhost/')

async function signIn(app: App, person: Person) {
  await app.tap('我的')
  await app.tap(/请点击登录/)
  await app.signIn(person)
  await app.sees(person.nickname)
}

test('signing in, a picture in a chat, and notifications, on a phone', async ({ app, server }) => {
  const he = server.world.person('何以川')
  await putIntoPhone(app.page, server, {
    Camera: {
      checkPermissions: () => ({ camera: 'granted', photos: 'granted' }),
      chooseFromGallery: () => ({ results: [{ type: 0, webPath: 'https://localhost/art/avatar-he.webp', saved: false, metadata: { format: 'webp' } }] }),
    },
    orvappXiaomiPush: {
      isSupported: () => ({ supported: true }),
      getNotificationPermission: () => ({ enabled: true, canRequest: false }),
      requestNotificationPermission() {},
      initialize() {},
      getRegId: () => ({ regId: 'phone-1' }),
      getSdkVersion: () => ({ version: '6.0.1' }),
      consumePendingNotification() {},
      clearConversationNotification: () => ({ cleared: false }),
      clearAllChatNotifications: () => ({ count: 0 }),
    },
  })
  await start(app)
  await signIn(app, he)
  await expect.poll(() => server.calls('user/push/bind').length).toBe(1)
  expect(await app.page.evaluate(() => localStorage.getItem('LOGIN_STATUS')), 'the login lies in the phone\'s keychain').toBeNull()

  await app.tap('消息')
  await app.tap('林晚舟')
  await app.sees(/税号没变/)
  await app.tap('更多')
  await app.tap('照片')
  await app.tap('从相册选择')
  await expect.poll(() => [...server.world.uploads.keys()].length).toBe(1)
  await expect.poll(() => server.frames('u_user_chat').length).toBe(1)
  const address = String(server.frames('u_user_chat')[0]!.msn)
  await app.page.reload()
  await expect(app.screen.locator(`img[src$="${address.replace(/^https:\/\/[^/]+/, '')}"]`)).toHaveJSProperty('complete', true)
  expect(await app.screen.locator(`img[src$="${address.replace(/^https:\/\/[^/]+/, '')}"]`).evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
})

test('links lead to their page, Back leads home, and from a tab out of the app', async ({ app, server }) => {
  let isOut = false
  await putIntoPhone(app.page, server, {
    App: {
      getLaunchUrl: () => ({ url: 'orvapp://open/pages/faq/index' }),
      getInfo: () => ({ id: 'com.orvane.app', name: 'Orvane', version, build: '1' }),
      exitApp() { isOut = true },
    },
  })
  await start(app)
  await expect(app.page).toHaveURL(/\/pages\/faq\/index/)
  await tellFromPhone(app.page, 'App', 'appUrlOpen', { url: 'orvapp://open/pages/about/index' })
  await expect(app.page).toHaveURL(/\/pages\/about\/index/)
  for (const _ of 'twice') {
    await tellFromPhone(app.page, 'App', 'backButton', { canGoBack: true })
    await app.page.waitForTimeout(400)
  }
  await expect(app.page).toHaveURL(/\/pages\/index\/newIndex/)
  await tellFromPhone(app.page, 'App', 'backButton', { canGoBack: false })
  await expect.poll(() => isOut).toBe(true)
})

test('the phone builds know the version, the links, and what each permission is for', () => {
  const read = (file: string) => readFileSync(file, 'utf8')
  const manifest = read('android/app/src/main/AndroidManifest.xml')
  const plist = read('ios/App/App/Info.plist')
  const project = read('ios/App/App.xcodeproj/project.pbxproj')
  expect(read('capacitor.config.ts')).toContain('appId: \'com.orvane.app\'')
  expect(project.match(/MARKETING_VERSION = (.*);/)?.[1]).toBe(version)
  expect(project.match(/IPHONEOS_DEPLOYMENT_TARGET = (.*);/)?.[1]).toBe('16.4')
  expect(manifest).toContain('android:allowBackup="false"')
  expect(read('android/app/src/main/res/values/strings.xml')).toContain('<string name="custom_url_scheme">orvapp</string>')
  expect(plist).toContain('<string>orvapp</string>')
  const purposes = [...plist.matchAll(/<key>NS\w+UsageDescription<\/key>\s*<string>(.*)<\/string>/g)].map(([, purpose]) => purpose)
  expect(purposes).toHaveLength(5)
  for (const purpose of purposes) expect(purpose).toMatch(/^用于/)
})
