import { getWebOrigin } from '@/platform/device'

/** Without a host, requests go to the app's own origin. */
const host = import.meta.env?.VITE_API_HOST

export const HTTP_REQUEST_URL = host ? `https://${host}` : ''
/** Shared links begin with it. The server leads on to the app from there. */
export const SHARE_ORIGIN = HTTP_REQUEST_URL || getWebOrigin()
export const VUE_APP_WS_URL = `${host ? `wss://${host}` : getWebOrigin().replace(/^http/, 'ws')}?type=user`
export const HEADER = { 'content-type': 'application/json', 'Form-type': 'app' }
export const TOKENNAME = 'X-Token'

/**
 * Builds for the review of an app store never offer an update. Their channel is `review` or `audit`. `reviewBuild`
 * could mark them, too, but no build of this repository sets it.
 */
export const buildConfig = { buildChannel: import.meta.env?.VITE_BUILD_CHANNEL || 'release', reviewBuild: false }
