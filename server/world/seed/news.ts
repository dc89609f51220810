/*
 * Builds the eight sample articles with current market prices in their texts. `describePrices`
 * turns a product code into formatted strings, the article list puts these into titles, summaries
 * and contents, and the last step adds ids and likes by position. That position also ties an
 * article to `commentCounts`, whose keys contain the id. Inserting or moving an article therefore
 * shifts its likes and comment count too.
 */
import type { World } from '..'
import type { Article } from '../../news'
import { getPriceChange, findProduct, priceOf } from '../market'
import { getTimeDaysAgo } from '../time'
import { DEMO_UID } from './people'

/**
 * From 10 000 yuan on, the price is rounded to 100 yuan and shown in units of 万 with up to two
 * decimals: 218 600 becomes 2186, then 21.86 万元. Smaller prices are shown as they are, so 1480
 * gives 1480 元.
 */
const formatPrice = (price: number) => (price < 10_000 ? `${price} 元` : `${Math.round(price / 100) / 100} 万元`)

/** Prices and their changes are today's, also in the older articles. */
export function seedNews(world: World): Article[] {
  // Read once, so that all publishing times count back from the same moment.
  const now = world.now()
  /** Changes have no sign. The articles name their direction, which has to match the prices in `market.ts`. */
  const describePrices = (code: string) => {
    // The `!` only silences the compiler: each code in the list below has to exist in the market
    // data.
    const product = findProduct(world, code)!
    const { amount, percent } = getPriceChange(product)
    // A change of -1.234 percent becomes 1.23%. The amount goes through `formatPrice` like the
    // price itself, so a large one is also shown in 万元.
    return { price: formatPrice(priceOf(product)), change: `${Math.abs(percent).toFixed(2)}%`, amount: formatPrice(Math.abs(amount)) }
  }
  // Names and codes are matched by position alone. If only one of the two lists is reordered,
  // articles quote the price of another product without any error.
  const [h100, a100, card, ram, net, cpu, disk] = ['H100S', 'A100P', '4090T', 'D5R64', 'CX7400', 'E9654', 'U2768'].map(describePrices)
  // Each source belongs to a known user: 江海平 (18), 陆远山 (16), 叶青禾 (17).
  const newsDesk = { source: '算力新闻', author_uid: 18, author_avatar: '/art/avatar-sea.webp' }
  // The avatar paths are copies of those in `people.ts`. A new avatar for one of these users has
  // to be entered here as well.
  const weekly = { source: '华东硬件周报', author_uid: 16, author_avatar: '/art/avatar-hill.webp' }
  const roomWatch = { source: '机房与网络观察', author_uid: 17, author_avatar: '/art/avatar-leaf.webp' }

  // The fields left out of the type are filled in at the end. Wording such as 上涨 or 下跌 is fixed
  // text: H100S, 4090T and U2768 have to be rising today, and D5R64, A100P and E9654 falling.
  // CX7400 is quoted without a direction.
  const articles: Omit<Article, 'id' | 'otherLikeCount' | 'likedBy'>[] = [
    {
      ...newsDesk,
      category: 'gpu',
      title: '八卡整机现货收紧，华东报价三日连涨',
      summary: `上海、杭州两地现货商反馈，H100 八卡整机可售库存降至一周以内，单卡报价今日再涨 ${h100!.change}，至 ${h100!.price}。`,
      content: `上海、杭州两地现货商反馈，H100 八卡整机可售库存降至一周以内，单卡报价今日再涨 ${h100!.change}，至 **${h100!.price}**。

## 现货为什么变少

近一个月，华东新建机房集中验收，整机以项目为单位成批出库，散单只能等下一批到港。多家渠道把报价有效期从三天改为当天。

内存与网卡的供应没有同步收紧：64G RECC 内存现货充足，400G 网卡交期缩短至四周。

## 买家怎么做

急用的团队可以先锁整机、后补网卡；不急的可以等月底到港的一批，预计约 60 台。`,
      cover_url: '/art/photo-aisle.svg',
      published_at: now - 12 * 60,
    },
    {
      ...weekly,
      category: 'memory',
      title: 'DDR5 服务器内存合约价小幅回落，64G 条现货价格跟跌',
      summary: `64G RECC 4800 今日报 ${ram!.price}，较昨日低 ${ram!.change}。下游备货意愿偏弱，多数渠道选择按单采购。`,
      content: `64G RECC 4800 今日报 **${ram!.price}**，较昨日低 ${ram!.change}。\n\n下游备货意愿偏弱，多数渠道选择按单采购。`,
      cover_url: '',
      published_at: now - 65 * 60,
    },
    {
      ...weekly,
      category: 'gpu',
      title: `RTX 4090 24G 三日连涨，今日报 ${card!.price}`,
      summary: `涡轮双宽版在华东继续缺货，今日上涨 ${card!.change}。`,
      content: `涡轮双宽版在华东继续缺货，今日上涨 ${card!.change}，报 **${card!.price}**。\n\n- 三风扇版库存充足\n- 八卡整机交期一周`,
      cover_url: '',
      published_at: now - 3 * 3600,
    },
    {
      ...newsDesk,
      category: 'gpu',
      title: `A100 80G PCIe 单日下跌 ${a100!.change}，拆机卡集中到货`,
      summary: `一批退租机房的拆机卡今日集中入市，A100 80G PCIe 下跌 ${a100!.amount}，报 ${a100!.price}。`,
      content: `一批退租机房的拆机卡今日集中入市，A100 80G PCIe 下跌 ${a100!.amount}，报 **${a100!.price}**。\n\n渠道商提醒：拆机卡请当面烤机，并确认序列号仍在保。`,
      cover_url: '/art/photo-bench.svg',
      published_at: now - 5 * 3600,
    },
    {
      ...roomWatch,
      category: 'nic',
      title: '400G 网卡交期缩短至四周',
      summary: `两家分销商表示，单口 400G 网卡的到货周期已由八周缩短至四周。今日现货价 ${net!.price}。`,
      content: `两家分销商表示，单口 400G 网卡的到货周期已由八周缩短至四周。今日现货价 **${net!.price}**。`,
      cover_url: '/art/photo-boxes.svg',
      published_at: getTimeDaysAgo(now, 1, 19, 5), // yesterday at 19:05
    },
    {
      ...roomWatch,
      category: 'cpu',
      title: `EPYC 9654 报 ${cpu!.price}，成交清淡`,
      summary: `整机厂按单提货，散片价格今日低 ${cpu!.change}。`,
      content: `整机厂按单提货，散片价格今日低 ${cpu!.change}。`,
      cover_url: '',
      published_at: getTimeDaysAgo(now, 1, 16, 20),
    },
    {
      ...weekly,
      category: 'disk',
      title: '企业级固态连涨三日，大容量型号先行',
      summary: `7.68T U.2 今日上涨 ${disk!.change}，报 ${disk!.price}。`,
      content: `7.68T U.2 今日上涨 ${disk!.change}，报 **${disk!.price}**。`,
      cover_url: '',
      published_at: getTimeDaysAgo(now, 2, 10, 22),
    },
    {
      ...newsDesk,
      category: 'gpu',
      title: '二手 4090 回收价止跌，九九新成色重回 1.7 万元一线',
      summary: '回收商称，成色好、在保的卡两天内即可出手。',
      content: '回收商称，成色好、在保的卡两天内即可出手。',
      cover_url: '',
      published_at: getTimeDaysAgo(now, 3, 9, 40),
    },
  ]
  // One count per article, in the same order. The like of `DEMO_UID` isn't part of the 127, as it
  // is stored in `likedBy`. Each article gets a `Set` of its own, so a like added to one doesn't
  // show up on another.
  const likeCounts = [127, 42, 66, 31, 15, 9, 20, 47]
  // 何以川 likes the first article.
  return articles.map((article, index) => ({
    ...article,
    id: index + 1,
    otherLikeCount: likeCounts[index]!,
    likedBy: new Set(index ? [] : [DEMO_UID]),
  }))
}

/** Number of comments, not counting replies, on each article (`news 1`) and on each category's prices (`gpu`). */
export const commentCounts = {
  'news 1': 36,
  'news 2': 8,
  'news 3': 12,
  'news 4': 5,
  'news 6': 2,
  'news 7': 4,
  'news 8': 9,
  gpu: 31,
  memory: 14,
  disk: 6,
  cpu: 3,
  nic: 5,
}
