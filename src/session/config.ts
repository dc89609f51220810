import { getWebOrigin } from '@/platform/device'

interface ApiEnvironment {
  httpApi: string
  wsApi: string
}

/** Without a host the app calls the address that it was opened from. */
const environmentAt = (host?: string): ApiEnvironment => host
  ? { httpApi: `https://${host}`, wsApi: `wss://${host}` }
  : { httpApi: '', wsApi: getWebOrigin().replace(/^http/, 'ws') }

const environments: Record<string, ApiEnvironment> = {
  production: environmentAt(import.meta.env?.VITE_API_HOST),
  test: environmentAt(import.meta.env?.VITE_TEST_API_HOST),
}

function resolveApiEnvironment(name: string) {
  if (!Object.hasOwn(environments, name)) throw new Error(`Unsupported API environment: ${name}`)
  return environments[name]!
}

const { httpApi, wsApi } = resolveApiEnvironment('production')

export const HTTP_REQUEST_URL = httpApi
export const VUE_APP_WS_URL = `${wsApi}?type=user`
export const HEADER = { 'content-type': 'application/json', 'Form-type': 'app' }
export const TOKENNAME = 'X-Token'

/** A build made for an app store's review never offers an update. */
export const buildConfig = { buildChannel: import.meta.env?.VITE_BUILD_CHANNEL || 'release', reviewBuild: false }
