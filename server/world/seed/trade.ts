/*
 * Provides the categories, listings and comments that the second-hand market starts with. The
 * seeds are tuples that refer to people by name and to categories and listings by id, and
 * `seedListings` and `seedListingComments` resolve the names through the world and turn ages into
 * times before `world.startedAt`. Products have ids below 200 and wishes ids from 201 on, and the
 * comments rely on this to tell which kind they belong to.
 */
import type { World } from '..'
import { formatDay } from '../time'
import { createTally } from '../trade'
import type { Listing, ListingComment } from '../trade'
import { DEMO_UID } from './people'

/**
 * Ids follow the order of the names: starting at 401, five names get 401 to 405. Listings refer to
 * these numbers, so new names belong at the end; one put in the middle would move existing
 * listings to another category.
 */
const createCategories = (firstId: number, ...names: string[]) => names.map((category, index) => ({ id: firstId + index, category }))

/** Category 44 is for rentals, which have no condition. */
export const tradeCategories = [
  { id: 40, category: '显卡', children: createCategories(401, 'RTX 50 系', 'RTX 40 系', 'RTX 30 系', '计算卡', '专业图形卡') },
  { id: 41, category: '整机', children: createCategories(411, 'GPU 服务器', '机架服务器', '工作站', '准系统') },
  { id: 42, category: '内存', children: createCategories(421, 'DDR5', 'DDR4', '笔记本内存') },
  { id: 43, category: '硬盘', children: createCategories(431, 'U.2 固态', 'M.2 固态', '机械硬盘') },
  { id: 45, category: 'CPU', children: createCategories(451, '服务器处理器', '桌面处理器') },
  { id: 46, category: '网卡', children: createCategories(461, '400G', '100G / 200G', '25G 及以下') },
  { id: 47, category: '网络设备', children: createCategories(471, '交换机', '光模块', '线缆') },
  { id: 44, category: '算力租赁', children: createCategories(441, '整机包月', '按卡时') },
  { id: 48, category: '配件', children: createCategories(481, '电源', '散热', '机柜') },
]

/**
 * A listing gets its place from its owner, not from its text. The first city that contains the
 * name wins, so a person should be in one city only.
 */
const cities = [
  { province: '浙江省', city: '杭州市', people: ['何以川', '周岩', '叶青禾'] },
  { province: '广东省', city: '深圳市', people: ['徐朗', '唐师傅数码', '江海平'] },
  { province: '江苏省', city: '南京市', people: ['顾南'] },
  { province: '北京市', city: '北京市', people: ['陆远山'] },
]
/**
 * The place of owners who aren't in `cities`.
 */
const shanghai = { province: '上海市', city: '上海市' }

/** Missing fields have the values of an approved and listed listing. */
type ListingDetails = Partial<
  Pick<Listing, 'quality' | 'situation' | 'is_urgent' | 'is_high_quality' | 'on_shelf' | 'review_status' | 'forwarded'>
> & { likes?: number; collected?: number; validDays?: number }
/**
 * The values are read by position. `pictures` holds names separated by spaces, `category` is the
 * id of a subcategory such as 402, and `hoursAgo` counts back from the start of the world. `price`
 * is a string because a wish may leave it empty.
 */
type ListingSeed = [
  id: number,
  owner: string,
  title: string,
  desc: string,
  pictures: string,
  price: string,
  category: number,
  hoursAgo: number,
  views: number,
  more?: ListingDetails,
]

// `quality` 1: 全新, 2: 拆机新, 3: 九九新. `situation` 1: works, 2: minor faults, 3: broken. `review_status` 0: under
// review, 2: refused, 3: banned.
const used = { quality: 3, situation: 1 } as const
/**
 * These pairs are spread into the details of a listing. `as const` keeps the types at the literals
 * 2 and 1 instead of `number`.
 */
const refurbished = { quality: 2, situation: 1 } as const
/**
 * Listings with faults, such as 110 and 120, write out both fields themselves, because the shared
 * pairs all have `situation` 1. Rentals and wishes use none of them and keep empty strings.
 */
const unused = { quality: 1, situation: 1 } as const

