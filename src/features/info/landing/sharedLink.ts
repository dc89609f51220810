import { isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { buildUrl, findRoute, pathOf } from '@/platform/pages'
import type { QueryOf } from '@/platform/pages'

/**
 * The query of a shared link. `type`: `goods` and `buys` are listings, `sps` is any other record. Other values share a
 * page.
 */
type SharedLink = Partial<Record<keyof QueryOf<'/pages/share/index'>, string>>

const isListing = ({ type }: SharedLink) => type === 'goods' || type === 'buys'
const sharesRecord = (shared: SharedLink) => isListing(shared) || shared.type === 'sps'

/** The query of the shared page, as JSON. Some apps add quotation marks around the whole text. */
function readOptions(text = ''): Fields {
  const json = text.trim().replace(/^(["'])(.*)\1$/s, '$2')
  const options: unknown = JSON.parse(json)
  return isRecord(options) ? options : {}
}

const toQueryPairs = (values: Fields) =>
  Object.entries(values).map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)

/** Without the `id`, because the link has its own. If the options can't be read, they are passed on as they are. */
function getOptionPairs(options: string) {
  try {
    const { id: _, ...others } = readOptions(options)
    return toQueryPairs(others)
  } catch (error) {
    console.warn('解析 options 失败:', error)
    return toQueryPairs({ options })
  }
}

/** Builds the URL that opens the page in the installed app. Empty if the link names neither a page nor a record. */
export function buildAppLink(shared: SharedLink) {
  const { path = '', id, options } = shared
  if (!sharesRecord(shared)) return path && `orvapp://open/${path}`
  const optionPairs = isListing(shared) && options ? getOptionPairs(options) : []
  const query = [...optionPairs, ...toQueryPairs(id ? { id } : {})].join('&')
  return `orvapp://open/${path}${query && `?${query}`}`
}

/**
 * The address of the page in this app. Undefined if there is no such page, or if the link leads to the landing page
 * itself.
 */
export function getSharedAddress(shared: SharedLink) {
  const address = `/${(shared.path ?? '').replace(/^\/+/, '')}`
  const path = pathOf(address)
  if (!findRoute(path) || path === '/pages/share/index') return undefined
  let options: Fields = {}
  try {
    if (shared.options) options = readOptions(shared.options)
  } catch (error) {
    console.warn('JSON 解析失败:', error)
  }
  if (shared.id) options.id = shared.id
  const values = Object.entries(options).filter(([, value]) => value != null)
  return buildUrl(address, Object.fromEntries(values.map(([name, value]) => [name, String(value)])))
}

/**
 * Whether the page can be shown as a preview. Only for links to a record. Not for tabs, which say little to new
 * visitors, and not for pages that need a login.
 */
export function canPreview(shared: SharedLink, address: string) {
  const route = findRoute(pathOf(address))
  return sharesRecord(shared) && !route?.tab && !route?.login
}
