/*
 * Creates the ledgers for points, money and commission, and the goods of the points mall. The
 * ledgers are short rows of days, amounts and titles, which `toEntries` sorts, numbers and dates.
 * The transfer of 18 500 cents 19 days ago is in both `seedMoney` and `seedCommissions`, with
 * opposite signs, so a change to one needs the same change in the other. The goods are compact
 * tuples, which `seedPointsGoods` expands into products with variants.
 */
import type { LedgerEntry } from '../wallet'
import { toChinaTime, getTimeDaysAgo } from '../time'

/**
 * Used to step back to the check-in days, and for the 15 days in which commission is frozen: the
 * entries from 3 and 9 days ago get a `free_at`, the one from 17 days ago doesn't.
 */
const DAY_SECONDS = 86400

/** Creates entries, newest first. Their times of day are arbitrary. */
function toEntries(now: number, rows: (readonly [daysAgo: number, amount: number, title: string])[]): LedgerEntry[] {
  // Sorts a copy, because `sort` works in place and the rows are readonly. After sorting, ids
  // count down from the number of rows, so the last and oldest entry has id 1. The hours vary
  // between 8 and 19: index 3 gives 8 + 15 % 12 = 11 o'clock and minute 51.
  return [...rows]
    .sort(([one], [other]) => one - other)
    .map(([daysAgo, amount, title], index, { length }) => ({
      id: length - index,
      title,
      amount,
      created_at: getTimeDaysAgo(now, daysAgo, 8 + ((index * 5) % 12), (index * 17) % 60),
    }))
}

/** Points for a check-in. More on Sundays. */
export const getCheckInReward = (at: number) => (toChinaTime(at).getUTCDay() ? 10 : 50)

/** Check-ins of 何以川, in days before today. */
export const checkInDaysAgo = [1, 2, 3, 4, 7, 8, 9, 10, 13, 14, 16, 17, 20, 21, 22, 25, 26, 30, 31, 33, 34, 35, 40, 41]

export const CHECK_IN_TITLE = '每日签到'

/** The entries add up to the current balance. */
export function seedPoints(now: number, balance: number) {
  // The check-in amounts depend on the weekday of each date, so their total changes with the day
  // of the start. The 24 days include two to four Sundays, which makes 320 to 400 points. The five
  // fixed rows add up to 0.
  const rows = [
    ...checkInDaysAgo.map(day => [day, getCheckInReward(now - day * DAY_SECONDS), CHECK_IN_TITLE] as const),
    [5, -260, '积分兑换 机箱散热风扇'],
    [12, 672, '购买商品赠送积分'],
    [18, -640, '购买商品抵扣积分'],
    [27, 198, '购买商品赠送积分'],
    [36, 30, '评价商品赠送积分'],
  ] as const
  const sum = rows.reduce((total, [, amount]) => total + amount, 0)
  // The oldest row takes up the difference: with a balance of 1000 and check-ins worth 400, it is
  // 600. A balance above 400 keeps it positive, as its title suggests. Its 48 days have to exceed
  // those of all other rows, so that the history starts with it.
  return toEntries(now, [...rows, [48, balance - sum, '购买商品赠送积分']])
}

/** Amounts in cents, as for the commission below. */
export const seedMoney = (now: number) =>
  toEntries(now, [
    [2, -33_950, '购买商品'],
    [6, 100_000, '余额充值'],
    [6, 1500, '充值赠送'],
    [11, 12_000, '商品退款'],
    [13, -12_000, '购买商品'],
    [19, 18_500, '佣金转入'],
    [24, 50_000, '余额充值'],
    [30, -50_000, '购买商品'],
  ])

/** Commission of the last 15 days is still frozen. */
export const seedCommissions = (now: number) =>
  toEntries(now, [
    [3, 16_800, '徐朗 下单返佣'],
    [9, 25_200, '周岩 下单返佣'],
    [17, 8480, '叶青禾 下单返佣'],
    [19, -18_500, '佣金转入余额'],
    [22, 19_200, '江海平 下单返佣'],
    [28, -20_000, '佣金提现'],
    [29, 23_500, '唐师傅数码 下单返佣'],
    [41, 20_000, '徐朗 下单返佣'],
  ]).map(entry => (entry.created_at > now - 15 * DAY_SECONDS ? { ...entry, free_at: entry.created_at + 15 * DAY_SECONDS } : entry))

// Points mall

export interface PointsProduct {
  /**
   * Counts up from 301 in the order of `goods`.
   */
  product_id: number
  store_name: string
  image: string
  /**
   * The different pictures of the variants, without repeats.
   */
  slider_image: string[]
  /** Name of a tab of the points mall. */
  group: string
  /** Recommended. */
  is_good: boolean
  /** Usual price in cents. */
  cost: number
  sales: number
  /** HTML. */
  description: string
  /** What the variants differ in, such as 颜色. */
  attribute: string
  /** Largest quantity per order. 0: no limit. */
  limit: number
  /** The variants. Each costs points and, if `cents` isn't 0, also money. */
  skus: { unique: string; value: string; image: string; points: number; cents: number; stock: number }[]
}

const art = (name: string) => `/art/goods-${name}.svg`

/** Without a picture or points of its own, a variant has those of the product. */
type VariantSeed = readonly [value: string, stock: number, picture?: string, points?: number]