/**
 * The order here is the order of the result, and it follows neither id nor age. Ids have to stay
 * below 200. Some are used elsewhere in this module: 101 and 103 have comments, and `seedListings`
 * looks up 102 and 109.
 */
const goods: ListingSeed[] = [
  [
    103,
    '唐师傅数码',
    'RTX 4090 24G 双风扇，公司淘汰机，箱说全，支持当面验机',
    '去年 9 月购入，机房恒温运行，未超频，未拆修。附原包装与发票复印件，深圳可当面压力测试，外地保价快递。共 4 张，打包可谈。',
    'goods-gpu2 photo-testbench photo-boxes goods-desk',
    '17200',
    402,
    14,
    1204,
    { ...used, is_urgent: 1, is_high_quality: 1, forwarded: 8, likes: 21, collected: 36, validDays: 2 },
  ],
  [
    104,
    '顾南',
    'DDR5 64G RECC 4800，机房升级换下',
    '整批 32 条，逐条跑过检测。单条也卖，两条起包邮。',
    'goods-ram',
    '1480',
    421,
    16,
    342,
    { ...refurbished, collected: 12 },
  ],
  [
    106,
    '林晚舟',
    '4U 八卡整机准系统 双路',
    '双路平台，八个双宽卡位，4 个 2000W 电源。主板、导风罩、导轨齐全，不含处理器、内存和显卡。',
    'goods-server photo-racks',
    '68500',
    414,
    34,
    611,
    { ...used, is_high_quality: 1, collected: 18, forwarded: 3 },
  ],
  [
    107,
    '徐朗',
    '3.84T U.2 企业级固态盘',
    '写入量都在 5% 以内，附检测截图。共 12 块。',
    'goods-ssd',
    '2150',
    431,
    39,
    287,
    { ...refurbished, collected: 9 },
  ],
  [
    102,
    '徐朗',
    '自用 RTX 4090 涡轮卡两张，在保，支持当面验机',
    '涡轮双宽，保修到明年 3 月。只在工作室用过，平时限功耗 350W。',
    'goods-gpu-blower',
    '16800',
    402,
    26,
    498,
    { ...used, collected: 15 },
  ],
  [
    108,
    '沈亦辰',
    'RTX 4090 24G 涡轮双宽，八卡机拆下',
    '同一批八张，序列号相连，可以整批走。拆机前刚换过硅脂。',
    'goods-gpu',
    '19800',
    402,
    130,
    3120,
    { ...refurbished, collected: 77, forwarded: 19 },
  ],
  [
    109,
    '陈屿',
    'EPYC 9654 96 核 散片',
    '数据中心扩容多出来的四颗，没有锁主板。',
    'goods-cpu',
    '23600',
    451,
    84,
    2660,
    { ...unused, collected: 54, forwarded: 11 },
  ],
  [
    110,
    '周岩',
    'ConnectX-7 400G 单口网卡',
    '修过一次，换了风扇罩，跑满两天没有掉速。',
    'goods-nic',
    '9680',
    461,
    62,
    2214,
    { quality: 2, situation: 2, collected: 31 },
  ],
  [
    111,
    '叶青禾',
    '双路工作站，带一张 4090',
    '剪辑组用的机器，两颗处理器、256G 内存，系统盘已清空。',
    'goods-desk goods-workstation',
    '32000',
    413,
    150,
    1980,
    { ...used, collected: 40 },
  ],
  [
    101,
    '何以川',
    'DDR5 64G RECC 4800 拆机 96 条打包出',
    '两个机柜升级拆下的内存，颗粒统一，全部测过。打包优先，拆卖 24 条起。',
    'goods-ram photo-boxes',
    '1480',
    421,
    52,
    1320,
    { ...refurbished, likes: 14, collected: 26, forwarded: 5 },
  ],
  [
    105,
    '周岩',
    '机柜搬迁，42U 机柜带 PDU 整体转让',
    '九成新，带两条 PDU 和全部托盘。杭州余杭自提，可以帮忙装车。',
    'goods-rack goods-pdu',
    '1900',
    483,
    73,
    420,
    { ...used, collected: 6 },
  ],
  [
    112,
    '何以川',
    'RTX 4090 24G 双风扇，公司淘汰机，箱说全',
    '去年 9 月购入，机房恒温运行，未超频，未拆修。附原包装与发票复印件，杭州可当面压力测试，外地保价快递。共 4 张，打包可谈。',
    'goods-gpu2 photo-boxes goods-desk',
    '17200',
    402,
    20,
    96,
    { ...used, collected: 4 },
  ],
  [
    113,
    '何以川',
    '双路工作站，带 4090 一张',
    '设计部换下的机器，成色很好，送显示器。',
    'goods-desk',
    '32000',
    413,
    1,
    0,
    { ...used, review_status: 0, is_urgent: 1, validDays: 2 },
  ],
  [
    114,
    '何以川',
    'DDR5 64G RECC 4800 拆机内存条，单条也卖',
    '加微信聊。',
    'goods-ram',
    '1480',
    421,
    28,
    0,
    { ...refurbished, review_status: 2 },
  ],
  [115, '何以川', '3.84T U.2 企业级固态盘', '来源说不清的一批。', 'goods-ssd', '2150', 431, 48, 0, { ...refurbished, review_status: 3 }],
  [116, '何以川', '25G 双口网卡 20 张', '随整机配的，没有用过。', 'goods-nic', '260', 463, 400, 188, { ...unused, on_shelf: false }],
  [117, '何以川', '2U 机架服务器准系统', '', 'goods-server-2u', '2600', 412, 1100, 233, { ...used }],
  [
    118,
    '江海平',
    'H100 八卡整机包月，独享',
    '深圳机房，万兆接入，含技术支持。三个月起租。',
    'goods-server-gpu photo-room',
    '86000',
    441,
    45,
    940,
    { is_high_quality: 1, collected: 22 },
  ],
  [
    119,
    '陆远山',
    'RTX 4090 按卡时出租，夜间半价',
    '液冷机房，镜像常备，按小时结算。',
    'goods-server-liquid',
    '1.8',
    442,
    66,
    770,
    { collected: 17 },
  ],
  [
    120,
    '唐师傅数码',
    'RTX 3090 24G 涡轮，核心好，显存有一颗不良',
    '适合会修的朋友，配件机价格。',
    'goods-gpu-slim',
    '2900',
    403,
    95,
    1088,
    { quality: 2, situation: 3, collected: 13 },
  ],
  [
    121,
    '叶青禾',
    '18T 企业级机械硬盘，通电 2 万小时',
    '阵列整批换下，没有坏道。',
    'goods-disk-hard',
    '1350',
    433,
    110,
    530,
    { ...refurbished, collected: 8 },
  ],
  [122, '徐朗', '48 口万兆交换机，两台', '带双电源和导轨，配置已清空。', 'goods-switch', '5400', 471, 121, 365, { ...used, collected: 5 }],
  [123, '程小满', '400G 光模块 10 只，项目剩余', '', 'goods-optic', '1150', 472, 180, 204, { ...unused, collected: 3 }],
  [124, '周岩', '2000W 冗余电源，成对出', '', 'goods-psu', '380', 481, 210, 150, { ...used, collected: 2 }],
]

