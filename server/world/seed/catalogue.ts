/** Products of the mall, with prices in yuan. `goods.ts` creates the records. */
export interface ProductSeed {
  /**
   * `bundleSeeds` refers to products by the beginning of this name. Changing the first words can
   * therefore detach a product from its bundle, and a second name with the same beginning would
   * make the reference ambiguous. For example, `高导热硅脂` fits `高导热硅脂 15 克 显卡换脂用`, but not the group
   * buy `拼团 高导热硅脂 三支装`, which begins with another word. In the same way, `3.84T U.2 企业级` fits the
   * single disk and not the box `3.84T U.2 整箱 20 块装`. Check the bundles before renaming anything.
   */
  name: string
  /**
   * The price of the default variant. The differences in `choices` are relative to it, so changing
   * it moves all variants by the same amount. Fractions are possible, as in 9999.99 for the 10kVA
   * UPS. For goods sold by the box, it is the price of the box: 273000 for 14 cards is 19500 per
   * card. Refunds and recharges count in cents instead, so 19800 here corresponds to 1,980,000
   * there. A conversion has to round, because a number such as 9999.99 has no exact binary form.
   * Prices within a bundle are listed separately in `bundleSeeds` and don't follow changes made
   * here.
   */
  price: number
  /** Id of the shop. */
  shop: number
  /**
   * A bare name without folder or extension. It is needed only where the product should look
   * different from its category. The first RTX 4090 sets `gpu`, although its category has
   * `gpu-blower`, while the RTX 3090 next to it leaves the field out and gets `gpu-blower`.
   * Special goods depend on this too: the remote service is filed under 标准机柜, whose picture is a
   * rack, and therefore names `server`. When a product moves to another category, one without its
   * own picture changes its look.
   */
  picture?: string
  /** A short line below the name. */
  info?: string
  /**
   * Kept apart from `filterValues`, where no entry repeats it. It is a source for the parameter
   * list only as long as `params` is missing, so a product with its own `params` has to name the
   * brand there if the list should contain it. Goods without a brand, such as the racks and power
   * strips, leave the field out instead of giving an empty text. That way, undefined is the only
   * case of a missing brand that code has to handle.
   */
  brand?: string
  /** Values for filters. */
  filterValues?: Record<string, string>
  /** The list of parameters. Without it: the brand, the values for filters and the warranty. */
  params?: Record<string, string>
  /** Attribute → value → price difference. The default variant is the first combination without a difference. */
  choices?: Record<string, Record<string, number>>
  /** Years. */
  warranty?: number
  /**
   * In yuan, like the price, from 6 for thermal paste to 320 for the 47U rack. Freight belongs
   * here and not in the price, because refunds treat the two differently. What was paid for a line
   * can be refunded piece by piece, but an order's freight is refunded only once, and only if the
   * whole order is refunded before shipping. Freight hidden in the price would be returned with
   * each piece. No entry gives 0; goods without a separate amount leave the field out.
   */
  postage?: number
  /** 0: unknown, 1: included (default), 2: not included. */
  tax?: 0 | 1 | 2
  /**
   * 0 and a missing value are different things. The 15.36T disk has 0 because it is sold out,
   * while many products give no number at all and need a default. Code that reads this must
   * therefore test for undefined, for example with `??`, since `||` would replace the 0 and put
   * sold-out goods back on sale. The unit is what one purchase delivers: the box of 14 cards has a
   * stock of 7, which is 7 boxes or 98 cards. Where `limits` are given, a stock below the smallest
   * quantity can't fill even one order.
   */
  stock?: number
  /** Smallest and largest quantity per order. */
  limits?: [min: number, max: number]
  /** Number of views. */
  browse?: number
  /** Number of sold pieces. */
  sales?: number
  /** For recommending the product. */
  commission?: number
  /** The description, with the photos below it. */
  text?: string
  /**
   * Bare names like `picture`, in the order in which they are listed. They don't depend on `text`:
   * the first RTX 4090 has both, but the 4U system without cards has only `photo-racks` and no
   * text of its own. Code that shows the description must therefore handle photos without a text,
   * and also a text without photos, as with the remote service.
   */
  photos?: string[]
  /**
   * Only a flag. It doesn't say which video belongs to the product, so a second product with
   * `true` brings no file name of its own. The first RTX 4090 is the only entry that sets it.
   */
  video?: boolean
  /**
   * Not the same as sold out. The network card with the short bracket is off the shelf with 24
   * pieces in stock, and the discontinued riser cable with 6, while sold-out goods have a stock of
   * 0 and stay on the shelf. Both conditions have to be checked separately. The type allows only
   * `true`, so a product returns to the shelf by removing the field, not by setting it to false.
   */
  offShelf?: true
  /** Without delivery. */
  remoteService?: true
  /**
   * `deposit` is a presale with a deposit, `presale` one that is paid at once. `from` is the start in hours from now,
   * `hours` the duration, `people` the number of buyers in a team.
   */
  sale?: { kind: 'flash' | 'presale' | 'deposit' | 'group'; from: number; hours: number; people?: number }
}

