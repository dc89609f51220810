/*
 * Describes the designed pages of the app as layouts made of blocks. `seedLayouts` lists the
 * blocks in the order in which they should appear, and `createLayout` passes them to
 * `toOrderedBlocks`, which stores them under rising timestamps. Small helpers produce the nested
 * shapes that repeat in the blocks, such as links with a picture and lists of colors. All of it is
 * constant: neither the current time nor the rest of the seed is consulted, so ids of products and
 * shops are written out by hand and must be kept in step with the other seeds.
 */
import type { DecorationBlock, DecorationLayout } from '@/api/decoration'

/**
 * Takes the bare name of a drawing: `menu-gpu` becomes `/art/menu-gpu.svg`.
 */
const art = (name: string) => `/art/${name}.svg`
/**
 * The two entries of `info` carry no names, so their order is what tells them apart: the title is
 * first and the link second. Swapping them would still compile, because both are strings. The
 * menu, the carousel, the topics and the party block share this shape.
 */
export const createLink = (picture: string, title: string, link: string) => ({
  img: art(picture),
  info: [{ value: title }, { value: link }],
})
/**
 * Wraps plain color strings in the nested form used for `countDownColor`. Several colors keep the
 * order in which they are passed.
 */
const createColors = (...items: string[]) => ({ color: items.map(item => ({ item })) })

/** The app sorts the blocks of a page by `timestamp`, which is also their key. */
const toOrderedBlocks = (...blocks: DecorationBlock[]) =>
  Object.fromEntries(
    blocks.map((block, index) => {
      // Only the order of these numbers matters here, not the moment they would stand for. They
      // start anew in each layout, so they are unique within a page but not between pages: the
      // fifth block of layout 2, `goodList`, gets 1781000005, and so does the fifth block of
      // layout 3.
      const timestamp = 1_781_000_001 + index
      // The key and the field must agree. The block is spread last, so one that brought its own
      // `timestamp` would keep it and no longer match its key.
      return [String(timestamp), { timestamp, ...block }]
    }),
  )

/**
 * The order of the arguments after the title is the order on the page. To move a block, move its
 * argument; the timestamps follow by themselves. The fields for background color and picture are
 * fixed to off and empty, so a layout that needs a background has to set them on the result.
 */
export const createLayout = (id: number, title: string, ...blocks: DecorationBlock[]): DecorationLayout => ({
  id,
  title,
  is_bg_color: 0,
  color_picker: '',
  is_bg_pic: 0,
  bg_pic: '',
  bg_tab_val: 0,
  value: toOrderedBlocks(...blocks),
})

/**
 * Layout 1 is the default: the server returns it when the app asks for none. `pageFoot` configures the tab bar.
 * `src/domain/decoration/settings.ts` reads the settings of the blocks. The views in `blocks/` explain their numbers.
 */
