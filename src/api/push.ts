import { TOKENNAME } from '@/session/config'
import { HttpClient } from '@/session/request'
import type { Fields } from './parameters'

/**
 * Options for `bind` and `unbind`, which may be sent long after the user signed out, when another user is signed in. So
 * they use the given login token, or none.
 */
const onBehalfOf = (token?: string, timeout?: number) => ({
  timeout,
  noAuth: true,
  noVerify: true, // the caller checks the reply
  skipDefaultToken: true, // not the current user's token
  header: token ? { [TOKENNAME]: `Bearer ${token}` } : undefined,
})

/** Sending it twice does no harm, so a lost reply counts as an ordinary failure (`changes`). */
export const reportPushInstallation = (report: Fields) =>
  HttpClient.post('push/report', report, { noAuth: true, skipDefaultToken: true, changes: false })
export const bindPushInstallation = (installation: Fields, token?: string) =>
  HttpClient.post('user/push/bind', installation, onBehalfOf(token))
export const unbindPushInstallation = (installation: Fields, token?: string, timeout?: number) =>
  HttpClient.post('user/push/unbind', installation, onBehalfOf(token, timeout))
