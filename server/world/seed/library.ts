/*
 * Holds the content of the document library: its category tabs, the page texts and a compact table
 * of documents. `seedDocuments` expands each table row into a full record, starting from a free
 * document and letting the row's last element override that. A row's category number is both an id
 * in `documentCategories` and a key of `chapters`, so a new category needs an entry in both. Row
 * positions determine ids and ages, and `seedReaders` refers to documents by those ids.
 */
import type { LibraryDocument } from '../library'

/** In the order of the tabs. The first three are marked as hot. */
export const documentCategories = [
  { id: 1, cate_name: 'GPU 选型', overview: '跑分与功耗对照 附三种整机配置', pic: '/art/goods-gpu.svg' },
  { id: 2, cate_name: '机房建设', overview: '从选址到验收的 全部表格与图纸', pic: '/art/goods-server.svg' },
  { id: 3, cate_name: '验货维修', overview: '收货不踩坑只要 这一份清单', pic: '/art/goods-desk.svg' },
  { id: 4, cate_name: '合同范本', overview: '', pic: '' },
  { id: 5, cate_name: '行情月报', overview: '', pic: '' },
]

/**
 * These four codes go into the `type` of a document. The table types them as plain numbers and
 * `seedDocuments` casts them, so the compiler won't notice a code that `LibraryDocument` doesn't
 * allow.
 */
const PPT = 2
export const DOC = 3
const PDF = 4
export const XLS = 5

/** Texts of the pages by category, with heading and lines. */
export const chapters: Readonly<Record<number, readonly (readonly [heading: string, ...lines: string[]])[]>> = {
  1: [
    [
      '三种配置，差在哪',
      'H100 SXM5　八卡 218.6 万　整机功耗 10.2 kW',
      'H100 PCIe　八卡 164.2 万　整机功耗 6.4 kW',
      'A100 PCIe　八卡 92.4 万　整机功耗 5.1 kW',
    ],
    ['按任务选卡', '大模型训练：优先看互联带宽与显存容量', '推理服务：优先看每瓦吞吐与单卡价格', '图形渲染：优先看单精度与驱动支持'],
    ['电源与散热', '按满载功耗的 1.2 倍配置电源', '进风温度不高于 27℃，出风侧留 1 米通道', '风冷整机单柜不超过两台，其余考虑液冷'],
    ['报价要写清的事', '型号、成色、数量与序列号', '含税与否、质保年限与上门范围', '交期以到货日计，逾期如何处理'],
  ],
  2: [
    ['管路与接头', '保压 0.6 MPa，三十分钟压降不超过 0.01 MPa', '快接头逐个插拔十次，无滴漏', '软管弯曲半径不小于外径的五倍'],
    ['漏液检测', '检测绳沿管路底部铺设，每柜单独告警', '模拟滴水，十秒内触发声光提示', '告警后能够自动关闭该柜的阀门'],
    ['冷板与温差', '满载一小时，进出液温差不超过 10℃', '同一整机内各卡温差不超过 5℃', '记录流量、温度与功耗，每十分钟一次'],
    ['电力与接地', '双路市电切换时间不超过 10 毫秒', '机柜接地电阻小于 1 欧姆', '每相负载偏差不超过一成'],
  ],
  3: [
    ['开箱检查', '外箱无破损，震动标签未变色', '核对型号、序列号与装箱单', '拍下六个面与接口的照片'],
    ['上电与识别', '驱动版本与固件版本写入记录', '全部显卡均被识别，链路宽度正确', '查看 ECC 计数，非零时单独标注'],
    ['烤机', '满载两小时，核心温度不超过 83℃', '显存测试三轮，无坏点', '风扇转速随温度变化，无异响'],
  ],
  4: [
    ['租期与费用', '租金按自然月计算，不足一月按日折算', '押金为一个月租金，归还后七日内退回', '电费与带宽是否包含，应单独列明'],
    ['宕机与赔付', '每月可用时间不低于 99.5%', '超出部分按小时折算，从下月租金扣除', '计划内维护提前 48 小时通知'],
    ['数据与归还', '归还前由承租方备份数据', '出租方清除全部存储，并出具证明', '设备损坏按照折旧后的价格赔偿'],
  ],
  5: [
    ['本月行情', '整机指数 218,600，环比上涨 0.60%', '内存指数 1,480，环比下跌 1.20%', '企业级硬盘价格平稳，交期延长一周'],
    ['成交观察', '华东现货成交最多，占全国四成', '二手 4090 询价增加，成交价小幅回落', '八卡整机以租代买的需求增多'],
    ['下月看点', '新一批整机预计中旬到港', '内存原厂调价可能继续传导', '月底前开票需求集中，请提前安排'],
  ],
}

/**
 * The five numbers in the middle have the same type, so swapping two of them, such as type and
 * category, still compiles. `more` can set any field of the finished record, including the price
 * and the flags.
 */
type DocumentSeed = [
  title: string,
  overview: string,
  type: number,
  category: number,
  pages: number,
  viewnum: number,
  favoriteCount: number,
  more?: Partial<LibraryDocument>,
]

