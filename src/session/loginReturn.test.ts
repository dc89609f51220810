import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { registerRoutes } from '@/platform/pages'
import { createAuthSessionRequestGuard } from './authSession'
import { Cache } from './cache'
import { continueAfterLogin, needsProfileCompletion } from './continueAfterLogin'
import { getSafeLoginBackUrl } from './loginReturn'
import { useAppStore } from './store'

const pagePaths = [
  '/pages/index/newIndex',
  '/pages/goods_details/index',
  '/pages/users/login/index',
  '/pages/auth/index',
  '/pages/user/index',
  '/pages/chat/customer_list/chat',
]
registerRoutes(Object.fromEntries(pagePaths.map(path => [path, { file: '' }])), async () => ({}))
beforeEach(() => setActivePinia(createPinia()))

const home = '/pages/index/newIndex'
const login = { url: '/pages/users/login/index' }
const chat = '/pages/chat/customer_list/chat?uuid=7'

test.each([
  ['/pages/goods_details/index?id=3', '/pages/goods_details/index?id=3'],
  ['/pages/users/login/index?x=1', home],
  ['/pages/auth/index', home],
  ['/pages/nowhere/index', home],
  ['https://example.com/pages/user/index', home],
  ['', home],
  [undefined, home],
])('the return address %s opens %s', (url, target) => expect(getSafeLoginBackUrl(url)).toBe(target))

test.each([
  [{ is_profile_complete: 0 }, true],
  [{ is_profile_complete: '0' }, true],
  [{ is_profile_complete: null }, true],
  [{ is_profile_complete: 1 }, false],
  [{}, false], // a missing field counts as complete
  [null, false],
])('the profile %j needs completion: %s', (user, needed) => expect(needsProfileCompletion(user)).toBe(needed))

const createMethod = () => vi.fn<(url?: unknown) => Promise<void>>(async () => {})
const createNavigation = () => ({
  push: createMethod(),
  redirect: createMethod(),
  switchTab: createMethod(),
  relaunch: createMethod(),
  back: createMethod(),
})

// Each case: what opens, the return address, the open pages, the expected action, and the method of `navigation` with
// its URL.
test.each([
  ['the page below the login', chat, [{ url: chat }, login], 'navigate-back', 'back', undefined],
  ['a chat with another user than the one below', chat, [{ url: `${chat}8` }, login], 'redirect', 'redirect', chat],
  ['a tab', '/pages/user/index', [login], 'switch-tab', 'switchTab', '/pages/user/index'],
  ['home without a return address', '', [login], 'switch-tab', 'switchTab', home],
])('after signing in, opens %s', (_, backUrl, pages, action, method, url) => {
  const navigation = createNavigation()
  expect(continueAfterLogin({ uid: 1 }, backUrl, { navigation, pages, cache: Cache }).action).toBe(action)
  expect(navigation[method as 'back'].mock.calls).toEqual([url ? [url] : []])
})

test("opens the list of chats if the chat can't be opened", async () => {
  const navigation = createNavigation()
  navigation.redirect.mockRejectedValue(new Error('no such page'))
  continueAfterLogin({ uid: 1 }, chat, { navigation, pages: [login] })
  await vi.waitFor(() => expect(navigation.switchTab).toHaveBeenCalledWith('/pages/chatlist/indexNew'))
})

test('an incomplete profile has to be completed first, and the return address is kept', () => {
  const navigation = createNavigation()
  const options = { navigation, pages: [login], cache: Cache }
  expect(continueAfterLogin({ is_profile_complete: 0 }, chat, options).action).toBe('complete-profile')
  expect(Cache.get('login_back_url')).toBe(chat)
  const onProfilePage = { ...options, pages: [{ url: '/pages/users/profile_complete/index' }] }
  expect(continueAfterLogin({ is_profile_complete: 0 }, chat, onProfilePage).action).toBe('stay-on-profile')
  expect(navigation.redirect).toHaveBeenCalledTimes(1) // only by the first call, because the second found the page open
})

test('only the newest request of a channel is current, and none after a login change', () => {
  const guard = createAuthSessionRequestGuard()
  const first = guard.begin('list')
  const second = guard.begin('list')
  const other = guard.begin()
  expect({
    first: guard.isCurrent(first),
    second: guard.isCurrent(second),
    other: guard.isCurrent(other),
    none: guard.isCurrent(),
  }).toEqual({ first: false, second: true, other: true, none: false })
  guard.invalidate('list')
  expect(guard.isCurrent(second)).toBe(false)
  expect(guard.begin('list').revision).toBe(4) // after two requests and the invalidation
  useAppStore().LOGIN({ token: 'new' })
  expect(guard.isCurrent(other)).toBe(false)
})
