import type { DecorationBlock, DecorationLayout } from '@/api/decoration'

const art = (name: string) => `/art/${name}.svg`
const entry = (picture: string, title: string, link: string) => ({ img: art(picture), info: [{ value: title }, { value: link }] })
const color = (...items: string[]) => ({ color: items.map(item => ({ item })) })

/** The blocks stand in the order of their keys, which are texts. */
const inOrder = (...blocks: DecorationBlock[]) =>
  Object.fromEntries(blocks.map((block, place) => [String(1_781_000_001 + place), { timestamp: 1_781_000_001 + place, ...block }]))

const page = (id: number, title: string, ...blocks: DecorationBlock[]): DecorationLayout =>
  ({ id, title, is_bg_color: 0, color_picker: '', is_bg_pic: 0, bg_pic: '', bg_tab_val: 0, value: inOrder(...blocks) })

/** The layout of the tabs comes first. */
export const seedLayouts = (): DecorationLayout[] => [
  page(1, 'Orvane', {
    name: 'menus',
    number: { type: 2 },
    rowsNum: { type: 0 },
    menuStyle: { type: 1 },
    menuConfig: {
      list: [
        entry('menu-gpu', 'GPU专区', '/pages/columnGoods/goods_list/index?id=1&title=显卡'),
        entry('menu-rent', '算力租赁', '/pages/goForm/index'),
        entry('menu-flash', '限时秒杀', '/pages/small_page/index?diyId=2'),
        entry('menu-coupons', '领券中心', '/pages/users/user_get_coupon/index'),
        entry('menu-points', '积分商城', '/pages/points_mall/index'),
        entry('menu-library', '算力宝典', '/pages/book/home/index'),
        entry('menu-documents', '我的文档', '/pages/book/owner/index'),
      ],
    },
  }, {
    name: 'pageFoot',
    status: { status: 0 },
    menuList: [{ name: '首页', link: '/pages/index/newIndex' }, { name: '购物车', link: '/pages/order_addcart/order_addcart' }],
  }),
  page(2, '618 装机节', {
    name: 'swiperBg',
    swiperStyle: { type: 1 },
    swiperConfig: {
      list: [
        entry('banner-sale', '618 装机节', '/pages/columnGoods/goods_list/index?id=1&title=显卡'),
        entry('photo-racks', '整机专场', '/pages/columnGoods/goods_list/index?id=13&title=整机'),
        entry('photo-boxes', '内存专场', '/pages/columnGoods/goods_list/index?id=38&title=内存'),
      ],
    },
  }, {
    name: 'coupon',
  }, {
    name: 'seckill',
    countDownColor: color('#22262B'),
  }, {
    name: 'pictureCube',
    tabConfig: { tabVal: 3 },
    bgStyle: { type: 1 },
    prConfig: { val: 15 },
    picStyle: {
      picList: [
        { image: art('photo-aisle'), link: '/pages/columnGoods/goods_list/index?id=13&title=整机' },
        { image: art('photo-boxes'), link: '/pages/columnGoods/HotNewGoods/index' },
        { image: art('goods-desk'), link: 'linkChat' },
      ],
    },
  }, {
    name: 'goodList',
    goodsList: { list: [{ product_id: 16 }, { product_id: 53 }, { product_id: 29 }] },
  }),
]