/** A category of the third level. Its products without a picture use the category's one. */
type Leaf = [name: string, picture: string, ...goods: ProductSeed[]]
/**
 * A category of the second level. Levels are told apart by position alone: a text comes first,
 * then the arrays of the next level, and in a leaf a second text for the picture before the
 * products. Forgetting the picture is a type error, because a product can't take the place of a
 * text. The rest elements also accept nothing, so a section without leaves or a leaf without
 * products compiles. A section with a single leaf still needs the inner array, as 液冷 with its leaf
 * 冷板 shows.
 */
type Section = [name: string, ...leaves: Leaf[]]

/**
 * Gives 3 × 2 × 2 = 12 variants. At a price of 19800, the cheapest is the blower card with one
 * year of warranty for 19200, and the dearest the water-cooled one with three years and
 * accessories for 19800 + 1800 + 120 = 21720. One year is listed first but costs 600 less, so the
 * default is the blower card with three years and no accessories, the only combination that adds
 * up to 0. The detailed reviews in `reviews.ts` contain some of these values as plain text, so
 * they don't follow when a value is renamed here.
 */
const cardChoices = {
  版型: { '涡轮双宽 24G': 0, '三风扇 24G': 700, '水冷 24G': 1800 },
  质保: { 一年质保: -600, 三年质保: 0 },
  配件: { 单卡: 0, 含转接线与支架: 120 },
}
/**
 * One year is the base here, unlike in `cardChoices`, where three years are included and one year
 * is cheaper. The product's price must therefore be the one with the short warranty: 25600 with a
 * surcharge of 900 makes 26500 for three years. The result is a complete attribute, so it can be
 * used alone or spread next to others. For the EPYC 9654, it follows 包装, and the boxed version
 * with three years costs 21600 + 2600 + 1200 = 25400. Spreading it into an object that already has
 * 质保 would replace that attribute.
 */
const warrantyChoices = (surcharge: number) => ({ 质保: { 一年质保: 0, 三年质保: surcharge } })
/**
 * Takes the discount as a positive number and negates it: with 500, a card for 6380 costs 5880
 * used. A negative argument would make used goods dearer than new ones. With 0, as for the 1U
 * compute node, both conditions cost the same 4980. Then neither has a difference, since -0 equals
 * 0 in a comparison with `===`, and new goods are the default only because they come first. The
 * order of the two values therefore matters. Such an order is kept for texts, but JavaScript sorts
 * keys that are whole numbers, such as 4800 and 5600, in ascending order.
 */
const conditionChoices = (discount: number) => ({ 成色: { 全新: 0, 拆机九五新: -discount } })

/**
 * The order matters at the top: the detailed reviews in `reviews.ts` go to the first product of
 * the mall and describe the blower RTX 4090 that opens this list. `specialGoods` and `moreGoods`
 * add products by the name of a third-level category, so renaming a leaf such as 涡轮卡 or 硅脂
 * requires the same change there. These names aren't unique. `400G` is found below both 网卡 and
 * 线缆配件, and 显卡 is a category of the first level as well as a leaf below 整机, so a name identifies a
 * category only together with its level and parents.
 */
