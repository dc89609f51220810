/*
 * Tests sign-in, codes, passwords, account deletion and uploads through real HTTP requests to a
 * local server. Each test starts its own server and closes it afterwards. Helpers follow the path
 * of a user: solve the puzzle, trade its verification for an SMS code, then use the code. What a
 * user would see or receive, such as the gap's position or the code, comes from the server object.
 * Tests also look into `server.world` for effects that replies don't show, and move its clock
 * instead of waiting.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createTestClient } from './createTestClient'
import { startServer } from './index'
import type { LocalServer } from './index'
import type { JsonObject } from './routes'
import { isActive, supply } from './world/supply'
import { listingsOf } from './world/trade'

// Ids: 何以川 7, 林晚舟 8, 陈屿 9, 川行算力 19.

let server: LocalServer
beforeEach(async () => {
  server = await startServer({ quiet: true })
})
afterEach(() => server.close())

/**
 * Returns the reply body. Tests check the `status` in it, because the HTTP status is 200 even for
 * refusals.
 */
async function post(path: string, body: JsonObject | FormData = {}, token = ''): Promise<JsonObject> {
  const isForm = body instanceof FormData
  const response = await fetch(`${server.url}/api/${path}`, {
    method: 'POST',
    headers: { 'X-Token': `Bearer ${token}`, ...(!isForm && { 'content-type': 'application/json' }) },
    body: isForm ? body : JSON.stringify(body),
  })
  return (await response.json()) as JsonObject
}

async function solvePuzzle(offset = 0) {
  const { data } = (await (await fetch(`${server.url}/api/captcha/get`)).json()) as JsonObject
  // The position belongs to the latest puzzle, so the request for a puzzle has to come first.
  // `offset` moves the piece away from the gap, in pixels.
  return post('captcha/check', { token: data.token, left: server.lastPuzzlePosition()! + offset })
}

const encodePhone = (phone: string) => Buffer.from(phone).toString('base64')

async function requestCode(phone: string): Promise<JsonObject> {
  // Each code needs a new puzzle, because `auth/verify` uses up the verification. It's returned as
  // well, so that a test can try it a second time.
  const { captchaVerification } = (await solvePuzzle()).data
  const reply = await post('auth/verify', { phone: encodePhone(phone), type: 'login', captchaVerification })
  return { ...reply, code: server.lastSmsCode(phone), captchaVerification }
}

test('signs up a new phone number; the profile is complete once it has a picture and a name', async () => {
  const { phone } = server.world.visitor
  const { code } = await requestCode(phone)
  const { data } = await post('auth/smslogin', { phone: encodePhone(phone), sms_code: code, spread: '7' })
  // `isNew` is only in the reply to the sign-up, not in the stored person. The referrer arrives as
  // the text `7` and is stored as a number.
  expect(data.user).toMatchObject({ phone, is_profile_complete: 0, isNew: 1, referrer: 7 })

  // A name alone isn't enough. The second edit adds the picture and also shows that spaces around
  // the name are removed.
  await post('user/info/edit', { nickname: '苏念' }, data.token)
  expect(server.world.people.get(data.user.uid)).toMatchObject({ is_profile_complete: 0 })
  await post('user/info/edit', { nickname: ' 苏念 ', avatar: '/uploads/a.png' }, data.token)
  expect(server.world.people.get(data.user.uid)).toMatchObject({ is_profile_complete: 1, nickname: '苏念' })
})

test('an SMS code is valid for one use, five tries, five minutes and its own phone number', async () => {
  const [phone, other] = ['13812340001', '13812340002']
  const signIn = async (sms_code: unknown, by = phone) =>
    (await post('auth/smslogin', { phone: encodePhone(by), sms_code })).message

  const { code } = await requestCode(phone)
  // A wrong code costs one of the five tries, but the right one still works afterwards.
  expect(await signIn('000000')).toBe('验证码错误')
  // Codes are stored by phone number. None was sent to the other number, which gives the same
  // message as an expired code.
  expect(await signIn(code, other)).toBe('验证码已失效，请重新获取')
  expect(await signIn(code)).toBe('操作成功')
  expect(await signIn(code)).toBe('验证码已失效，请重新获取')

  // Using a code empties it but keeps the time of sending, so the wait of 60 seconds still
  // applies.
  expect((await requestCode(phone)).message).toMatch(/^发送太频繁，请\d+秒后再试$/)
  server.moveClock(60) // seconds
  const second = await requestCode(phone)
  // A code ends exactly 300 seconds after sending, so this is just enough. It's also longer than
  // the wait of 60 seconds, so the third code can be requested at once.
  server.moveClock(300)
  expect(await signIn(second.code)).toBe('验证码已失效，请重新获取')

  const third = await requestCode(phone)
  // Four wrong tries leave the code valid. The fifth, below, empties it and gets its own message,
  // and then even the right code fails.
  for (let tries = 0; tries < 4; tries++) await signIn('000000')
  expect(await signIn('000000')).toBe('错误次数过多，请重新获取验证码')
  expect(await signIn(third.code)).toBe('验证码已失效，请重新获取')
})

