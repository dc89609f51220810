/*
 * Builds the shops that a new world starts with. Each one lists just the fields that differ from
 * the defaults in `newShop`, such as a score of 5 or customer service by chat.
 * server/world/shops.ts then keeps them in a map by `mer_id`, where a repeated id would replace
 * the earlier shop. The two modules import each other, so `newShop` may be called inside
 * `seedShops` but not while this module loads, when it may not exist yet.
 */
import { newShop } from '../shops'
import type { Shop } from '../shops'

/**
 * Takes picture names without folder or extension: `art('document-licence')` gives
 * `['/art/document-licence.svg']`.
 */
const art = (...names: string[]) => names.map(name => `/art/${name}.svg`)

/**
 * `is_trader` 1: the platform's own shop. `type_id` 2: a company. `services_type` 1: customer service by phone.
 * `merchant_category_id` 1: servers, 2: memory and storage, 3: networks and data centres.
 */
export function seedShops(now: number): Shop[] {
  // Times are in seconds and a year counts as 365 days, without leap days. Rounding keeps
  // fractions of a year whole: 4.2 years are 1533 days, or 132,451,200 seconds before `now`.
  const yearsAgo = (count: number) => now - Math.round(count * 365 * 86400)
  return [
    newShop({
      mer_id: 1,
      created_at: yearsAgo(4.2),
      is_trader: 1,
      type_id: 2,
      merchant_category_id: 1,
      followers: 86_000,
      score: 4.8,
      mer_info: 'Orvane 自营，全部商品入库检测后发货，七天内可退换。',
      mer_address: '浙江省杭州市余杭区良睦路 1288 号 1 幢',
      place: [30.2936, 119.9986],
      certificates: art('document-licence', 'document-permit'),
    }),
    newShop({
      mer_id: 3,
      created_at: yearsAgo(3.1),
      owner: 9,
      type_id: 2,
      merchant_category_id: 1,
      merchant_tags: ['gold_supplier'],
      followers: 24_000,
      score: 4.9,
      mer_info: 'H100、H800 与 4090 整机现货，嘉定自有仓，支持上门验机，含税可开专票。',
      mer_address: '上海市嘉定区汇源路 55 号 8 幢',
      place: [31.3412, 121.2689],
      certificates: art('document-licence', 'document-permit'),
    }),
    newShop({
      mer_id: 5,
      created_at: yearsAgo(2.4),
      owner: 14,
      merchant_category_id: 2,
      followers: 1092,
      score: 4.7,
      services_type: 1,
      service_phone: '13692250167',
      mer_info: '华强北实体柜台，显卡、内存当面测试，拆机件逐件标注成色。',
      mer_address: '广东省深圳市福田区华强北路 2006 号 3 楼 318 柜',
    }),
    newShop({
      mer_id: 6,
      created_at: yearsAgo(2),
      type_id: 2,
      merchant_category_id: 2,
      merchant_tags: ['field_certified'],
      followers: 6300,
      score: 4.8,
      services_type: 1, // without a `service_phone`, so nobody can be reached
      mer_info: '企业级硬盘与存储服务器，原厂质保可查。',
      mer_address: '江苏省苏州市工业园区星湖街 328 号',
      certificates: art('document-licence'),
    }),
    newShop({
      mer_id: 7,
      created_at: yearsAgo(1.3),
      owner: 7,
      type_id: 2,
      merchant_category_id: 1,
      merchant_tags: ['field_certified'],
      followers: 3750,
      score: 4.6,
      mer_info: '华东片区 GPU 整机与服务器配件，杭州发货。',
      mer_address: '浙江省杭州市滨江区江南大道 588 号',
      place: [30.2084, 120.2107],
      certificates: art('document-licence', 'document-permit'),
    }),
    newShop({
      mer_id: 8,
      created_at: yearsAgo(0.8),
      type_id: 2,
      merchant_category_id: 3,
      followers: 860,
      score: 4.5,
      mer_info: '交换机、光模块、机柜与液冷配套，可出方案。',
      mer_address: '广东省深圳市南山区科技南十二路 18 号',
    }),
  ]
}
