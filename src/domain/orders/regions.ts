import { getRegions } from '@/api/addresses'
import type { Option } from '@/ui/option'

/** Regions hardly ever change, so each list is loaded once. */
const cache = new Map<string, Promise<readonly Option[]>>()

async function fetchOptions(parentId: string) {
  const { data } = await getRegions(parentId)
  return data.filter(({ name }) => name).map(({ id, name }) => ({ value: id, label: name }))
}

/** Loads the regions within a region, for `RegionRow` and `CascaderSheet`. */
export function loadRegions(parent?: Option): Promise<readonly Option[]> {
  const id = String(parent?.value ?? 0) // 0: the provinces
  const list = cache.get(id) ?? fetchOptions(id)
  cache.set(id, list)
  list.catch(() => cache.delete(id))
  return list
}

/** Users omit the last characters: 浙江杭州, 广西南宁. A name of two characters stays whole. */
export const shortenRegionName = (name: string) =>
  name.length > 2 ? name.replace(/(?:特别行政区|(?:壮族|回族|维吾尔)?自治区|[省市])$/, '') : name

/** Finds the region with which a text starts, first by full names, then by short ones. `rest` is the text after it. */
function matchRegion(regions: readonly Option[], text: string) {
  for (const getName of [(label: string) => label, shortenRegionName]) {
    const region = regions.find(({ label }) => text.startsWith(getName(label)))
    if (region) return { region, rest: text.slice(getName(region.label).length) }
  }
}

/** Splits an address into the `chain` of its regions, from province to street, and the `rest`. */
export async function splitAddress(address: string): Promise<{ chain: Option[]; rest: string }> {
  const chain: Option[] = []
  let rest = address.trim()
  for (;;) {
    const regions = await loadRegions(chain.at(-1))
    const match = matchRegion(regions, rest)
    // Shanghai is a province with a single city. Addresses contain its name only once.
    const isOmitted = regions.length === 1 && regions[0]!.label === chain.at(-1)?.label
    const next = match ?? (isOmitted ? { region: regions[0]!, rest } : undefined)
    if (!next) return { chain, rest }
    chain.push(next.region)
    rest = next.rest.trim()
  }
}

/** Regions as fields of an address. `city_id` is the id of the smallest one. Shanghai's name is only written once. */
export function toRegionFields(chain: readonly Option[]) {
  const [province = '', city = '', district = '', street = ''] = chain.map(({ label }) => label)
  return { province, city: city === province ? '' : city, district, street, city_id: chain.at(-1)?.value ?? '' }
}
