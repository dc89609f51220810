import { getDevice } from './device'
import { showActionSheet } from './feedback'
import { isLocalServer } from './isLocalServer'
import { getPlugin } from './plugins'
import { storage } from './storage'
import { createUuid } from './uuid'
import { waitForSilentReturn } from './waitForSilentReturn'

/** Logins with WeChat and Apple. Every failure rejects with a text for the user, and so does cancelling. */

export interface WechatPlugin {
  isInstalled: () => Promise<{ installed: boolean }>
  /** Resolves with a code that only the company's server can exchange for a login. */
  authorize: () => Promise<{ code?: string }>
}

export interface AppleSignInPlugin {
  authorize: (options: { timeout: number }) => Promise<AppleUser>
}

interface AppleUser {
  openId: string
  /** Apple sends it only the first time. */
  fullName?: { familyName?: string; givenName?: string }
  [field: string]: unknown
}

const getWechat = () => getPlugin('orvappWechat') ?? (isLocalServer ? simulatedWechat : undefined)
const getApple = () => getPlugin('orvappAppleSignIn') ?? (isLocalServer ? simulatedApple : undefined)

export async function isWechatInstalled() {
  try {
    return (await getWechat()?.isInstalled())?.installed === true
  } catch (error) {
    console.warn('[login] checking for WeChat failed', error)
    return false
  }
}

/** Call it only if `isWechatInstalled`. */
export async function authorizeWithWechat() {
  const authorization = getWechat()!.authorize()
  const silentReturn = waitForSilentReturn(authorization).then(() => {
    throw new Error('微信没有返回结果，请重试或改用手机号登录')
  })
  return Promise.race([authorization, silentReturn])
}

/** Apple offers its login since iOS 13. */
export function hasAppleSignIn() {
  const { platform, osVersion } = getDevice()
  return platform === 'ios' && Number.parseInt(osVersion.replace(/^\D+/, '')) >= 13 && getApple() !== undefined
}

/** Call it only if `hasAppleSignIn`. */
export const authorizeWithApple = async () => getApple()!.authorize({ timeout: 10_000 })

const simulatedWechat: WechatPlugin = {
  isInstalled: async () => ({ installed: true }),
  async authorize() {
    await simulateLogin('微信')
    return { code: `${getSimulatedAccount()}.${createUuid()}` }
  },
}

const simulatedApple: AppleSignInPlugin = {
  async authorize() {
    await simulateLogin('Apple')
    return { openId: getSimulatedAccount(), fullName: { familyName: '苏', givenName: '念' } }
  },
}

async function simulateLogin(provider: string) {
  const choice = await showActionSheet([`同意用${provider}登录`, `模拟${provider}出错`])
  // 0: the user agrees, 1: simulates an error, undefined: closes the sheet.
  if (choice !== 0) throw new Error(choice === 1 ? `${provider}暂时无法使用，请稍后重试` : '已取消授权')
}

/** The same in all simulated logins of this browser. */
function getSimulatedAccount() {
  const account = storage.getText('standInAccount') || createUuid()
  storage.set('standInAccount', account)
  return account
}