/** A price of `''` or `'0'` is negotiable. */
const wishes: ListingSeed[] = [
  [
    201,
    '林晚舟',
    '求购 H100 八卡整机，华东自提，带票优先',
    '要两台，SXM 版本，保修剩一年以上。可以先验机再付款，开专票。',
    'goods-server',
    '2180000',
    411,
    12,
    3260,
    { is_urgent: 1, is_high_quality: 1, collected: 41, forwarded: 12, validDays: 2 },
  ],
  [204, '徐朗', '长期收 DDR5 64G RECC 拆机条', '数量不限，当天报价，当天打款。', 'goods-ram', '', 421, 37, 2050, { collected: 19 }],
  [
    205,
    '沈亦辰',
    '收 4090 涡轮卡 40 张，当面验机',
    '上海收货，批次尽量统一，八卡机用。',
    'goods-gpu',
    '720000',
    402,
    41,
    1760,
    { collected: 24 },
  ],
  [206, '周岩', '收 400G 单口网卡 16 张', '二手可以，要能跑满。', 'goods-nic', '144000', 461, 64, 1410, { collected: 10 }],
  [202, '顾南', '长期收拆机 DDR4 64G，数量不限', '成色不挑，能点亮就收。', 'goods-ram', '0', 422, 90, 1204, { collected: 16 }],
  [
    203,
    '何以川',
    '求购 H100 整机 2 台，杭州交付',
    '自用，不急，价格合适就定。',
    'goods-server-gpu',
    '4200000',
    411,
    50,
    890,
    { likes: 5, collected: 11 },
  ],
  [207, '陈屿', '收 4090 双风扇 8 张，成色不限', '', 'goods-gpu2', '136000', 402, 88, 640, { collected: 7 }],
  [208, '陆远山', '收液冷机柜整套，北京', '含分水器和快接头。', 'photo-liquid', '95000', 483, 102, 412, { collected: 4 }],
  [209, '叶青禾', '收 EPYC 9654 十颗', '不要锁主板的。', 'goods-cpu', '220000', 451, 125, 388, { collected: 5 }],
  [
    210,
    '唐师傅数码',
    '收坏卡：4090、3090，花屏不亮都要',
    '寄来先检测，报价不满意包邮退回。',
    'photo-repair',
    '',
    402,
    140,
    975,
    { collected: 14 },
  ],
  [211, '程小满', '想收一台便宜的双路工作站学习用', '预算有限，外观无所谓。', 'goods-workstation', '3000', 413, 160, 140, {}],
  [212, '江海平', '长租 H800 整机，三年', '深圳或东莞机房优先。', 'photo-room', '', 441, 175, 530, { collected: 6 }],
  [213, '何以川', '收 3.84T U.2 固态盘 60 块', '', 'goods-ssd', '120000', 431, 300, 260, { on_shelf: false }],
]

