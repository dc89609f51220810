/*
 * Provides the entries that are mixed in between the products of the home feed. They are fixed
 * except for the age shown on second-hand listings, which `timeText` works out from a moment
 * before `now`. Times are in seconds: 7200 is two hours ago, 93,600 is 26 hours and 262,800 is 73
 * hours.
 */
import type { MixedFeedItem } from '@/api/feed'
import { timeText } from '../time'

/**
 * Replaces the publisher's name and avatar with a single optional `author`. The wishes leave it
 * out. Several pictures share one `image` string, separated by commas, as in listing 101.
 */
type Other = Omit<MixedFeedItem, 'publisher_avatar' | 'publisher_nickname'> & { author?: string }

/** What stands between the products of the home feed: posts, listings and wishes of the second-hand market. */
export const seedFeed = (now: number): Other[] => [
  { type: 'community', id: 1, is_type: 1, title: '自建机房第三个月：液冷改造后电费降了多少', image: '/art/photo-aisle.svg', author: '陈屿', likes: 86 },
  { type: 'second_hand', id: 101, title: 'DDR5 64G RECC 4800 拆机 96 条打包出', image: '/art/goods-ram.svg,/art/photo-boxes.svg', price: 1480, author: '唐师傅数码', create_time_text: timeText(now - 7200) },
  { type: 'wantto_buy', id: 201, title: '求购 H100 八卡整机，华东自提，带票优先', image: '/art/goods-server.svg', price: 2_180_000, views: 326 },
  { type: 'community', id: 2, is_type: 2, title: '4090 拆机清灰换硅脂，温度降了 11 度', image: '/art/photo-bench.svg', author: '唐师傅数码', likes: 412 },
  { type: 'second_hand', id: 102, title: '自用 RTX 4090 涡轮卡两张，在保，支持当面验机', image: '/art/goods-gpu-blower.svg', price: 16_800, author: '徐朗', create_time_text: timeText(now - 93_600) },
  { type: 'community', id: 3, is_type: 1, title: '旧工作站改成家用推理机，全部花费 9000 元', image: '/art/goods-desk.svg', author: '徐朗', likes: 154 },
  { type: 'wantto_buy', id: 202, title: '长期收拆机 DDR4 64G，数量不限', image: '/art/goods-ram.svg', price: 0, views: 1204 },
  { type: 'community', id: 4, is_type: 1, title: '六款推理卡跑分对照，附测试脚本', image: '/art/photo-benchmark.svg', author: '林晚舟', likes: 203 },
  { type: 'second_hand', id: 103, title: '机柜搬迁，42U 机柜带 PDU 整体转让', image: '/art/goods-rack.svg', price: 1900, author: '周岩', create_time_text: timeText(now - 262_800) },
  { type: 'community', id: 5, is_type: 1, title: '第一次租八卡整机，合同里这几条要看清', image: '/art/photo-racks.svg', author: '何以川', likes: 0 },
]
