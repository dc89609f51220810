// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { sendRequest } from '@/platform/http'
import { takeLaunchArguments } from '@/platform/lifecycle'
import { navigation, pages, registerRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { setAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { handleLaunchArguments, openAppLink, readShareCommand } from './links'
import { openChatOrList } from './openChatOrList'
import { ensureProfileCompletionGate } from './profileGate'

// `sendRequest` is replaced entirely, whereas the lifecycle module keeps its other exports and
// only lets the tests supply the launch arguments.
vi.mock('@/platform/http', () => ({ sendRequest: vi.fn() }))
vi.mock('@/platform/lifecycle', async original => ({ ...(await original<object>()), takeLaunchArguments: vi.fn() }))

const tabPaths = ['/pages/index/newIndex', '/pages/chatlist/indexNew']
const otherPaths = [
  '/pages/guide/index',
  '/pages/goods_details/index',
  '/pages/chat/customer_list/chat',
  '/pages/users/login/index',
  '/pages/users/profile_complete/index',
]
// The `tab` flag matters here: `openLinkedPage` reads it to decide whether a page replaces the
// splash screen.
registerRoutes(
  {
    ...Object.fromEntries(tabPaths.map(path => [path, { file: '', tab: true }])),
    ...Object.fromEntries(otherPaths.map(path => [path, { file: '' }])),
  },
  async () => ({}),
)

/**
 * Lists the open pages from the bottom to the top, so the last entry is the page the user sees.
 */
const getOpenUrls = () => pages.value.map(({ url }) => url)
const goodsUrl = '/pages/goods_details/index?id=3'
const profileUrl = '/pages/users/profile_complete/index'
const notification = {
  messageId: 'm1',
  destination: 'messages',
  data: {
    notification_payload_version: 1,
    type: 'chat',
    chat_type: 3,
    conversation_key: 'chat.group.8',
    notification_id: 1,
    notification_title: '算力群',
    notification_body: '有货',
    unread_count: 1,
    sender_uid: 5,
    group_id: 8,
    business_message_id: '9',
  },
}

// Every test starts with one open page, an empty storage and a new store. Requests fail unless a
// test supplies a reply, and the reset also clears the call count that the profile test checks.
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  localStorage.clear()
  setActivePinia(createPinia())
  vi.mocked(sendRequest).mockReset().mockRejectedValue(new Error('offline'))
  await navigation.relaunch('/pages/index/newIndex')
})

function signIn(user = {}) {
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  useAppStore().SETUID(42)
  useAppStore().UPDATE_USERINFO({ uid: 42, ...user })
}

// For the third link, the fallback takes what follows the first "=", which is
// "pages/chatlist/indexNew", and puts a slash before it.
test.each([
  ['orvapp://open/pages/goods_details/index?id=3', ['/pages/index/newIndex', goodsUrl]],
  ['orvapp://open/pages/chatlist/indexNew', ['/pages/chatlist/indexNew']],
  ['orvapp://x=pages/chatlist/indexNew', ['/pages/chatlist/indexNew']], // another format, for tab pages
  ['orvapp://open/pages/nowhere', ['/pages/index/newIndex']],
  ['orvapp://open/pages/goods_details/index?a=%E4', ['/pages/index/newIndex']], // can't be decoded
])('%s opens %j', (link, urls) => {
  // Nothing is awaited here, so the list of pages must already have changed when `openAppLink`
  // returns.
  openAppLink(link)
  expect(getOpenUrls()).toEqual(urls)
})

test('a link replaces the splash screen', async () => {
  await navigation.relaunch('/pages/guide/index')
  openAppLink('orvapp://open/pages/goods_details/index?id=3')
  expect(getOpenUrls()).toEqual([goodsUrl])
})

test('a tapped notification opens its chat once, even if the phone reports it twice', () => {
  signIn()
  // Both calls receive the same JSON text. The second must still count as a notification, or
  // `handleLaunchArguments` would try to open the text as a link.
  vi.mocked(takeLaunchArguments).mockReturnValue(JSON.stringify(notification))
  handleLaunchArguments()
  handleLaunchArguments()
  expect(getOpenUrls()).toEqual(['/pages/index/newIndex', '/pages/chat/customer_list/chat?isGroup=1&groupId=8'])
  expect(storage.get('appshare')).toBe(1) // stored whenever a link or a notification opens the app
})