test('the captcha checks the position, and its verification can be used once', async () => {
  // The piece may lie up to 5 pixels beside the gap.
  expect((await solvePuzzle(9)).message).toBe('没有对齐，请再试一次')
  // 4 pixels to the left is within the tolerance of 5, while the 9 pixels above are too far.
  expect((await solvePuzzle(-4)).status).toBe(200)
  const { captchaVerification } = await requestCode('13812340003')
  // Uses another phone number, for which no code was sent yet. So the used verification must be
  // the reason for the refusal, not the wait between two codes.
  const again = await post('auth/verify', { phone: encodePhone('13812340004'), captchaVerification })
  expect(again).toMatchObject({ status: 400, message: '请先完成滑块验证' })
})

test('signs in with a password by phone number or account name; a new password signs out all other devices', async () => {
  const signIn = (account: string, password: string) => post('auth/login', { account, password })
  expect((await signIn('13916620815', 'orvane2026')).data.user.nickname).toBe('林晚舟')
  expect((await signIn('linwanzhou', 'orvane2025')).message).toBe('账号或密码错误')

  // This login exists before the reset. `auth/password` is called without a token below, so there
  // is no current login to keep, and this one ends too.
  const { token } = server.world.signIn(server.world.person('林晚舟'))
  const { code } = await requestCode('13916620815')
  await post('auth/password', { phone: encodePhone('13916620815'), sms_code: code, password: 'better' })
  expect((await signIn('linwanzhou', 'orvane2026')).status).toBe(400)
  expect((await post('auth/logout', {}, token)).status).toBe(410000) // the login has ended

  // Two logins to the same account act as two devices. The password is then changed with the first
  // token, which stays valid while the second ends.
  const [currentToken, lostDeviceToken] = [
    (await signIn('linwanzhou', 'better')).data.token,
    (await signIn('linwanzhou', 'better')).data.token,
  ]
  server.moveClock(60) // each phone number gets one code a minute
  await post('user/password', { sms_code: (await requestCode('13916620815')).code, password: 'best' }, currentToken)
  expect(server.world.findUserByToken(currentToken)).toMatchObject({ uid: 8 })
  expect(server.world.findUserByToken(lostDeviceToken)).toBeUndefined()
})

test('switches only to accounts with the same phone number', async () => {
  const { token } = server.world.signIn(server.world.person('何以川'))
  // 林晚舟 has another phone number, so the switch is refused. The id 19 below is sent as text, which
  // the server converts.
  expect((await post('user/accounts/switch', { uid: 8 }, token)).status).toBe(400)
  expect((await post('user/accounts/switch', { uid: '19' }, token)).data.user.nickname).toBe('川行算力')
})

test("the first Apple login requires a phone number, later ones don't", async () => {
  const appleLogin = { auth: { type: 'apple', auth: { openId: 'a1' } } }
  const first = (await post('auth/provider', appleLogin)).data
  // This status is inside `data` and means that a phone number is still needed. The `key` beside
  // it ties the next request to this Apple account.
  expect(first.status).toBe(201)
  const { code } = await requestCode('13805712086')
  // The number already has an account. Without `auth_token`, this would be refused; with it, that
  // account is opened, and its password isn't replaced by `pwd`.
  const bound = await post('auth/register', {
    auth_token: first.result.key,
    phone: '13805712086',
    sms_code: code,
    pwd: 'x',
  })
  expect(bound.data.user.uid).toBe(7) // 何以川 has this phone number
  // The Apple account is now linked to the user, so the same request signs in directly.
  expect((await post('auth/provider', appleLogin)).data).toMatchObject({ status: 200, result: { user: { uid: 7 } } })
})

