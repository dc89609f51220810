import { getWebOrigin } from '@/platform/device'

/** Without a host the app calls the address that it was opened from. */
const host = import.meta.env?.VITE_API_HOST

export const HTTP_REQUEST_URL = host ? `https://${host}` : ''
export const VUE_APP_WS_URL = `${host ? `wss://${host}` : getWebOrigin().replace(/^http/, 'ws')}?type=user`
export const HEADER = { 'content-type': 'application/json', 'Form-type': 'app' }
export const TOKENNAME = 'X-Token'

/** A build made for an app store's review never offers an update. */
export const buildConfig = { buildChannel: import.meta.env?.VITE_BUILD_CHANNEL || 'release', reviewBuild: false }
