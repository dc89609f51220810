import { expect, test, vi } from 'vitest'
import { toRegionFields, splitAddress } from './regions'

/**
 * Names of regions by the parent's id. 0 is the whole country. The other ids are names, too: a space tells the city of
 * Shanghai from the province. The region without a name must be ignored.
 */
const regionsByParent: Record<string, string[]> = {
  0: ['', '浙江省', '上海市', '广西壮族自治区'],
  浙江省: ['杭州市'],
  杭州市: ['余杭区'],
  余杭区: ['仓前街道'],
  上海市: ['上海市 '],
  '上海市 ': ['嘉定区'],
  广西壮族自治区: ['南宁市'],
}
vi.mock('@/api/addresses', () => ({
  getRegions: async (id: string) => ({
    data: (regionsByParent[id] ?? []).map(name => ({ id: name, name: name.trim() })),
  }),
}))

// The four regions are joined by spaces. Missing ones are empty, and so is a city with the name of its province.
test.each([
  ['浙江省杭州市余杭区仓前街道良睦路 1399 号', '浙江省 杭州市 余杭区 仓前街道', '良睦路 1399 号'],
  ['浙江杭州余杭区良睦路 1399 号', '浙江省 杭州市 余杭区 ', '良睦路 1399 号'],
  ['上海市嘉定区墨玉南路 888 号', '上海市  嘉定区 ', '墨玉南路 888 号'],
  ['广西南宁民族大道', '广西壮族自治区 南宁市  ', '民族大道'],
  ['良睦路 1399 号', '   ', '良睦路 1399 号'],
])('splits the address %s', async (address, regions, expectedRest) => {
  const { chain, rest } = await splitAddress(address)
  const { province, city, district, street } = toRegionFields(chain)
  expect({ regions: [province, city, district, street].join(' '), rest }).toEqual({ regions, rest: expectedRest })
})