export const catalogue: [name: string, ...sections: Section[]][] = [
  [
    '显卡',
    [
      '游戏与推理卡',
      [
        '涡轮卡',
        'gpu-blower',
        {
          name: 'RTX 4090 24G 涡轮双宽 原厂质保，服务器整机可用',
          info: '嘉定仓现货，当日发出',
          price: 19800,
          shop: 3,
          picture: 'gpu',
          brand: '公版',
          filterValues: { 显存: '24G', 散热: '涡轮' },
          params: { 核心: 'AD102', 显存: '24GB GDDR6X', 接口: 'PCIe 4.0 x16', 供电: '16Pin，450W', 尺寸: '267 × 112 × 40 毫米' },
          choices: cardChoices,
          warranty: 3,
          stock: 126,
          browse: 1204,
          sales: 862,
          commission: 260,
          text: '涡轮直排，双宽 267 毫米短卡，适合 4U 八卡机箱密集安装。每张出库前满载测试 4 小时，附测试报告。',
          photos: ['photo-aisle', 'photo-boxes'],
          video: true,
        },
        {
          name: 'RTX 4090 48G 涡轮改版，双宽被动散热，支持八卡并行',
          price: 25600,
          shop: 3,
          picture: 'gpu',
          brand: '星核',
          filterValues: { 显存: '48G', 散热: '被动' },
          warranty: 1,
          browse: 2318,
          sales: 640,
          commission: 320,
          choices: warrantyChoices(900),
        },
        {
          name: 'RTX 3090 24G 涡轮 拆机测试通过',
          price: 6380,
          shop: 5,
          brand: '图澜',
          filterValues: { 显存: '24G', 散热: '涡轮' },
          tax: 0,
          choices: conditionChoices(500),
        },
      ],
      [
        '风扇卡',
        'gpu2',
        {
          name: 'RTX 4090 24G 双风扇静音版，双卡工作站可用',
          price: 20500,
          shop: 5,
          brand: '凌渡',
          filterValues: { 显存: '24G', 散热: '风扇' },
          warranty: 3,
          browse: 862,
        },
        {
          name: 'RTX 4090D 24G 三年质保 含税包邮',
          price: 26800,
          shop: 7,
          brand: '玄甲',
          filterValues: { 显存: '24G', 散热: '风扇' },
          warranty: 3,
          browse: 517,
        },
        {
          name: 'RTX 5090 32G 三风扇 现货少量',
          price: 28900,
          shop: 1,
          picture: 'gpu',
          brand: '北辰显卡',
          filterValues: { 显存: '32G', 散热: '风扇' },
          warranty: 3,
          stock: 9,
          limits: [1, 2],
          browse: 5210,
          sales: 388,
          commission: 300,
        },
        {
          name: 'RTX 4080 SUPER 16G 三风扇',
          price: 8199,
          shop: 5,
          picture: 'gpu',
          brand: '海岚',
          filterValues: { 显存: '16G', 散热: '风扇' },
          tax: 0,
        },
      ],
      [
        '水冷卡',
        'gpu',
        {
          name: 'RTX 4090 24G 一体水冷 满载 62 度',
          price: 21800,
          shop: 7,
          brand: '玄甲',
          filterValues: { 显存: '24G', 散热: '水冷' },
          warranty: 3,
        },
      ],
    ],
    [
      '数据中心卡',
      [
        '被动卡',
        'gpu-passive',
        {
          name: 'L40S 48G 被动散热 数据中心推理卡',
          price: 56800,
          shop: 3,
          brand: '公版',
          filterValues: { 显存: '48G', 散热: '被动' },
          warranty: 3,
          commission: 520,
        },
        {
          name: 'H100 80G PCIe 全新未拆封',
          price: 198000,
          shop: 3,
          brand: '公版',
          filterValues: { 显存: '80G', 散热: '被动' },
          warranty: 3,
          stock: 6,
          browse: 8840,
          sales: 42,
          commission: 1500,
        },
      ],
      [
        '半高卡',
        'gpu-slim',
        {
          name: 'L4 24G 半高单宽 72W 免供电',
          price: 16900,
          shop: 7,
          brand: '公版',
          filterValues: { 显存: '24G', 散热: '被动' },
          warranty: 3,
        },
        {
          name: 'A2 16G 半高 边缘推理',
          price: 5650,
          shop: 7,
          brand: '公版',
          filterValues: { 显存: '16G', 散热: '被动' },
          warranty: 1,
        },
      ],
      [
        'SXM模组',
        'sxm',
        {
          name: 'H100 80G SXM5 模组 单片',
          price: 176000,
          shop: 3,
          brand: '公版',
          filterValues: { 显存: '80G', 散热: '水冷' },
          warranty: 1,
          stock: 16,
        },
      ],
    ],
    [
      '显卡配件',
      ['互联桥', 'nvlink', { name: 'NVLink 桥接器 3 槽 适配 A100', price: 980, shop: 7, warranty: 1 }],
      ['转接卡', 'riser', { name: 'PCIe 4.0 x16 转接线 60 厘米 屏蔽', price: 268, shop: 5, postage: 12, tax: 0 }],
    ],
  ],

  [
    '整机',
    [
      'GPU服务器',
      [
        '八卡整机',
        'server',
        {
          name: '4U 八卡整机准系统 双路平台',
          info: '含导轨与四电源',
          price: 68500,
          shop: 1,
          brand: '北辰',
          filterValues: { 机箱: '4U', 卡数: '八卡' },
          params: { 处理器: '双路，每路至多 350W', 内存: '32 个 DDR5 插槽', 电源: '2000W × 4，2+2 冗余', 尺寸: '4U，深 830 毫米' },
          choices: { 平台: { 四代平台: 0, 五代平台: 5200 }, 电源: { 四电源: 0, 六电源: 3600 } },
          warranty: 3,
          stock: 16,
          browse: 4120,
          sales: 96,
          commission: 460,
          photos: ['photo-racks'],
        },
        {
          name: 'RTX 4090 八卡整机，双路平台，含导轨与四电源，现货三台',
          price: 246000,
          shop: 3,
          filterValues: { 机箱: '4U', 卡数: '八卡' },
          warranty: 3,
          stock: 3,
          browse: 3077,
          sales: 31,
          commission: 1800,
        },
        {
          name: 'H100 八卡整机 上海现货，支持上门验机',
          price: 1980000,
          shop: 3,
          picture: 'server-gpu',
          filterValues: { 机箱: '8U', 卡数: '八卡' },
          warranty: 3,
          stock: 2,
          browse: 12640,
          sales: 18,
          commission: 9000,
        },
      ],
      [
        '四卡整机',
        'server-gpu',
        {
          name: '2U 四卡推理服务器 单路平台',
          price: 38600,
          shop: 7,
          filterValues: { 机箱: '2U', 卡数: '四卡' },
          warranty: 3,
        },
        {
          name: 'RTX 4090 四卡训练服务器 静音机箱',
          price: 118000,
          shop: 7,
          filterValues: { 机箱: '4U', 卡数: '四卡' },
          warranty: 3,
          stock: 5,
        },
      ],
      [
        '液冷整机',
        'server-liquid',
        {
          name: '冷板液冷八卡整机 含快接头',
          price: 326000,
          shop: 8,
          filterValues: { 机箱: '4U', 卡数: '八卡' },
          warranty: 3,
          stock: 4,
        },
      ],
    ],
    [
      '通用服务器',
      [
        '1U服务器',
        'server-1u',
        {
          name: '1U 单路服务器 4 盘位 双万兆',
          price: 12800,
          shop: 1,
          filterValues: { 机箱: '1U' },
          warranty: 3,
        },
        {
          name: '1U 双路计算节点 拆机批量',
          price: 4980,
          shop: 5,
          filterValues: { 机箱: '1U' },
          tax: 0,
          choices: conditionChoices(0),
        },
      ],
      [
        '2U服务器',
        'server-2u',
        {
          name: '2U 双路机架服务器 12 盘位',
          price: 23600,
          shop: 7,
          filterValues: { 机箱: '2U' },
          warranty: 3,
          choices: { 处理器: { 双路银牌: 0, 双路金牌: 9800 }, 内存: { '128G': 0, '256G': 5400 } },
        },
      ],
      [
        '4U服务器',
        'server-4u',
        { name: '4U 四路数据库服务器', price: 86000, shop: 1, filterValues: { 机箱: '4U' }, warranty: 3, stock: 8 },
      ],
    ],
    [
      '存储服务器',
      ['12盘位', 'storage', { name: '2U 12 盘位存储服务器 准系统', price: 15800, shop: 6, filterValues: { 盘位: '12盘位' }, warranty: 3 }],
      [
        '24盘位全闪',
        'storage-flash',
        { name: '2U 24 盘位全闪 U.2 背板', price: 42800, shop: 6, filterValues: { 盘位: '24盘位' }, warranty: 3 },
      ],
      ['36盘位', 'storage', { name: '4U 36 盘位冷存储 双控', price: 36500, shop: 6, filterValues: { 盘位: '36盘位' }, warranty: 3 }],
    ],
    [
      '工作站',
      [
        '塔式工作站',
        'workstation',
        {
          name: '双卡塔式工作站 64 核 256G 内存',
          price: 78600,
          shop: 7,
          filterValues: { 机箱: '塔式' },
          warranty: 3,
        },
      ],
      ['静音工作站', 'desk', { name: '静音渲染工作站 含 27 寸显示器', price: 32800, shop: 5, filterValues: { 机箱: '塔式' }, warranty: 1 }],
      [
        '迷你主机',
        'mini-host',
        { name: '迷你主机 8 核 32G 双 2.5G 网口', price: 2380, shop: 5, filterValues: { 机箱: '迷你' }, warranty: 1, sales: 1520 },
      ],
    ],
    [
      '整机配件',
      [
        '显卡',
        'gpu2',
        { name: 'RTX 4090 24G 整箱 14 片装', price: 273000, shop: 3, filterValues: { 显存: '24G' }, warranty: 3, stock: 7, browse: 96 },
      ],
      ['内存', 'ram', { name: 'DDR5 64G 整箱 50 条装', price: 74000, shop: 3, filterValues: { 容量: '64G' }, warranty: 1, stock: 12 }],
      ['硬盘', 'ssd', { name: '3.84T U.2 整箱 20 块装', price: 43800, shop: 6, filterValues: { 容量: '3.84T' }, warranty: 3, stock: 10 }],
    ],
    [
      '机房配套',
      ['机柜', 'rack', { name: '42U 网络服务器机柜 1200 深', price: 3280, shop: 8, postage: 260, warranty: 1 }],
      ['配电', 'pdu', { name: '32A 机柜 PDU 24 位 C13', price: 620, shop: 8, warranty: 1 }],
      ['不间断电源', 'ups', { name: '10kVA 在线式 UPS 机架式', price: 9999.99, shop: 8, warranty: 3 }],
    ],
  ],

  [
    '内存',
    [
      '服务器内存',
      [
        'DDR5',
        'ram',
        {
          name: 'DDR5 64G RECC 4800 服务器内存条 原厂颗粒',
          price: 1680,
          shop: 3,
          brand: '海岚',
          filterValues: { 容量: '64G', 频率: '4800' },
          choices: { 容量: { '64G': 0, '96G': 980 }, 包装: { 单条: 0, 拆机: -260 } },
          warranty: 1,
          tax: 2,
          stock: 960,
          limits: [8, 96],
          browse: 6402,
          sales: 11_860,
          commission: 18,
        },
        {
          name: 'DDR5 96G RECC 5600 高频',
          price: 3180,
          shop: 6,
          brand: '海岚',
          filterValues: { 容量: '96G', 频率: '5600' },
          warranty: 3,
          stock: 48,
        },
        {
          name: 'DDR5 32G RECC 4800',
          price: 860,
          shop: 1,
          brand: '凌渡',
          filterValues: { 容量: '32G', 频率: '4800' },
          warranty: 3,
        },
        {
          name: 'DDR5 128G RECC 5600 八通道套装',
          price: 5980,
          shop: 3,
          brand: '海岚',
          filterValues: { 容量: '128G', 频率: '5600' },
          warranty: 3,
        },
      ],
      [
        'DDR4',
        'ram',
        {
          name: 'DDR4 64G RECC 3200',
          price: 720,
          shop: 3,
          brand: '凌渡',
          filterValues: { 容量: '64G', 频率: '3200' },
          warranty: 1,
          sales: 9310,
          choices: conditionChoices(110),
        },
        {
          name: 'DDR4 32G RECC 2933 拆机原装',
          price: 298,
          shop: 5,
          filterValues: { 容量: '32G', 频率: '2933' },
          tax: 0,
          postage: 10,
        },
      ],
    ],
    [
      '工作站与笔记本',
      [
        '纯ECC',
        'ram',
        {
          name: 'DDR5 48G 纯 ECC 工作站内存',
          price: 1560,
          shop: 7,
          brand: '图澜',
          filterValues: { 容量: '48G', 频率: '4800' },
          warranty: 3,
        },
      ],
      [
        '笔记本内存',
        'sodimm',
        {
          name: 'DDR5 32G 笔记本内存 5600',
          price: 598,
          shop: 5,
          brand: '图澜',
          filterValues: { 容量: '32G', 频率: '5600' },
          warranty: 3,
          postage: 8,
        },
      ],
    ],
  ],

  [
    '硬盘',
    [
      '固态硬盘',
      [
        'U.2',
        'ssd',
        {
          name: '3.84T U.2 企业级固态硬盘',
          price: 2350,
          shop: 5,
          brand: '海岚',
          filterValues: { 容量: '3.84T', 接口: 'U.2' },
          choices: { 容量: { '3.84T': 0, '7.68T': 2150 }, 成色: { 全新: 0, 拆机低写入: -420 } },
          tax: 0,
          stock: 210,
          sales: 3260,
          postage: 18,
        },
        {
          name: '7.68T U.2 企业级固态硬盘 PCIe 4.0',
          price: 4580,
          shop: 6,
          picture: 'disk-u2',
          brand: '海岚',
          filterValues: { 容量: '7.68T', 接口: 'U.2' },
          warranty: 5,
          sales: 1180,
        },
        {
          name: '15.36T U.2 企业级固态硬盘 PCIe 5.0',
          price: 10000,
          shop: 6,
          picture: 'disk-u2',
          brand: '海岚',
          filterValues: { 容量: '15.36T', 接口: 'U.2' },
          warranty: 5,
          stock: 0,
        },
      ],
      [
        'M.2',
        'disk-m2',
        {
          name: '2T M.2 固态硬盘 7400MB/s',
          price: 899,
          shop: 5,
          brand: '图澜',
          filterValues: { 容量: '2T', 接口: 'M.2' },
          warranty: 5,
          postage: 8,
          sales: 2480,
        },
        {
          name: '960G M.2 企业级 掉电保护',
          price: 760,
          shop: 6,
          brand: '海岚',
          filterValues: { 容量: '960G', 接口: 'M.2' },
          warranty: 5,
        },
      ],
    ],
    [
      '机械硬盘',
      [
        '企业级',
        'disk-hard',
        {
          name: '18T 企业级机械硬盘 氦气 7200 转',
          price: 2180,
          shop: 6,
          brand: '海岚',
          filterValues: { 容量: '18T', 接口: 'SATA' },
          warranty: 5,
          sales: 4020,
        },
        {
          name: '22T 企业级机械硬盘 SAS',
          price: 3060,
          shop: 6,
          brand: '海岚',
          filterValues: { 容量: '22T', 接口: 'SAS' },
          warranty: 5,
        },
      ],
    ],
  ],

  [
    'CPU',
    [
      '服务器处理器',
      [
        '单路与双路',
        'cpu',
        {
          name: 'EPYC 9654 96核处理器 散片',
          price: 21600,
          shop: 5,
          filterValues: { 核心数: '96核' },
          choices: { 包装: { 散片: 0, 盒装: 2600 }, ...warrantyChoices(1200) },
          warranty: 3,
          sales: 740,
          browse: 3370,
        },
        {
          name: 'EPYC 7763 64核处理器 拆机',
          price: 6900,
          shop: 5,
          filterValues: { 核心数: '64核' },
          tax: 0,
        },
        {
          name: '至强 8480+ 56核处理器',
          price: 13800,
          shop: 1,
          picture: 'cpu-large',
          filterValues: { 核心数: '56核' },
          warranty: 3,
        },
      ],
      [
        '高核心',
        'cpu-large',
        { name: 'EPYC 9754 128核处理器 盒装', price: 42800, shop: 1, filterValues: { 核心数: '128核' }, warranty: 3, stock: 22 },
      ],
    ],
    [
      '工作站处理器',
      ['高主频', 'cpu-pads', { name: '线程撕裂者 7980X 64核', price: 34600, shop: 7, filterValues: { 核心数: '64核' }, warranty: 3 }],
    ],
  ],

  [
    '网卡',
    [
      '以太网卡',
      ['25G', 'nic', { name: '双口 25G 光口网卡 SFP28', price: 780, shop: 8, filterValues: { 速率: '25G' }, warranty: 3, sales: 2110 }],
      [
        '100G',
        'nic',
        {
          name: 'ConnectX-6 双口 100G 网卡',
          price: 3860,
          shop: 8,
          filterValues: { 速率: '100G' },
          warranty: 1,
        },
        {
          name: '单口 200G 网卡 全新',
          price: 5980,
          shop: 8,
          filterValues: { 速率: '200G' },
          warranty: 3,
        },
      ],
    ],
    [
      '高速互联',
      [
        '400G',
        'nic',
        {
          name: 'ConnectX-7 400G 单口网卡 现货',
          price: 11200,
          shop: 1,
          filterValues: { 速率: '400G' },
          warranty: 1,
          stock: 40,
          sales: 310,
        },
        {
          name: 'ConnectX-7 400G 单口网卡 工程样品',
          price: 7600,
          shop: 3,
          filterValues: { 速率: '400G' },
          offShelf: true,
        },
      ],
    ],
  ],

  [
    '交换机',
    [
      '数据中心交换机',
      [
        '接入交换机',
        'switch',
        { name: '48 口 25G 接入交换机 8 口 100G 上行', price: 18600, shop: 8, filterValues: { 速率: '25G' }, warranty: 3 },
      ],
      [
        '核心交换机',
        'switch',
        { name: '64 口 400G 以太网交换机', price: 186000, shop: 8, filterValues: { 速率: '400G' }, warranty: 3, stock: 3 },
      ],
    ],
    [
      '办公网络',
      ['路由器', 'router', { name: '企业级双 WAN 路由器 万兆', price: 1280, shop: 8, filterValues: { 速率: '10G' }, warranty: 3 }],
      ['集线器', 'hub', { name: '8 口 2.5G 交换机 金属外壳', price: 269, shop: 5, filterValues: { 速率: '2.5G' }, postage: 8 }],
    ],
  ],

  [
    '机柜',
    [
      '机柜与安装',
      ['标准机柜', 'rack', { name: '47U 冷热通道机柜 含侧板', price: 4680, shop: 8, postage: 320, warranty: 1 }],
      ['机箱', 'case', { name: '4U 八卡机箱 前置风墙', price: 2960, shop: 7, warranty: 1 }],
    ],
    [
      '配电',
      ['智能PDU', 'pdu', { name: '智能 PDU 每位计量 可远程开关', price: 2380, shop: 8, warranty: 3 }],
      ['UPS', 'ups', { name: '3kVA 在线式 UPS 含电池', price: 2860, shop: 8, warranty: 3, postage: 60 }],
    ],
  ],

  [
    '电源',
    [
      '服务器电源',
      [
        '冗余电源',
        'psu',
        {
          name: '2000W 钛金冗余电源 热插拔',
          price: 1380,
          shop: 7,
          warranty: 3,
        },
        {
          name: '1600W 铂金服务器电源 拆机',
          price: 320,
          shop: 5,
          tax: 0,
          postage: 12,
        },
      ],
    ],
    ['工作站电源', ['全模组', 'psu', { name: '1600W 全模组工作站电源', price: 2199, shop: 7, warranty: 10 }]],
  ],

  [
    '散热',
    ['液冷', ['冷板', 'cooler-liquid', { name: 'RTX 4090 冷板水冷头 全覆盖', price: 860, shop: 8, warranty: 1 }]],
    [
      '风冷',
      ['风扇', 'fan', { name: '12038 暴力风扇 机柜用 四线', price: 68, shop: 5, postage: 8, tax: 0, sales: 8620 }],
      ['散热器', 'heatsink', { name: '2U 双路服务器散热器 六热管', price: 236, shop: 7, warranty: 1 }],
      ['硅脂', 'paste', { name: '高导热硅脂 15 克 显卡换脂用', price: 58, shop: 5, postage: 6, tax: 0, sales: 12_400, limits: [1, 20] }],
    ],
  ],

  [
    '其他热门商品',
    [
      '桌面',
      [
        '键盘',
        'keyboard',
        {
          name: '客制化机械键盘 87 键 热插拔',
          price: 429,
          shop: 5,
          choices: { 轴体: { 线性轴: 0, 静音轴: 40 }, 颜色: { 雾白: 0, 石墨: 0 } },
          postage: 8,
        },
        { name: '三模背光键盘 98 配列', price: 299, shop: 5, picture: 'keyboard-light', postage: 8 },
      ],
      [
        '桌面小物',
        'mousepad',
        {
          name: '算力地图鼠标垫 900 × 400',
          price: 49,
          shop: 1,
          postage: 6,
          sales: 3980,
        },
        { name: '机房值班马克杯 400 毫升', price: 39, shop: 1, picture: 'mug', postage: 6, sales: 2760 },
      ],
    ],
    [
      '工具',
      ['维修工具', 'tools', { name: '显卡维修工具套装 34 件', price: 368, shop: 5, postage: 10 }],
      ['切换器', 'kvm', { name: '8 口机架式 KVM 切换器', price: 1180, shop: 8, warranty: 1 }],
    ],
  ],

  [
    '线缆配件',
    [
      '线缆',
      [
        '直连铜缆',
        'cable-dac',
        {
          name: '100G QSFP28 直连铜缆',
          price: 168,
          shop: 8,
          choices: { 长度: { '1 米': 0, '3 米': 62, '5 米': 138 } },
          postage: 8,
          sales: 6540,
        },
      ],
      [
        '光纤跳线',
        'cable-fibre',
        { name: 'MPO-12 多模光纤跳线 OM4', price: 96, shop: 8, choices: { 长度: { '3 米': 0, '10 米': 54 } }, postage: 8, sales: 4410 },
      ],
    ],
    [
      '光模块',
      [
        '400G',
        'optic',
        { name: '400G DR4 光模块 单模 500 米', price: 2680, shop: 8, filterValues: { 速率: '400G' }, warranty: 3, sales: 1930 },
      ],
      [
        '100G',
        'optic',
        { name: '100G SR4 光模块 多模 100 米', price: 260, shop: 8, filterValues: { 速率: '100G' }, warranty: 3, postage: 8, sales: 7020 },
      ],
    ],
  ],
]

