/**
 * Texts of the page 关于我们. Those from the environment have one entry in each line, with "|" between its columns.
 * Only the partners are separated by commas.
 */

const readLines = (text: string) =>
  text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)
const readColumns = (line: string) => line.split('|').map(column => column.trim())

export const merchantCount = '500+'

export const keyNumbers = [
  { value: '1,300+', label: '上架 SKU' },
  { value: '10,000+', label: '注册用户' },
  { value: '8,000+', label: '日均 PV' },
  { value: '1,500万+', label: '全站视频播放量' },
]

export const introduction = readLines(import.meta.env.VITE_ABOUT_STORY)

export const businesses = [
  {
    title: '垂直商城运营',
    desc: '服务器、显卡、内存、存储与网络设备，按型号与参数找货。',
    picture: '/art/goods-server-gpu.svg',
  },
  { title: '供需信息发布', desc: '询价、求购和现货一键发布到行业群聊，当天收到报价。', picture: '/art/goods-gpu2.svg' },
  { title: '商家入驻服务', desc: '独立店铺、商品管理与客服工具，帮助商家长期经营。', picture: '/art/photo-office.svg' },
  {
    title: '自营与合作服务',
    desc: '自营现货入库检测，合作伙伴提供租赁、维修与回收。',
    picture: '/art/photo-warehouse.svg',
  },
  {
    title: 'AI 产业生态建设',
    desc: '行情指数、技术文档与行业活动，连接上下游的从业者。',
    picture: '/art/photo-fair.svg',
  },
]

export const abilities = [
  { title: '多端访问架构', desc: 'APP、小程序与网页同步，随时随地处理询价。' },
  { title: '独立店铺后台', desc: '商品、订单、客服和数据集中管理。' },
  { title: '供需信息发布', desc: '标准化的询价单与报价单，信息不遗漏。' },
  { title: '安全与技术保障', desc: '资质审核、加密传输与全程留痕。' },
]

export const values = [
  { title: '对买家', desc: '货源透明、报价可比、售后有人负责。' },
  { title: '对商家', desc: '客户精准、获客成本低、能力被看见。' },
  { title: '对行业', desc: '让价格公开、流通加快、资源用得更好。' },
]

export const certificates = readLines(import.meta.env.VITE_ABOUT_CERTIFICATES).map(line => {
  const [title = '', picture = ''] = readColumns(line)
  return { title, picture }
})

export const partners = import.meta.env.VITE_ABOUT_PARTNERS.split(/[,，]/)
  .map(name => name.trim())
  .filter(Boolean)

export const activities = readLines(import.meta.env.VITE_ABOUT_EVENTS).map(line => {
  const [title = '', desc = '', picture = ''] = readColumns(line)
  return { title, desc, picture }
})