/**
 * Takes the world and the kind first and returns a function for one seed, so that it can be passed
 * to `map` for both lists.
 */
const createListing =
  (world: World, kind: Listing['kind']) =>
  ([id, owner, title, desc, pictures, price, category_id, hoursAgo, views, more = {}]: ListingSeed): Listing => {
    // Separates the three values that need converting from those that are copied as they are. If
    // the number `collected` stayed in `fields`, the spread at the end of the listing would
    // overwrite the tally with it.
    const { likes = 0, collected = 0, validDays = 30, ...fields } = more
    // The phone number comes from the owner's record, so it isn't repeated in the seeds.
    const { uid, phone } = world.person(owner)
    // Counts from the start of the world rather than the current time, so the result doesn't
    // depend on when the listings are first requested. 14 hours give 50,400 seconds before the
    // start.
    const released_at = world.startedAt - hoursAgo * 3600
    // For listing 104 this gives 南京市, the city that names its owner. The owner of 106 is in no
    // city, so that listing is in 上海市.
    const { province, city } = cities.find(({ people }) => people.includes(owner)) ?? shanghai
    // `fields` comes last, so that a seed overrides the defaults above it. The validity runs from
    // the release, not from the start of the world: listing 103 is 14 hours old and valid for 2
    // days, so it has 34 hours left. Listing 117 is 1100 hours old with the default 30 days, or
    // 720 hours, so it ended 380 hours before the start.
    return {
      kind,
      id,
      uid,
      phone,
      title,
      desc,
      price,
      category_id,
      province,
      city,
      views,
      released_at,
      all_imgs: pictures.split(' ').map(picture => `/art/${picture}.svg`),
      validity_time: formatDay(released_at + validDays * 86_400),
      quality: '',
      situation: '',
      is_urgent: 0,
      is_high_quality: 0,
      on_shelf: true,
      review_status: 1,
      forwarded: 0,
      liked: createTally(likes),
      collected: createTally(collected),
      ...fields,
    }
  }

/**
 * Returns the products first, then the wishes.
 */