/**
 * Products for special cases: sales, a remote service, gift bags, sold out, off the shelf. `leaf`: the third-level
 * category.
 */
export const specialGoods: { leaf: string; goods: ProductSeed }[] = [
  {
    leaf: '风扇卡',
    goods: {
      name: '限时秒杀 RTX 4090 24G 双风扇',
      price: 18888,
      shop: 5,
      picture: 'gpu2',
      filterValues: { 显存: '24G' },
      warranty: 1,
      stock: 12,
      limits: [1, 2],
      sales: 28,
      sale: { kind: 'flash', from: -6, hours: 30 },
    },
  },
  {
    leaf: 'M.2',
    goods: {
      name: '限时秒杀 2T M.2 固态硬盘',
      price: 699,
      shop: 5,
      picture: 'disk-m2',
      filterValues: { 容量: '2T', 接口: 'M.2' },
      warranty: 5,
      stock: 60,
      limits: [1, 5],
      sales: 140,
      sale: { kind: 'flash', from: -6, hours: 30 },
    },
  },
  {
    leaf: '风扇',
    goods: {
      name: '限时秒杀 12038 暴力风扇 十只装',
      price: 399,
      shop: 5,
      picture: 'fan',
      postage: 8,
      stock: 0,
      sales: 200,
      sale: { kind: 'flash', from: -6, hours: 30 },
    },
  },
  {
    leaf: 'SXM模组',
    goods: {
      name: 'B200 192G 模组 首批预售',
      price: 268000,
      shop: 3,
      picture: 'sxm',
      brand: '公版',
      filterValues: { 显存: '192G', 散热: '水冷' },
      warranty: 3,
      stock: 40,
      sales: 16,
      sale: { kind: 'deposit', from: -72, hours: 240 },
    },
  },
  {
    leaf: '400G',
    goods: {
      name: '800G 单口网卡 到货即发',
      price: 16800,
      shop: 1,
      picture: 'nic',
      filterValues: { 速率: '800G' },
      warranty: 3,
      stock: 60,
      sales: 23,
      sale: { kind: 'presale', from: -48, hours: 200 },
    },
  },
  {
    leaf: 'DDR5',
    goods: {
      name: '拼团 DDR5 64G RECC 4800 四条装',
      price: 6280,
      shop: 3,
      picture: 'ram',
      filterValues: { 容量: '64G', 频率: '4800' },
      choices: { 频率: { 4800: 0, 5600: 680 } },
      warranty: 1,
      stock: 200,
      limits: [1, 4],
      sales: 96,
      sale: { kind: 'group', from: -100, hours: 400, people: 3 },
    },
  },
  {
    leaf: '硅脂',
    goods: {
      name: '拼团 高导热硅脂 三支装',
      price: 129,
      shop: 5,
      picture: 'paste',
      postage: 6,
      stock: 300,
      limits: [1, 10],
      sales: 412,
      sale: { kind: 'group', from: -50, hours: 300, people: 2 },
    },
  },
  {
    leaf: '标准机柜',
    goods: {
      name: '远程系统部署与压测服务 单台',
      price: 480,
      shop: 8,
      picture: 'server',
      info: '工程师远程完成，当天出报告',
      remoteService: true,
      stock: 99,
      text: '工程师远程接入，安装系统与驱动，满载压测 4 小时，当天交付报告。',
    },
  },
  {
    leaf: 'DDR5',
    goods: {
      name: 'DDR5 RECC 服务器内存条 原厂颗粒 单条三年质保',
      price: 780,
      shop: 7,
      brand: '图澜',
      choices: { 容量: { '32G': 0, '64G': 900, '128G': 3200 }, 频率: { 4800: 0, 5600: 80 } },
      warranty: 3,
      sales: 386,
    },
  },
  { leaf: '散热器', goods: { name: '4U 八卡机箱风道导流罩', price: 128, shop: 7, warranty: 1, stock: 0, sales: 73 } },
  {
    leaf: '400G',
    goods: { name: 'ConnectX-7 400G 单口网卡 附短挡板', price: 11200, shop: 7, warranty: 1, stock: 24, sales: 12, offShelf: true },
  },
  { leaf: '转接卡', goods: { name: 'PCIe 3.0 转接线 30 厘米 停产', price: 58, shop: 7, stock: 6, sales: 219, offShelf: true } },
  { leaf: '维修工具', goods: { name: '装机工具礼包 含值班马克杯', price: 199, shop: 1, picture: 'tools', stock: 200, sales: 86 } },
  { leaf: '维修工具', goods: { name: '机械键盘礼包 含大号鼠标垫', price: 399, shop: 1, picture: 'keyboard', stock: 120, sales: 41 } },
]