export const seedLayouts = (): DecorationLayout[] => [
  createLayout(
    1,
    'Orvane',
    {
      name: 'menus',
      number: { type: 2 }, // five columns
      rowsNum: { type: 0 }, // one row
      menuStyle: { type: 1 }, // round pictures
      menuConfig: {
        list: [
          createLink('menu-gpu', 'GPU专区', '/pages/columnGoods/goods_list/index?id=1&title=显卡'),
          createLink('menu-rent', '算力租赁', '/pages/goForm/index'),
          createLink('menu-flash', '限时秒杀', '/pages/small_page/index?diyId=2'),
          createLink('menu-coupons', '领券中心', '/pages/users/user_get_coupon/index'),
          createLink('menu-points', '积分商城', '/pages/points_mall/index'),
          createLink('menu-hall', '订单大厅', '/pages/business/order-hall/index'),
          createLink('menu-library', '算力宝典', '/pages/book/home/index'),
          createLink('menu-documents', '我的文档', '/pages/book/owner/index'),
          createLink('menu-account', '我的账户', '/pages/users/user_money/index'),
          createLink('menu-store', '我的店铺', '/pages/store/applicationRecord/index'),
          createLink('menu-vouchers', '我的优惠券', '/pages/users/user_coupon/index'),
          createLink('menu-categories', '商品分类', '/pages/goods_cate/goods_cate'),
          createLink('menu-ranking', '热卖排行', '/pages/activity/rank/index'),
          createLink('menu-members', '会员中心', '/pages/business/membership/benefits'),
          createLink('menu-cart', '购物车', '/pages/order_addcart/order_addcart'),
        ],
      },
    },
    {
      name: 'pageFoot',
      status: { status: 0 }, // the app's own tab bar, not a designed one
      menuList: [
        { name: '首页', link: '/pages/index/newIndex' },
        { name: '购物车', link: '/pages/order_addcart/order_addcart' },
      ],
    },
  ),
  createLayout(
    2,
    '618 装机节',
    {
      name: 'swiperBg',
      swiperStyle: { type: 1 }, // a carousel, not stacked pictures
      swiperConfig: {
        list: [
          createLink('banner-sale', '618 装机节', '/pages/columnGoods/goods_list/index?id=1&title=显卡'),
          createLink('photo-racks', '整机专场', '/pages/columnGoods/goods_list/index?id=13&title=整机'),
          createLink('photo-boxes', '内存专场', '/pages/columnGoods/goods_list/index?id=38&title=内存'),
        ],
      },
    },
    {
      name: 'coupon',
    },
    {
      name: 'seckill',
      countDownColor: createColors('#22262B'),
    },
    {
      name: 'pictureCube',
      tabConfig: { tabVal: 3 }, // one high picture and two small ones
      bgStyle: { type: 1 }, // round corners
      prConfig: { val: 15 }, // margin at the sides, in pixels of a screen that is 375 wide
      picStyle: {
        picList: [
          { image: art('photo-aisle'), link: '/pages/columnGoods/goods_list/index?id=13&title=整机' },
          { image: art('photo-boxes'), link: '/pages/columnGoods/HotNewGoods/index' },
          { image: art('goods-desk'), link: 'linkChat' }, // the company's WeChat mini program
        ],
      },
    },
    {
      name: 'goodList',
      goodsList: { list: [{ product_id: 16 }, { product_id: 53 }, { product_id: 29 }] },
    },
  ),
  createLayout(
    3,
    '算力好店',
    {
      name: 'headerSerch',
    },
    {
      name: 'tabNav',
      tabItemConfig: {
        list: [{ info: [{ value: '首页' }] }, { info: [{ value: '显卡' }], pid: 1 }, { info: [{ value: '整机' }], pid: 13 }],
      },
    },
    {
      name: 'news',
    },
    {
      name: 'activeParty',
      menuConfig: {
        list: [
          createLink('photo-racks', '整机专场', '/pages/columnGoods/goods_list/index?id=13&title=整机'),
          createLink('photo-packing', '内存专场', '/pages/columnGoods/goods_list/index?id=38&title=内存'),
        ],
      },
    },
    {
      name: 'topic',
      topicConfig: { list: [createLink('photo-liquid', '液冷改造', '/pages/small_page/index?diyId=2')] },
    },
    {
      name: 'combination',
      goodsList: { list: [{ product_id: 123 }, { product_id: 124 }] },
    },
    {
      name: 'presellList',
      goodsList: { list: [{ product_id: 121 }, { product_id: 122 }] },
    },
    {
      name: 'hotRanking',
    },
    {
      name: 'guide',
    },
    {
      name: 'shopList',
      shopConfig: {
        list: [
          { mer_id: 3, mer_name: '鼎新智算服务器专营店' },
          { mer_id: 5, mer_name: '唐师傅数码' },
        ],
      },
    },
    {
      name: 'titles',
      titleConfig: { list: [{ info: [{ value: '买前须知' }, { value: '/pages/faq/index' }] }] },
    },
    {
      name: 'richText',
      richText: { val: '<p>发货前逐件检测，支持当面验机。<a href="/pages/faq/index">查看常见问题</a></p>' },
    },
    {
      name: 'customerService',
    },
    {
      name: 'plantList',
    },
    {
      name: 'promotionList',
      tabItemConfig: {
        list: [
          { info: [{ value: '内存' }], pid: 38 },
          { info: [{ value: '硬盘' }], pid: 45 },
        ],
      },
    },
  ),
]
