import { getRegions } from '@/api/addresses'
import type { Option } from '@/ui/option'

/** Regions hardly ever change, so each list is loaded once. */
const cache = new Map<string, Promise<readonly Option[]>>()

/** Loads the regions within a region, for `RegionRow` and `RegionSheet`. */
export function loadRegions(within?: Option): Promise<readonly Option[]> {
  const id = String(within?.value ?? 0)
  const list = cache.get(id) ?? getRegions(id).then(({ data }) => data.filter(({ name }) => name).map(({ id: value, name: label }) => ({ value, label })))
  cache.set(id, list)
  list.catch(() => cache.delete(id))
  return list
}

/** Users omit the last characters: 浙江杭州, 广西南宁. */
export const shortName = (name: string) => name.length > 2 ? name.replace(/(?:特别行政区|(?:壮族|回族|维吾尔)?自治区|[省市])$/, '') : name

function findStart(regions: readonly Option[], text: string) {
  for (const nameOf of [(label: string) => label, shortName]) {
    const found = regions.find(({ label }) => text.startsWith(nameOf(label)))
    if (found) return { found, rest: text.slice(nameOf(found.label).length) }
  }
}

/** Splits an address into its regions and the rest. */
export async function splitAddress(address: string): Promise<{ chain: Option[], rest: string }> {
  const chain: Option[] = []
  let rest = address.trim()
  for (;;) {
    const regions = await loadRegions(chain.at(-1))
    const start = findStart(regions, rest)
    // Shanghai is a province with a single city. Addresses contain its name only once.
    const only = regions.length === 1 && regions[0]!.label === chain.at(-1)?.label ? { found: regions[0]!, rest } : undefined
    const next = start ?? only
    if (!next) return { chain, rest }
    chain.push(next.found)
    rest = next.rest.trim()
  }
}

/** Regions as fields of an address. */
export function regionFields(chain: readonly Option[]) {
  const [province = '', city = '', district = '', street = ''] = chain.map(({ label }) => label)
  return { province, city: city === province ? '' : city, district, street, city_id: chain.at(-1)?.value ?? '' }
}