test('a chat that is open already moves above the other pages', async () => {
  signIn()
  const chatUrl = '/pages/chat/customer_list/chat?isGroup=1&groupId=8'
  // The open page has a group name in its URL and the requested one hasn't, so the chat must be
  // recognised by its group and not by comparing URLs.
  await navigation.push(`${chatUrl}&groupName=算力群`)
  await navigation.push(goodsUrl)
  // The first pass closes the room below the goods page and opens it again on top, without the
  // group name. The second finds it on top already and leaves the pages as they are.
  for (const _ of ['once', 'twice']) {
    openChatOrList({ kind: 'group', group_id: 8 })
    expect(getOpenUrls()).toEqual(['/pages/index/newIndex', goodsUrl, chatUrl])
  }
})

test('a visitor signs in first, and then the chat opens', () => {
  openChatOrList({ kind: 'private', uuid: 7 }, { service_user_id: 3 })
  expect(getOpenUrls().at(-1)).toBe('/pages/users/login/index')
  expect(storage.get('login_back_url')).toBe('/pages/chat/customer_list/chat?uuid=7&service_user_id=3')
})

test("a signed-in user with an incomplete profile completes it before the link opens, but a visitor needn't", () => {
  // The guard returns true for this user, so the link itself opens nothing. Its URL is kept in
  // `login_back_url` for afterwards.
  signIn({ is_profile_complete: 0 })
  openAppLink('orvapp://open/pages/goods_details/index?id=3')
  expect(getOpenUrls()).toEqual([profileUrl])
  expect(storage.get('login_back_url')).toBe(goodsUrl)

  useAppStore().LOGOUT()
  openAppLink('orvapp://open/pages/goods_details/index?id=3')
  expect(getOpenUrls()).toEqual([profileUrl, goodsUrl])
})

test('requests the profile once per user, and ignores a reply for a previous login', async () => {
  signIn()
  // Holds the `resolve` function of the latest request, so that the test decides when the server
  // answers.
  let reply = (_: unknown) => {}
  vi.mocked(sendRequest).mockImplementation(
    () =>
      new Promise(resolve => {
        reply = resolve
      }),
  )
  const incomplete = { status: 200, data: { uid: 42, is_profile_complete: 0 } }

  const outdatedCheck = ensureProfileCompletionGate()
  void ensureProfileCompletionGate()
  expect(sendRequest).toHaveBeenCalledTimes(1)
  // The new login comes while the request is still open. The uid stays 42, so a check that
  // compared only the uid would wrongly accept the old reply.
  useAppStore().LOGIN({ token: 'b', time: 3600 })
  reply(incomplete)
  await outdatedCheck
  expect(getOpenUrls()).toEqual(['/pages/index/newIndex'])

  // This sends the second request, and `reply` now answers that one. The total of two at the end
  // therefore leaves no room for a request by the last call.
  const currentCheck = ensureProfileCompletionGate() // the ignored reply doesn't count
  reply(incomplete)
  await currentCheck
  expect(getOpenUrls()).toEqual([profileUrl])
  useAppStore().UPDATE_USERINFO({ uid: 42, is_profile_complete: 1 })
  await ensureProfileCompletionGate() // known to be complete, so there is no third request
  expect(sendRequest).toHaveBeenCalledTimes(2)
})

test.each([
  ['/@1 abc */ xyz', 1, true],
  ['/@1 abc */ xyz', 0, false],
  ['/@0 abc */', 1, false], // the digit must be 1 to 9
  ['/@1 abc\n*/', 1, false], // more than one line
])(
  '%j in the clipboard, with `copy_command_status` %i, is a share command: %s',
  async (text, commandStatus, isCommand) => {
    // Consent and a status of 1 are both needed before the clipboard is read. The new store of
    // each test starts with `copyPwd` as null, so a command from an earlier row can't show up
    // here.
    vi.stubGlobal('orvappClipboard', { read: async () => ({ text }) })
    setAppPrivacyConsent(true)
    useAppStore().GLOBAL_DATA({ copy_command_status: commandStatus })
    await readShareCommand()
    expect(useAppStore().copyPwd).toBe(isCommand ? text : null)
  },
)
