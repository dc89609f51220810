import { getWebOrigin } from '@/platform/device'

/** Without a host, requests go to the app's own origin. */
const host = import.meta.env?.VITE_API_HOST

export const HTTP_REQUEST_URL = host ? `https://${host}` : ''
export const VUE_APP_WS_URL = `${host ? `wss://${host}` : getWebOrigin().replace(/^http/, 'ws')}?type=user`
export const HEADER = { 'content-type': 'application/json', 'Form-type': 'app' }
export const TOKENNAME = 'X-Token'

/** Builds for the review of an app store have the channel `review` or `audit`. They never offer an update. `reviewBuild` is another way to mark them, which this app's own builds don't use. */
export const buildConfig = { buildChannel: import.meta.env?.VITE_BUILD_CHANNEL || 'release', reviewBuild: false }
