/*
 * Supplies the hall with company details looked up by user id, and with ready-made entries that
 * belong to no local group. Each card seed holds relative times and counts, which
 * `seedHallOnlyEntries` turns into absolute times in seconds, ids and sets of users. Quotes are
 * written with the bidder's name, which is exchanged for a user id when the entries are built.
 */
import type { HallPublisherRecord } from '@/api/hall'
import type { Entry, Quote } from '../supply'
import { uidByName } from './people'

/**
 * `main_business` is required but may be empty, as for user 16.
 */
type Company = Pick<HallPublisherRecord, 'name' | 'avatar' | 'tags' | 'industry' | 'location'> & { main_business: string }

/** Companies of users who publish under a company name. */
export const companies = new Map<number, Company>([
  [
    1004,
    {
      name: '衡川算力科技（上海）有限公司',
      avatar: '',
      tags: ['GPU整机', '长期采购', '可开专票'],
      industry: '云计算',
      location: '上海市浦东新区',
      main_business: 'GPU 整机与集群采购、机房集成',
    },
  ],
  [
    1010,
    {
      name: '启越数据（深圳）有限公司',
      avatar: '',
      tags: ['显卡', '现货供应'],
      industry: '算力租赁',
      location: '深圳市南山区',
      main_business: '退役显卡与服务器批量出售',
    },
  ],
  [
    9,
    {
      name: '屿核智算（上海）有限公司',
      avatar: '/art/avatar-chen.webp',
      tags: ['GPU整机', '现货供应', '可开专票'],
      industry: '服务器',
      location: '上海市嘉定区',
      main_business: 'H100、H800 整机现货与维保',
    },
  ],
  [
    16,
    {
      name: '远山数据中心',
      avatar: '/art/avatar-hill.webp',
      tags: ['机房托管', '企业实名'],
      industry: '数据中心',
      location: '北京市亦庄',
      main_business: '',
    },
  ],
])

/**
 * Price and quantity stay free text: a price may be empty, and a quantity may carry its unit or
 * not. `name` is only a lookup key here and doesn't reach the finished quote.
 */
const createQuote = (name: string, price: string, quantity: string, exchange_time: string, remark = '') => ({
  name,
  price,
  quantity,
  exchange_time,
  remark,
})

/**
 * Cards from groups that this server doesn't have. `minutes`: how long ago they were published. `days`: their validity.
 * `contacts`: how many users contacted the owner.
 */
const cardSeeds = [
  {
    uid: 1004,
    kind: 'inquiry' as const,
    minutes: 3,
    days: 7,
    category: 'GPU',
    model: 'H100 80G SXM5',
    quantity: '2台',
    description: '八卡整机，含三年质保',
    origin: '上海、杭州',
    contacts: 12,
    quotes: [
      createQuote('陈屿', '2186000', '2台', '3天', '原厂三年质保，含 400G 网卡与导轨，上海仓可当面验机。'),
      createQuote('沈亦辰', '2165000', '2台', '一周'),
      createQuote('陆远山', '2230000', '2台', '1天', '现货当日发，可开专票。'),
      createQuote('周岩', '', '1台', '一个月', '先留一台名额，等原厂回复。'),
      createQuote('唐师傅数码', '2198000', '2台', '5天'),
      createQuote('顾南', '2210000', '4台', '3天'),
      createQuote('徐朗', '2179000', '1台', '一周', '另有同批次八卡整机两台可谈'),
      createQuote('叶青禾', '2204000', '2台', '5天'),
    ],
  },
  {
    uid: 1010,
    kind: 'product' as const,
    minutes: 62,
    days: 7,
    category: 'GPU',
    model: 'RTX 4090 24G',
    quantity: '40张',
    description: '涡轮双宽',
    origin: '深圳',
    price: '17600',
    tax: '含税',
    delivery: '现货',
    contacts: 21,
    quotes: [],
  },
  {
    uid: 1016,
    kind: 'inquiry' as const,
    minutes: 121,
    days: 5,
    category: '网卡',
    model: 'ConnectX-7 400G 单口网卡',
    quantity: '16张',
    description: '',
    contacts: 3,
    quotes: [createQuote('徐朗', '11700', '16', '3天'), createQuote('陆远山', '11950', '16', '现货')],
  },
  {
    uid: 1022,
    kind: 'purchase' as const,
    minutes: 26,
    days: 5,
    category: '内存',
    model: 'DDR5 64G RECC 4800',
    quantity: '200条',
    description: '',
    origin: '杭州',
    price: '1400',
    delivery: '现货',
    contacts: 5,
    quotes: [],
  },
]

/** Higher than ids of cards that users publish. */
const FIRST_ID = 8001

/**
 * The rest pattern collects whatever isn't named, such as category, model and price, into
 * `content`. A new bookkeeping field in the seeds must therefore be named in the pattern, or it
 * ends up in the published content. The card and its entry share this one `content` object, so a
 * change through one shows in the other.
 */
export const seedHallOnlyEntries = (now: number): Entry[] =>
  cardSeeds.map(({ uid, kind, minutes, days, contacts, quotes, ...content }, index) => {
    // Seconds, so a card from 62 minutes ago gets `now - 3720`. Validity counts from this time and
    // not from `now`.
    const sent_at = now - minutes * 60
    // Quote ids reserve ten numbers per card: the first card uses 900 to 907, the third 920 and
    // 921. An eleventh quote would take the first id of the next card. Each quoted name must exist
    // in `uidByName`, since the `!` only silences the compiler. Contacts are spaced by 3 and so
    // are distinct, which makes the set exactly as large as `contacts`: 12 gives 1100 to 1133.
    return {
      entry_id: FIRST_ID + index,
      card: { card_id: FIRST_ID + index, kind, uid, content },
      group_id: 0, // the local server doesn't have these groups
      uid,
      content,
      revision: 1,
      isClosed: false,
      valid_days: days,
      sent_at,
      expires_at: sent_at + days * 86_400,
      quotes: quotes.map(({ name, ...fields }, row): Quote => ({
        ...fields,
        id: 900 + index * 10 + row,
        uid: uidByName.get(name)!,
        created_at: now - row * 40,
      })),
      // Any generated users.
      contacts: new Set(Array.from({ length: contacts }, (_, contactIndex) => 1100 + contactIndex * 3)),
      message: { log_id: 0, uid, msn: '', msn_type: 0, send_time: sent_at },
    }
  })
