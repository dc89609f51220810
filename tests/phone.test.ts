import { existsSync, readFileSync } from 'node:fs'
import type { Person } from '../server/world'
import { expect, test } from './app'
import type { App } from './app'
import { PHONE_API_HOST, PHONE_FILES, runInPhone, emitPluginEvent } from './phone'

const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string }

async function openPhoneApp(app: App) {
  test.skip(!existsSync(`${PHONE_FILES}/index.html`), 'the phone build is missing: npm test -- phone creates it')
  await app.page.goto('https://localhost/')
}

async function signIn(app: App, user: Person) {
  await app.tap('我的')
  await app.tap(/请点击登录/)
  await app.signInWithPassword(user)
  await app.expectText(user.nickname)
}

test('in the phone app: signs in, sends a picture and opens a notification', async ({ app, server }) => {
  const he = server.world.person('何以川')
  const lin = server.world.person('林晚舟')
  let tappedNotification: object | undefined
  await runInPhone(app.page, server, {
    Camera: {
      checkPermissions: () => ({ camera: 'granted', photos: 'granted' }),
      chooseFromGallery: () => ({
        results: [
          { type: 0, webPath: 'https://localhost/art/avatar-he.webp', saved: false, metadata: { format: 'webp' } },
        ],
      }),
    },
    orvappXiaomiPush: {
      isSupported: () => ({ supported: true }),
      getNotificationPermission: () => ({ enabled: true, canRequest: false }),
      requestNotificationPermission() {},
      initialize() {},
      getRegId: () => ({ regId: 'phone-1' }),
      getSdkVersion: () => ({ version: '6.0.1' }),
      consumePendingNotification() {
        const notification = tappedNotification
        tappedNotification = undefined
        return { notification }
      },
      clearConversationNotification: () => ({ cleared: false }),
      clearAllChatNotifications: () => ({ count: 0 }),
    },
  })
  await openPhoneApp(app)
  await signIn(app, he)
  await expect.poll(() => server.calls('user/push/bind').length).toBe(1)
  expect(
    await app.page.evaluate(() => localStorage.getItem('LOGIN_STATUS')),
    "the login is stored in the phone's keychain",
  ).toBeNull()

  await app.tap('消息')
  await app.tap('林晚舟')
  await app.expectText(/税号没变/)
  await app.tap('更多')
  await app.tap('照片')
  await app.tap('从相册选择')
  await expect.poll(() => server.frames('u_user_chat').length).toBe(1)
  // The server sends file addresses without a host. In the phone app they must not point to the app itself.
  const [path] = server.world.uploads.keys()
  expect(path).toMatch(/^\/uploads\//)
  await app.page.reload()
  const picture = app.screen.locator(`img[src^="https://${PHONE_API_HOST}${path}"]`)
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)

  await app.back()
  await app.expectText('会话列表')
  tappedNotification = {
    destination: 'messages',
    data: {
      notification_payload_version: 1,
      type: 'chat',
      chat_type: 2,
      conversation_key: `chat.private.${lin.uid}`,
      notification_id: 7,
      notification_title: lin.nickname,
      notification_body: '还在吗？',
      unread_count: 1,
      sender_uid: lin.uid,
      group_id: 0,
      business_message_id: '1',
    },
  }
  for (const isActive of [false, true]) await emitPluginEvent(app.page, 'App', 'appStateChange', { isActive })
  await app.expectText(/税号没变/)
})

test('the app starts even if the keychain fails and another plug-in never replies', async ({ app, server }) => {
  const neverReply = () => new Promise(() => {})
  const fail = () => {
    throw new Error('the keychain is locked')
  }
  await runInPhone(app.page, server, {
    Device: { getInfo: neverReply },
    SecureStorage: { internalGetItem: fail, internalSetItem: fail, internalRemoveItem: fail },
  })
  await openPhoneApp(app)
  await signIn(app, server.world.person('何以川'))
})

test('links open their page, Back opens the home tab, and on a tab closes the app', async ({ app, server }) => {
  let hasExited = false
  await runInPhone(app.page, server, {
    App: {
      getLaunchUrl: () => ({ url: 'orvapp://open/pages/faq/index' }),
      getInfo: () => ({ id: 'com.orvane.app', name: 'Orvane', version, build: '1' }),
      exitApp() {
        hasExited = true
      },
    },
  })
  await openPhoneApp(app)
  await expect(app.page).toHaveURL(/\/pages\/faq\/index/)
  await emitPluginEvent(app.page, 'App', 'appUrlOpen', { url: 'orvapp://open/pages/about/index' })
  await expect(app.page).toHaveURL(/\/pages\/about\/index/)
  await app.page.reload() // phones do that when they run out of memory
  await app.expectText('关于')
  await expect(app.page, "the first link isn't opened again").toHaveURL(/\/pages\/about\/index/)
  await emitPluginEvent(app.page, 'App', 'backButton', { canGoBack: true })
  await expect(app.page).toHaveURL(/\/pages\/faq\/index/)
  await emitPluginEvent(app.page, 'App', 'backButton', { canGoBack: true })
  await expect(app.page).toHaveURL(/\/pages\/index\/newIndex/)
  expect(hasExited).toBe(false)
  await emitPluginEvent(app.page, 'App', 'backButton', { canGoBack: false })
  await expect.poll(() => hasExited).toBe(true)
})

test('the status bar is light on dark pages', async ({ app, server }) => {
  const styles: unknown[] = []
  await runInPhone(app.page, server, {
    SystemBars: {
      setStyle({ style }) {
        styles.push(style)
      },
    },
  })
  await openPhoneApp(app)
  await app.expectText('首页')
  await app.goTo('/pages/short_video/appSwiper/index')
  await expect.poll(() => styles).toEqual(['DARK'])
  await app.back()
  await expect.poll(() => styles).toEqual(['DARK', 'LIGHT'])
})

test('the phone projects have the right version, link scheme and permission texts', () => {
  const read = (file: string) => readFileSync(file, 'utf8')
  const manifest = read('android/app/src/main/AndroidManifest.xml')
  const plist = read('ios/App/App/Info.plist')
  const project = read('ios/App/App.xcodeproj/project.pbxproj')
  expect(read('capacitor.config.ts')).toContain("appId: 'com.orvane.app'")
  expect(project.match(/MARKETING_VERSION = (.*);/)?.[1]).toBe(version)
  expect(project.match(/WECHAT_APP_ID = (.*);/)?.[1], 'Apple rejects an empty link scheme').toMatch(/^[a-z]/)
  expect(project.match(/IPHONEOS_DEPLOYMENT_TARGET = (.*);/)?.[1]).toBe('16.4')
  expect(manifest).toContain('android:allowBackup="false"')
  expect(read('android/variables.gradle'), 'the scanner needs Android 8').toContain('minSdkVersion = 26')
  expect(read('android/app/src/main/res/values/strings.xml')).toContain(
    '<string name="custom_url_scheme">orvapp</string>',
  )
  expect(plist).toContain('<string>orvapp</string>')
  const purposes = [...plist.matchAll(/<key>NS\w+UsageDescription<\/key>\s*<string>(.*)<\/string>/g)].map(
    ([, purpose]) => purpose,
  )
  expect(purposes).toHaveLength(5)
  for (const purpose of purposes) expect(purpose).toMatch(/^用于/)
})
