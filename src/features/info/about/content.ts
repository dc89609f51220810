export const figures = [
  { value: '1,300+', label: '上架 SKU' },
  { value: '10,000+', label: '注册用户' },
  { value: '8,000+', label: '日均 PV' },
  { value: '1,500万+', label: '全站视频播放量' },
]

export const introduction = [
  'Orvane 由 Orvane（杭州）科技有限公司运营，专注 AI 算力硬件的流通与服务。我们把询价、行情、交易和售后放在一处，让采购更快、报价有据。',
  '团队来自数据中心、服务器制造和电商平台，在杭州余杭设有检测仓，对自营与二手设备逐件检测、登记序列号。',
  '子公司负责算力租赁与设备维修，在上海、深圳设有服务点，为客户提供从选型、交付到运维的长期支持。',
]

export const businesses = [
  { title: '垂直商城运营', desc: '服务器、显卡、内存、存储与网络设备，按型号与参数找货。', picture: '/art/goods-server-gpu.svg' },
  { title: '供需信息发布', desc: '询价、求购和现货一键发布到行业群聊，当天收到报价。', picture: '/art/goods-gpu2.svg' },
  { title: '商家入驻服务', desc: '独立店铺、商品管理与客服工具，帮助商家长期经营。', picture: '/art/photo-office.svg' },
  { title: '自营与合作服务', desc: '自营现货入库检测，合作伙伴提供租赁、维修与回收。', picture: '/art/photo-warehouse.svg' },
  { title: 'AI 产业生态建设', desc: '行情指数、技术文档与行业活动，连接上下游的从业者。', picture: '/art/photo-fair.svg' },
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

export const certificates = [
  { title: '营业执照', picture: '/art/document-licence.svg' },
  { title: '营业执照', picture: '/art/document-licence.svg' },
  { title: '国际顶级域名证书', picture: '/art/document-permit.svg' },
  { title: '增值电信业务经营许可证', picture: '/art/document-permit.svg' },
]

export const partners = '鼎新智算 海岚存储 澄越网络 唐师傅数码 以川智算 川行算力 禾光数据 岳麓机房 恒砚电源 松间液冷 远舟物流 青屿光模块 星野整机 南岭租赁 云岫云计算 白鹭检测 长亭集成 晴川回收'.split(' ')

export const activities = [
  { title: '2025 AI算力产业技术应用峰会', desc: '与三百位同行交流集群选型与推理成本。', picture: '/art/photo-fair.svg' },
  { title: '2025 液冷改造开放日', desc: '走进机房，看一次完整的管路改造。', picture: '/art/photo-liquid.svg' },
  { title: '2024 服务器拆解公开课', desc: '现场拆解八卡整机，讲清每个部件。', picture: '/art/photo-teardown.svg' },
  { title: '2024 数据中心运维沙龙', desc: '分享夜间值守与故障处理的经验。', picture: '/art/photo-night.svg' },
  { title: '2023 二手设备流通论坛', desc: '讨论检测标准与残值评估方法。', picture: '/art/photo-packing.svg' },
  { title: '2023 显卡性能测试挑战赛', desc: '用同一套方法比较十二款显卡。', picture: '/art/photo-benchmark.svg' },
]

export function cutIntoPages<Item>(items: readonly Item[], size: number) {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, page) => items.slice(page * size, (page + 1) * size))
}