/** For documents that are sold. Prices in cents. `cost_type` 3 has a discount for members, 4 has none. */
const createPrice = (price: number, memberPrice?: number): Partial<LibraryDocument> => ({
  cost_type: memberPrice ? 3 : 4,
  cents: price,
  memberCents: memberPrice ?? price,
})
/** Only members may read the whole document. */
const forMembers: Partial<LibraryDocument> = { cost_type: 2 }
/**
 * This and the other shared fragments are either passed as they are or spread into a larger
 * object. They set different fields, so a row can combine them, as the last one does with
 * `forMembers` and `productDocumentation`.
 */
const official: Partial<LibraryDocument> = { is_official: true }
const productDocumentation: Partial<LibraryDocument> = { is_product: true }

/**
 * Append new rows at the end. Inserting one earlier shifts the ids after it, and the lists in
 * `seedReaders` would then point to other documents: the bought id 13, for example, is the priced
 * comparison of H100 and A100.
 */
const documentSeeds: DocumentSeed[] = [
  [
    '八卡整机选型与报价对照',
    '从功耗、交期和质保三个角度比较三种主流配置，附华东现货价',
    PPT,
    1,
    32,
    1204,
    36,
    { ...createPrice(990, 790), cover: 'selection' },
  ],
  [
    '液冷机房改造验收清单（2026 版）',
    '管路保压、漏液检测、冷板温差，共 48 项，可直接打印',
    PDF,
    2,
    12,
    862,
    51,
    { ...official, cover: 'liquid' },
  ],
  ['二手显卡收货验机记录表', '按序列号登记烤机温度、显存坏点与风扇转速', XLS, 3, 3, 2318, 127, { cover: 'inspection' }],
  ['GPU 租赁合同范本与条款说明', '押金、宕机赔付和数据清除条款的常见写法', DOC, 4, 9, 574, 22, { ...official, cover: 'contract' }],
  ['DDR5 服务器内存兼容名单', '十二个主板型号的实测结果', PDF, 1, 6, 431, 18, productDocumentation],
  ['八卡整机上架与走线规范', '机柜承重、电源相序与线缆标签，附照片', PDF, 2, 24, 1986, 204, { ...forMembers, cover: 'plan' }],
  ['整机质保与返修流程说明', '报修时要准备的序列号、日志和照片', PDF, 3, 5, 742, 33, official],
  ['八卡整机噪音与散热实测', '四种风扇曲线，满载与待机各测一小时', PDF, 1, 8, 655, 29],
  ['整机运输包装要求', '木箱、减震和签收检查', PDF, 3, 4, 418, 12],
  ['整机报价单填写说明', '含税、质保与交期三栏怎么写', PDF, 4, 2, 377, 9, official],
  ['六月算力硬件行情月报', '整机、内存与硬盘的价格走势和成交观察', PPT, 5, 18, 1533, 88, { ...createPrice(1990), cover: 'market' }],
  ['五月算力硬件行情月报', '整机、内存与硬盘的价格走势和成交观察', PPT, 5, 16, 1207, 61, { ...forMembers, cover: 'market' }],
  ['H100 与 A100 推理吞吐对比', '六种模型、三种批量，附测试脚本说明', PPT, 1, 14, 968, 74, createPrice(690, 490)],
  ['企业级硬盘通电时间解读', '从 SMART 数据判断剩余寿命', PDF, 3, 7, 812, 45, productDocumentation],
  ['400G 光模块选型手册', '速率、距离与接口对照，附线缆清单', PDF, 1, 11, 506, 27, productDocumentation],
  ['小型机房电力测算表', '输入设备清单，得到电源与空调容量', XLS, 2, 4, 1120, 96],
  ['机房搬迁任务表', '按小时排好的拆装、运输和复测', XLS, 2, 3, 389, 15],
  ['二手设备买卖合同范本', '验收、质保与发票条款', DOC, 4, 6, 934, 58, official],
  ['算力托管服务协议说明', '责任划分与常见争议', DOC, 4, 10, 265, 8],
  ['液冷整机日常维护手册', '换液周期、水质指标与备件清单', PDF, 2, 15, 347, 19, { ...forMembers, ...productDocumentation }],
]

/**
 * The first document is 5 days old and each later one 6 days older, so the twentieth is 119 days
 * old. Downloads are derived from the other counts: 1204 views and 36 favourites give 437. `more`
 * has to be spread last, because it replaces the defaults above it: `createPrice(990, 790)` turns
 * `cost_type` 1 into 3 and sets both prices. Rows without it remain free.
 */
export const seedDocuments = (now: number): LibraryDocument[] =>
  documentSeeds.map(([title, overview, type, category, pages, viewnum, favoriteCount, more], index) => ({
    id: index + 1,
    title,
    overview,
    type: type as LibraryDocument['type'],
    category,
    pages,
    viewnum,
    favoriteCount,
    downloads: Math.round(viewnum / 3 + favoriteCount),
    created_at: now - (5 + index * 6) * 86400,
    cost_type: 1, // free for all signed-in users
    cents: 0,
    memberCents: 0,
    ...more,
  }))

/** Ids of the documents that 何以川 (user 7) has marked as favourites, downloaded, viewed and bought, newest first. */
export const seedReaders = [{ uid: 7, favorites: [2, 4, 16], downloads: [3, 18], viewed: [4, 16, 2, 3, 1], bought: [13] }]