export function seedListings(world: World): Listing[] {
  // Both lists go through the same conversion and differ only in `kind`. The result is one list,
  // so an id must not occur in both.
  const listings = [...goods.map(createListing(world, 'product')), ...wishes.map(createListing(world, 'wanttobuy'))]
  // Adds the demo user to those who collected these three listings, two products and one wish. An
  // id without a listing would throw here.
  for (const id of [109, 102, 201]) listings.find(listing => listing.id === id)!.collected.uids.add(DEMO_UID)
  return listings
}

/**
 * Threads are flat: `parentId` is the top comment of the thread even when the reply is directed at
 * someone further down, and `replyTo` names the user who is answered. The last three values may be
 * left out for a top comment without likes.
 */
type CommentSeed = [
  id: number,
  listing: number,
  author: string,
  content: string,
  minutesAgo: number,
  likes?: number,
  parentId?: number,
  replyTo?: string,
]

/** Contains the comments that the seed notices are about. */
const commentSeeds: CommentSeed[] = [
  [911, 103, '徐朗', '四张一起能到 1.65 吗？今天就能打款', 12, 3],
  [912, 103, '唐师傅数码', '可以，私聊我留个地址', 8, 1, 911, '徐朗'],
  [901, 103, '何以川', '这张卡过保了吗？', 4600],
  [913, 103, '唐师傅数码', '还有半年，店里也保三个月', 4590, 2, 901, '何以川'],
  [905, 103, '徐朗', '可以当面验，四张一起带走', 130, 1, 901, '何以川'],
  [907, 101, '顾南', '这批 64G 内存还有吗？', 34],
  [914, 101, '沈亦辰', '24 条怎么算？', 400, 1],
  [915, 101, '何以川', '单价一样，送检测报告', 380, 2, 914, '沈亦辰'],
  [904, 203, '陈屿', '两台 H800 可以吗？价格差不多', 1500],
  [916, 201, '陈屿', '手上有一台，保修还有 14 个月', 300, 4],
  [917, 201, '林晚舟', '先发下序列号和照片', 290, 1, 916, '陈屿'],
]

/** The replies of a thread that has more than one page of them. */
const bargainingTexts = [
  '单张多少？',
  '17200，不议价',
  '16500 行不行',
  '四张一起可以谈',
  '我只要两张',
  '两张 17000',
  '包邮吗',
  '包邮，保价',
  '能跑一下压力测试吗',
  '可以，录视频给你',
  '好，今晚看',
  '随时',
]

/**
 * Puts the fixed comments, the top comment 950 and its generated replies into one list. They
 * aren't sorted by time, so `created_at` has to be used for that.
 */
export function seedListingComments(world: World): ListingComment[] {
  // Even indexes are the buyer's lines and odd ones the seller's, each in reply to the other, so
  // the texts must keep alternating. The twelve replies get the ids 951 to 962 and are 3 minutes
  // apart, from 700 to 667 minutes ago, all later than comment 950 at 720.
  const bargainingComments: CommentSeed[] = bargainingTexts.map((text, index) => [
    951 + index,
    103,
    index % 2 ? '唐师傅数码' : '程小满',
    text,
    700 - index * 3,
    0,
    950,
    index % 2 ? '程小满' : '唐师傅数码',
  ])
  // The cast is needed because a plain array literal would be typed as a list of strings and
  // numbers, not as a tuple. A top comment gets 0 for both `parentId` and `replyToUid`. Comment
  // 904 is about listing 203, so its kind is `wanttobuy`, and its 1500 minutes put it 90,000
  // seconds before the start.
  return [...commentSeeds, [950, 103, '程小满', '新手问一句，矿卡怎么看得出来？', 720, 6] as CommentSeed, ...bargainingComments].map(
    ([id, listing, author, content, minutesAgo, likes = 0, parentId = 0, replyTo]) => ({
      id,
      kind: listing < 200 ? 'product' : 'wanttobuy', // the ids of wishes begin at 201
      listingId: listing,
      uid: world.person(author).uid,
      parentId,
      replyToUid: replyTo ? world.person(replyTo).uid : 0,
      content,
      liked: createTally(likes),
      created_at: world.startedAt - minutesAgo * 60,
    }),
  )
}