/**
 * Bundles. Products are given by the beginning of their names, with their price in the bundle. `type` 1: the first
 * product is mandatory. `hours` until the end; 0: no end. `limit` is how many bundles are left; undefined: any number.
 */
export const bundleSeeds = [
  {
    title: '八卡整机起步',
    type: 1,
    items: [
      ['RTX 4090 24G 涡轮双宽', 19500],
      ['DDR5 64G RECC', 1600],
      ['2000W 钛金', 1280],
      ['PCIe 4.0 x16 转接线', 248],
    ],
    hours: 52,
    limit: undefined,
  },
  {
    title: '双卡换脂清灰',
    type: 0,
    items: [
      ['RTX 4090 24G 涡轮双宽', 19680],
      ['高导热硅脂', 38],
      ['12038 暴力风扇', 58],
    ],
    hours: 0,
    limit: 0,
  },
  {
    title: '存储节点',
    type: 0,
    items: [
      ['3.84T U.2 企业级', 2260],
      ['2U 24 盘位', 41800],
    ],
    hours: 0,
    limit: 8,
  },
] as const

/** Further products with less detail, by category. */
export const moreGoods: Record<string, [name: string, price: number, shop: number][]> = {
  涡轮卡: [
    ['RTX 3080 20G 涡轮 批量', 3280, 5],
    ['RTX A6000 48G 涡轮 专业卡', 27800, 7],
    ['RTX A5000 24G 涡轮 专业卡', 11600, 7],
  ],
  风扇卡: [
    ['RTX 4070 SUPER 12G 双风扇', 4599, 5],
    ['RTX 5080 16G 三风扇', 9299, 1],
  ],
  被动卡: [
    ['A100 80G PCIe 拆机测试通过', 82000, 3],
    ['A10 24G 单宽被动', 14800, 3],
    ['T4 16G 半高推理卡 拆机', 3980, 5],
  ],
  八卡整机: [
    ['A100 八卡整机 二手整备', 620000, 3],
    ['L40S 八卡推理整机', 498000, 3],
  ],
  '2U服务器': [
    ['2U 双路服务器 拆机整机 256G', 9800, 5],
    ['2U 液冷预留服务器', 31600, 3],
  ],
  DDR5: [
    ['DDR5 48G RECC 5600', 1460, 3],
    ['DDR5 16G RECC 4800', 460, 3],
    ['DDR5 256G 3DS RECC', 14800, 3],
  ],
  DDR4: [
    ['DDR4 128G LRDIMM 2666', 1580, 3],
    ['DDR4 16G RECC 2666 拆机', 128, 5],
  ],
  'U.2': [
    ['1.92T U.2 企业级 读写均衡', 1260, 6],
    ['6.4T U.2 混合读写 拆机', 3180, 6],
  ],
  企业级: [
    ['16T 企业级机械硬盘 SATA', 1860, 6],
    ['8T 企业级机械硬盘 拆机', 620, 6],
  ],
  单路与双路: [
    ['EPYC 9554 64核处理器', 15800, 3],
    ['至强 6430 32核处理器', 5600, 3],
  ],
  高核心: [['EPYC 9965 192核处理器', 68800, 3]],
  '100G': [
    ['双口 100G 网卡 拆机', 1680, 3],
    ['单口 100G 网卡 半高挡板', 2260, 3],
  ],
  冗余电源: [
    ['3000W 钛金冗余电源', 2180, 3],
    ['800W 铂金电源 双只装', 560, 3],
  ],
  直连铜缆: [
    ['400G OSFP 直连铜缆 2 米', 680, 3],
    ['25G SFP28 直连铜缆 3 米', 58, 3],
  ],
}
