import { areaList } from '@vant/area-data'
import type { Region } from '@/api/addresses'

/** Only the districts in the seed data have streets. */
const streetsByDistrict: Record<string, string> = {
  330110: '五常街道 仓前街道 闲林街道 余杭街道 中泰街道 良渚街道 瓶窑镇 径山镇 黄湖镇 百丈镇',
  310114: '新成路街道 真新街道 菊园新区 嘉定镇街道 南翔镇 安亭镇 马陆镇 徐行镇 华亭镇 外冈镇 江桥镇',
  440305: '南头街道 南山街道 沙河街道 西丽街道 蛇口街道 招商街道 粤海街道 桃源街道',
}

const toRegions = (names: Record<string, string>, prefix = ''): Region[] =>
  Object.entries(names)
    .filter(([id]) => id.startsWith(prefix))
    .map(([id, name]) => ({ id: Number(id), name }))

/**
 * The regions within a region. Empty on the lowest level. The first two digits of an id are the province, the next two
 * the city, and the last two the district. Streets have three more digits.
 */
export function getRegionsIn(id: string): Region[] {
  if (id === '0') return toRegions(areaList.province_list)
  if (id in areaList.province_list) return toRegions(areaList.city_list, id.slice(0, 2))
  if (id in areaList.city_list) return toRegions(areaList.county_list, id.slice(0, 4))
  return (streetsByDistrict[id] ?? '')
    .split(' ')
    .filter(Boolean)
    .map((name, index) => ({ id: Number(id) * 1000 + index + 1, name }))
}
