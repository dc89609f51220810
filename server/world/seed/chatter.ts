import { getTimeDaysAgo } from '../time'
import type { Draft } from './script'

/** Conversations between two traders. A slash separates their messages. */
const dialogues = {
  machines: [
    '求 {machine} {few} 台，要能开专票的，有货的老板报个价/上海仓有现货，含税，私你了/收到，谢谢',
    '{machine} 现在什么行情？/比上周涨了一点，货不多/那我今天先定两台',
    '出 {machine} {few} 台，在保，可以上门验机/电源是双路的吗？/四电源，2+2 冗余/好，下午过去看',
    '有没有能租 {machine} 的，三个月起/我这边杭州机房有，按月结/带宽怎么算？/100M 独享含在里面，私聊发你报价单',
    '{machine} 到货了，今天能发/顺丰还是专线？/专线，打木架，保价',
  ],
  memory: [
    '收 {memory} {many} 条，要同批次/我有 64 条，剩下的明天凑齐/行，凑齐一起发',
    '{memory} 今天什么价？/整箱 {price}，散条贵 20/整箱留我两箱',
    '{memory} 拆机 {many} 条，全部跑过测试，有报告/报告发我看一下/发你私聊了，错误数为零',
    '请教一下，{memory} 和 4800 的能混插吗？/能亮机，会降频，生产环境别这么干/明白了，谢谢老哥',
    '内存又要涨了，工厂通知下月调价/存货还够，老客户按原价/感谢，我这边先要 {many} 条',
  ],
  cards: [
    '{card} 跑满载温度 88 度正常吗？/涡轮卡算正常，换个硅脂能降五六度/好，周末拆开看看',
    '{card} 不亮机，供电有短路，能修吗？/大概率是 MOS 烧了，寄过来检测，修不好不收费/地址发我一下/私你了，外箱写上单号',
    '出 {card} {few} 张，箱说全，支持当面测试/烤机多久？/随便烤，半小时起步',
    '{card} 风扇异响，有配件吗？/有原装拆机的，{few} 把起发/要 {few} 把，怎么付？/走平台下单就行',
    '收 {card} 坏卡，核心没修过的优先/花屏的收吗？/收，发照片和序列号给我',
  ],
  parts: [
    '{part} 有现货吗？急用/深圳有 {few} 个，今天能发/发，地址私你',
    '{part} 现在交期多久？/四周左右，比上个月快了/那先订 {many} 个',
    '{part} 有没有质保三年的？/全新的都是三年，二手给一年店保/要全新的，报个含税价',
    '机房夜里断网，查了半天是光模块坏了/备件一定要留两个/吃一堑长一智',
  ],
  // Everyday talk about deliveries, invoices and visits.
  everyday: [
    '早，今天谁在仓库？/我在，下午四点前都可以提货',
    '月底了，开票的抓紧，二十五号之后算下个月/收到',
    '快递今天有点慢，上海中转站爆仓了/难怪，我的货昨天就该到/再等等，晚上应该能更新',
    '周末有人去看机房吗？可以拼车/算我一个/我也去，几点出发？/九点，高铁站集合',
  ],
}

const wordsByPlaceholder: Record<string, string[]> = {
  machine: ['H100 八卡整机', 'H800 八卡整机', 'A100 80G 八卡整机', '4090 八卡准系统', 'L40S 四卡服务器'],
  memory: ['DDR5 64G RECC 4800', 'DDR5 96G 5600', 'DDR4 64G 3200', 'DDR4 32G 2933'],
  card: ['RTX 4090 24G 涡轮', 'RTX 3090', 'A6000', 'RTX 5090', 'L40S'],
  part: ['ConnectX-7 400G 单口网卡', '200G 光模块', '3.84T U.2 硬盘', '7.68T 企业级固态', '至强 8480+'],
  few: ['2', '3', '4', '6', '8'],
  many: ['32', '48', '64', '96', '128'],
  price: ['1480', '1505', '1520', '1460', '1550'],
}

export type Topic = keyof typeof dialogues

interface Chatter {
  topics: Topic[]
  count: number
  /** The oldest messages are from this many days ago, the newest from the day before yesterday. */
  days: number
  uids: number[]
  now: number
}

/** Generates messages. The result is the same on every start. */
export function makeChatter({ topics, count, days, uids, now }: Chatter) {
  const pick = createPicker(count) // any seed will do, as long as it stays the same
  const matchingDialogues = topics.flatMap(topic => dialogues[topic])
  const perDay = Math.ceil(count / (days - 1))
  const drafts: Draft[] = []
  while (drafts.length < count) {
    const chosenWords: Record<string, string> = {}
    const dialogue = pick(matchingDialogues).replaceAll(
      /\{(\w+)\}/g,
      (_, placeholder: string) => (chosenWords[placeholder] ??= pick(wordsByPlaceholder[placeholder]!)),
    )
    const firstAuthor = pick(uids)
    const secondAuthor = uids[(uids.indexOf(firstAuthor) + 1) % uids.length]!
    const daysAgo = days - Math.floor(drafts.length / perDay)
    // Each day's messages are spread over twelve hours.
    let send_time = getTimeDaysAgo(now, daysAgo, 8, 30) + Math.floor(((drafts.length % perDay) / perDay) * 43_200)
    for (const [index, msn] of dialogue.split('/').entries()) {
      drafts.push({ uid: index % 2 ? secondAuthor : firstAuthor, msn, msn_type: 1 /* text */, send_time })
      send_time += pick([18, 35, 50, 110])
    }
  }
  return drafts.slice(0, count)
}

/** A pseudorandom generator with a fixed seed. */
function createPicker(seed: number) {
  let state = seed
  return <Option>(options: readonly Option[]) => {
    state = (state * 48_271) % 2_147_483_647
    return options[state % options.length]!
  }
}
