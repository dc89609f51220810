import { randomInt } from 'node:crypto'
import type { DeletionReply, ProviderLoginReply } from '@/api/auth'
import type { LoginResult } from '@/session/commitLogin'
import type { UserInfo } from '@/session/store'
import { leaveGroups } from './groups'
import { withdrawMarketQuotes } from './market'
import { countOrders } from './orders'
import { createRoutes, refuse, reply } from './routes'
import { closeEntry } from './supply/cards'
import { withdrawQuotes } from './supply/quotes'
import type { Person, World } from './world'
import { freeSeats } from './world/membership'
import { hashPassword, matchesPassword, isPhone, newPerson } from './world/people'
import { setReferrer } from './world/rewards'
import { platformAnnouncements, documents } from './world/seed/documents'
import { isActive, supply } from './world/supply'
import { listingsOf } from './world/trade'

export const routes = createRoutes()

const CODE_TTL_SECONDS = 300
const CODE_INTERVAL_SECONDS = 60
const MAX_CODE_TRIES = 5

routes.public.post('auth/verify', ({ world, body, log }) => {
  const phone = readPhone(body.phone)
  if (!world.redeemTicket('captcha', body.captchaVerification)) refuse('请先完成滑块验证')
  const waitSeconds = (world.smsCodes.get(phone)?.sentAt ?? 0) + CODE_INTERVAL_SECONDS - world.now()
  if (waitSeconds > 0) refuse(`发送太频繁，请${waitSeconds}秒后再试`)
  const code = String(randomInt(100_000, 1_000_000))
  world.smsCodes.set(phone, { code, sentAt: world.now(), tries: 0 })
  log(`SMS to ${phone}: 验证码 ${code}，5 分钟内有效`)
  return reply('验证码已发送')
})

routes.public.post<LoginResult>('auth/smslogin', ({ world, body }) => {
  const phone = readPhone(body.phone)
  redeemSmsCode(world, phone, body.sms_code)
  const [person] = accountsOf(world, phone)
  return person ? world.signIn(person) : signUp(world, { phone }, body.spread)
})

routes.public.post<LoginResult>('auth/login', ({ world, body }) => {
  const name = String(body.account) // may be the phone number
  const person = [...world.people.values()].find(
    ({ uid, phone, account }) =>
      name && (name === phone || name === account) && matchesPassword(String(body.password), world.passwords.get(uid)),
  )
  return world.signIn(person ?? refuse('账号或密码错误'))
})

/**
 * `auth_token` is the `key` of a first Apple login (`auth/provider`). With it, the phone number may already have an
 * account, and later Apple logins open the account of this phone number.
 */
routes.public.post<LoginResult>('auth/register', ({ world, body }) => {
  const phone = readPhone(body.phone)
  const [owner] = accountsOf(world, phone)
  if (!body.pwd) refuse('请输入密码')
  if (owner && !body.auth_token) refuse('该手机号已注册，请直接登录')
  redeemSmsCode(world, phone, body.sms_code)
  const provider =
    body.auth_token && (world.redeemTicket('binding', body.auth_token) ?? refuse('登录已过期，请重新授权'))
  const login = owner ? world.signIn(owner) : signUp(world, { phone }, body.spread)
  if (!owner) world.passwords.set(login.user.uid, hashPassword(String(body.pwd)))
  if (provider) world.userIdByProvider.set(String(provider), login.user.uid)
  return login
})

/** `code` begins with the WeChat account, up to the first dot. The rest differs for each login. */
routes.public.post<LoginResult>('auth/app_code', ({ world, body }) => {
  const [account] = String(body.code || refuse('微信授权失败，请重试')).split('.')
  const provider = `wechat:${account}`
  const person = world.people.get(world.userIdByProvider.get(provider) ?? 0)
  if (person) return world.signIn(person)
  const login = signUp(world, { nickname: '微信用户' }, body.spread)
  world.userIdByProvider.set(provider, login.user.uid)
  return login
})

/** Status 201: the first login, which needs a phone number. The app continues with `auth/register`. */
routes.public.post<ProviderLoginReply>('auth/provider', ({ world, body }) => {
  const { type, auth } = Object(body.auth)
  if (type !== 'apple' || !auth?.openId) refuse('授权信息不完整')
  const provider = `apple:${auth.openId}`
  const person = world.people.get(world.userIdByProvider.get(provider) ?? 0)
  return person
    ? { status: 200, result: world.signIn(person) }
    : { status: 201, result: { key: world.issueTicket('binding', provider) } }
})

routes.post('auth/logout', ({ world, token }) => {
  world.logins.delete(token)
})

/** Also signs out all other devices, such as a lost phone. */
function setPassword(world: World, uid: number, password: unknown, currentToken: string) {
  world.passwords.set(uid, hashPassword(String(password)))
  world.signOut(uid, currentToken)
}

/** Resets a forgotten password. The SMS code identifies the account. */
routes.public.post('auth/password', ({ world, body, token }) => {
  const phone = readPhone(body.phone)
  const accounts = accountsOf(world, phone)
  if (!accounts.length) refuse('该手机号尚未注册')
  if (!body.password) refuse('请输入密码')
  redeemSmsCode(world, phone, body.sms_code)
  for (const { uid } of accounts) setPassword(world, uid, body.password, token)
  return reply('密码已重置，请重新登录')
})