/**
 * The order matters: it determines the product ids, and the first six are the recommended ones. A
 * new product at the end leaves both unchanged for the others. `cents` applies to all variants of
 * a product, while points can differ: the larger mouse pad costs 460 instead of 320. As variants
 * are positional, one with its own points has to name a picture too, even if it is the same.
 */
const goods: [
  group: string,
  name: string,
  picture: string,
  points: number,
  cents: number,
  cost: number,
  sales: number,
  attribute: string,
  variants: VariantSeed[],
  description: string,
  limit?: number,
][] = [
  [
    '外设',
    '87键机械键盘 热插拔轴体，三模连接，附理线收纳包',
    'keyboard',
    2800,
    9900,
    39_900,
    36,
    '颜色',
    [
      ['石墨黑', 128],
      ['月岩白', 42, 'keyboard-light'],
      ['深海蓝', 0, 'keyboard-blue'],
    ],
    '铝合金定位板，五引脚热插拔，换轴不用焊接。有线、2.4G 与蓝牙三种连接，一次充电可用 40 天。随盒附拔键器、USB-C 线和理线收纳包。',
  ],
  [
    '工具',
    '精密螺丝刀 24 合 1 套装',
    'tools',
    960,
    0,
    12_900,
    214,
    '规格',
    [['24 合 1', 320]],
    'S2 合金钢批头，磁吸收纳。装机、拆笔记本和服务器导轨都够用。',
  ],
  ['周边', 'Orvane 马克杯 420ml', 'mug', 480, 0, 5900, 500, '颜色', [['石墨黑', 0]], '加厚陶瓷，可进微波炉和洗碗机。'],
  [
    '外设',
    'USB-C 六合一扩展坞',
    'hub',
    1600,
    4950,
    19_900,
    88,
    '规格',
    [['六合一', 76]],
    '两个 USB 3.0、一个 HDMI 4K、读卡器和 100W 供电，铝合金外壳。',
  ],
  [
    '外设',
    '装机台防静电鼠标垫 900 × 400',
    'mousepad',
    320,
    0,
    6900,
    163,
    '尺寸',
    [
      ['900 × 400', 240],
      ['1200 × 600', 60, 'mousepad', 460],
    ],
    '表面防静电，可直接放置板卡。底面防滑，可水洗。',
    2,
  ],
  [
    '存储',
    '512G M.2 固态硬盘 NVMe',
    'disk-m2',
    3600,
    8900,
    32_900,
    41,
    '容量',
    [
      ['512G', 35],
      ['1T', 12, 'disk-m2', 5200],
    ],
    'PCIe 4.0，顺序读取 5000MB/s，三年质保。',
  ],
  [
    '线材',
    '10G DAC 高速线缆 1 米',
    'cable-dac',
    520,
    0,
    7900,
    97,
    '长度',
    [
      ['1 米', 180],
      ['3 米', 90, 'cable-dac', 680],
    ],
    'SFP+ 直连铜缆，兼容主流交换机。',
  ],
  [
    '线材',
    'LC-LC 多模光纤跳线 3 米',
    'cable-fibre',
    180,
    0,
    2900,
    322,
    '长度',
    [
      ['3 米', 500],
      ['5 米', 400, 'cable-fibre', 240],
    ],
    'OM3 万兆多模，低烟无卤护套。',
    5,
  ],
  ['工具', '高导热硅脂 4g', 'paste', 260, 0, 4900, 408, '规格', [['4g', 600]], '导热系数 12.8W/m·K，不导电，附刮刀和清洁布。', 5],
  ['周边', '机箱散热风扇 120mm', 'fan', 260, 0, 4500, 131, '颜色', [['黑色', 210]], '液压轴承，PWM 调速，最高 1800 转。'],
  ['办公', '桌面路由器 Wi-Fi 6', 'router', 4200, 6900, 39_900, 19, '规格', [['AX3000', 24]], '双频 3000M，四个千兆网口，支持 Mesh 组网。'],
  [
    '办公',
    '迷你主机 准系统',
    'mini-host',
    9800,
    49_900,
    169_900,
    6,
    '规格',
    [['准系统', 8]],
    '不含内存和硬盘。双 2.5G 网口，适合做软路由和轻量服务器。',
    1,
  ],
]

/**
 * Defaults replace only values that are left out, so a variant with 0 points would stay at 0.
 * Every call creates new objects, so changing the stock of a product doesn't alter `goods`.
 */
export const seedPointsGoods = (): PointsProduct[] =>
  goods.map(([group, store_name, picture, points, cents, cost, sales, attribute, variants, description, limit = 0], index) => {
    // Also the beginning of each variant's `unique`: the third variant of product 301 is 30103.
    const product_id = 301 + index
    // The `Set` keeps the order of first use: the keyboard has three pictures, the mouse pad one,
    // as both its variants name the same. The last picture also goes into the description, so each
    // product needs at least one variant.
    const pictures = [...new Set(variants.map(([, , variantPicture = picture]) => art(variantPicture)))]
    return {
      product_id,
      store_name,
      image: art(picture),
      slider_image: pictures,
      group,
      is_good: index < 6,
      cost,
      sales,
      description: `<p>${description}</p><p><img src="${pictures.at(-1)}" alt=""></p>`,
      attribute,
      limit,
      skus: variants.map(([value, stock, variantPicture = picture, price = points], variantIndex) => ({
        unique: `${product_id}0${variantIndex + 1}`,
        value,
        image: art(variantPicture),
        points: price,
        cents,
        stock,
      })),
    }
  })