test('deleting an account needs confirmation, refuses group owners, and removes personal data, listings, quotes, seats and memberships of groups', async () => {
  const { token } = server.world.signIn(server.world.person('何以川'))
  // Group ownership is checked before any confirmation, so the user has to hand over the group
  // first.
  expect((await post('user/cancel', {}, token)).message).toBe('您是“算力群”的群主，请先移交或解散群聊')
  await post('chat/group/owner/transfer', { group_id: 12, user_id: 8 }, token)
  // User 9 manages the enterprise membership. Adding user 7 brings it to three used seats, so the
  // deletion has to bring it back to two.
  const requestAsOwner = createTestClient(server, server.world.signIn(server.world.people.get(9)!).token)
  const countSeats = async () => (await requestAsOwner('GET', 'membership/enterprise/members')).data.used_seat_count
  await requestAsOwner('POST', 'membership/enterprise/members', { member_uid: 7 })
  expect(await countSeats()).toBe(3)
  // `market` counts the user's quotes for one product. `cards` counts active entries with at least
  // one quote by the user, not the quotes themselves.
  const countQuotes = async () => ({
    market: (await createTestClient(server)('GET', 'viz/market/products/H100S/quotes')).data.list.filter(
      ({ uuid }: JsonObject) => uuid === 7,
    ).length,
    cards: supply
      .of(server.world)
      .entries.filter(entry => isActive(entry, server.world.now()) && entry.quotes.some(({ uid }) => uid === 7)).length,
  })
  // Both counts must start above zero, or the zeros after the deletion would prove nothing.
  expect(await countQuotes()).toEqual({ market: 1, cards: 1 })
  // Without a `key`, the request only asks and deletes nothing. The 3 orders are the sum of four
  // order states, and a part that is zero would be left out of the message.
  const confirmation = await post('user/cancel', {}, token)
  expect(confirmation).toMatchObject({
    message: '您还有3笔未完成订单和1280个算力豆，注销后将无法找回，确定继续吗？',
    data: { status: 201 },
  })
  expect((await post('user/cancel', { key: confirmation.data.result.key }, token)).data).toEqual({ status: 200 })
  expect((await post('auth/logout', {}, token)).status).toBe(410000) // the login has ended
  // The person stays under the same id with replaced data, because old messages still need an
  // author.
  expect(server.world.people.get(7)).toMatchObject({ nickname: '已注销用户', phone: '' })
  // Finds listings of this user that are still on the shelf or still show a phone number. An empty
  // result means that both were cleared.
  expect(listingsOf(server.world).filter(({ uid, on_shelf, phone }) => uid === 7 && (on_shelf || phone))).toEqual([])
  expect(await countQuotes()).toEqual({ market: 0, cards: 0 })
  expect(await countSeats()).toBe(2)
  expect([...server.world.groups.values()].filter(({ members }) => members.has(7))).toEqual([])
})

test('detects the type of uploaded pictures by their content', async () => {
  const { token } = server.world.signIn(server.world.person('何以川'))
  const upload = (content: string, name: string) => {
    const form = new FormData()
    // Encoding as `latin1` turns each character into one byte, so `\x89` becomes the first byte of
    // a PNG file. UTF-8 would make two bytes of it. The declared type is PNG for each upload,
    // whatever the content.
    form.append('file', new Blob([Buffer.from(content, 'latin1')], { type: 'image/png' }), name)
    return post('upload/image', form, token)
  }
  // Name and declared type both say PNG, but the content is SVG and is refused. The next upload is
  // the reverse: PNG content with an SVG name is accepted and served as PNG.
  expect((await upload('<svg onload="alert(1)"/>', 'a.png')).message).toBe('请选择 JPG、PNG、GIF 或 WebP 图片')
  const { data } = await upload('\x89PNG rest', 'a.svg')
  const storedFile = await fetch(server.url + data.path)
  expect(storedFile.headers.get('content-type')).toBe('image/png')
  expect(await storedFile.text()).toBe('�PNG rest') // \x89 alone isn't valid UTF-8
})