routes.post('user/password', ({ world, user, body, token }) => {
  if (!body.password) refuse('请输入密码')
  redeemSmsCode(world, user.phone, body.sms_code)
  setPassword(world, user.uid, body.password, token)
  return reply('密码修改成功')
})

/** Sets or changes the phone number. The SMS code was sent to the new number. */
routes.post('user/phone', ({ world, user, body }) => {
  const phone = readPhone(body.phone)
  if (phone === user.phone) refuse('新手机号不能与当前手机号相同')
  if (accountsOf(world, phone).length) refuse('该手机号已绑定其他账号')
  redeemSmsCode(world, phone, body.sms_code)
  user.phone = phone
  return reply('手机号绑定成功')
})

// The copies are for the compiler: `UserInfo` allows any field, which the interface `Person` doesn't.
routes.get<UserInfo[]>('user/accounts', ({ world, user }) =>
  (user.phone ? accountsOf(world, user.phone) : [user]).map(person => ({ ...person })),
)

routes.post<LoginResult>('user/accounts/switch', ({ world, user, body }) => {
  const account = world.people.get(Number(body.uid))
  if (!account || !user.phone || account.phone !== user.phone) refuse('切换的账号不存在')
  return world.signIn(account)
})

/**
 * Deletes the account. If the user would lose something, asks for confirmation (status 201). The app repeats the
 * request with the `key`.
 */
routes.post<DeletionReply>('user/cancel', call => {
  const { world, user, body } = call
  const ownedGroups = [...world.groups.values()].filter(({ members }) => members.get(user.uid)?.role === 'owner')
  if (ownedGroups.length)
    refuse(`您是${ownedGroups.map(({ profile }) => `“${profile.group_name}”`).join('')}的群主，请先移交或解散群聊`)
  const { noPay, noPostage, noDeliver, refund } = countOrders(world, user.uid)
  const orders = noPay + noPostage + noDeliver + refund
  const losses = [orders && `${orders}笔未完成订单`, user.beans && `${user.beans}个算力豆`].filter(Boolean)
  if (losses.length && world.redeemTicket('deletion', body.key) !== user.uid) {
    return reply(`您还有${losses.join('和')}，注销后将无法找回，确定继续吗？`, {
      status: 201,
      result: { key: world.issueTicket('deletion', user.uid) },
    })
  }
  for (const listing of listingsOf(world))
    if (listing.uid === user.uid) Object.assign(listing, { on_shelf: false, phone: '' })
  for (const entry of supply.of(world).entries)
    if (entry.card.uid === user.uid && isActive(entry, world.now())) closeEntry(call, entry)
  withdrawQuotes(call)
  withdrawMarketQuotes(world, user.uid) // prices for the market's products
  leaveGroups(call)
  freeSeats(world, user.uid) // in enterprise memberships
  // Messages stay, and still need an author.
  Object.assign(user, newPerson(user.uid, { nickname: '已注销用户' }))
  world.passwords.delete(user.uid)
  world.signOut(user.uid)
  for (const [provider, uid] of world.userIdByProvider) if (uid === user.uid) world.userIdByProvider.delete(provider)
  return reply('账号已注销', { status: 200 })
})

routes.public.get<Record<string, string>>('document/:key', ({ params }) => {
  const { title, html } = documents.get(params.key!) ?? refuse('内容不存在')
  return { title, [params.key!]: html }
})

routes.public.get<{ desc: string }>('notification/detail/:id', ({ params }) => {
  const { title, html } = platformAnnouncements.get(params.id!) ?? refuse('公告不存在')
  return { title, desc: html }
})

/** Reads a phone number. Most requests encode it as Base64. */
export function readPhone(value: unknown) {
  const text = String(value ?? '')
  const phone = isPhone(text) ? text : Buffer.from(text, 'base64').toString()
  return isPhone(phone) ? phone : refuse('请输入正确的手机号码')
}

const accountsOf = (world: World, phone: string) => [...world.people.values()].filter(person => person.phone === phone)

/** `spread` is the id of the new user's referrer. */
function signUp(world: World, fields: Partial<Person>, spread: unknown) {
  const person = newPerson(Math.max(...world.people.keys()) + 1, { ...fields, is_profile_complete: 0 })
  world.people.set(person.uid, person)
  setReferrer(world, person, spread)
  const login = world.signIn(person)
  return { ...login, user: { ...person, isNew: 1 } }
}

/** Each SMS code can be used once. */
export function redeemSmsCode(world: World, phone: string, submittedCode: unknown) {
  const sms = world.smsCodes.get(phone)
  if (!sms?.code || sms.sentAt + CODE_TTL_SECONDS <= world.now()) return refuse('验证码已失效，请重新获取')
  if (sms.code !== String(submittedCode)) {
    if (++sms.tries === MAX_CODE_TRIES) sms.code = ''
    refuse(sms.code ? '验证码错误' : '错误次数过多，请重新获取验证码')
  }
  sms.code = ''
}
