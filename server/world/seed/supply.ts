/*
 * Turns a compact script of supply cards into card and entry records. `seedSupply` reads it line
 * by line: a card line starts a card, an arrow puts the latest card in a group, and quote and
 * contact lines add to the latest entry, so the order of lines carries the relations. Ids are
 * positions in the script and times count back from `now`. server/world/supply.ts runs this
 * separately for the messages and for the entries and joins them by `entry_id`, so the result must
 * depend on nothing but the script and `now`.
 */
import { cardKinds, isCardKind } from '../cardKinds'
import type { Card, CardContent, Entry, Quote } from '../supply'
import { getTimeDaysAgo } from '../time'
import { FIRST_GENERATED_UID, uidByName } from './people'

/**
 * Cards with their entries, quotes and contacts:
 *
 *     询价 何以川｜GPU｜H100 80G SXM5｜2台｜八卡整机，上海交付
 *     → 8 3天前 09:05 30天 已编辑       an entry: group, time, validity, state if any
 *     → 8 165分钟前 30天                another entry, whose time has no clock
 *     报价 陈屿 214800 2 1天            a quote on it: price, quantity, delivery, remark if any
 *     联系 3                           number of users who contacted the owner
 *
 * A purchase ends with 现货 or 期货, a product with its price and other details.
 */
const script = `
  询价 何以川｜GPU｜H100 80G SXM5｜2台｜八卡整机，带三年原厂质保，上海或杭州交付，验机后当日付款
  → 8 3天前 09:05 30天 已编辑
  报价 陈屿 214800 2 1天
  报价 林晚舟 216000 2 3天
  报价 唐师傅数码 220000 1 5天
  → 8 165分钟前 30天
  → 12 2天前 14:30 30天
  → 12 1天前 08:50 7天 已关闭
  → 21 2天前 10:12 30天
  报价 肖明轩 217500 10 一周
  → 21 9天前 16:20 3天

  询价 何以川｜网卡｜ConnectX-7 400G 单口网卡｜16张｜
  → 8 240分钟前 3天

  询价 何以川｜CPU｜EPYC 9654｜8颗｜散片或盒装都收，要求同批次
  → 8 1天前 10:40 3天
  报价 叶青禾 23500 8 3天
  报价 徐朗 26000 8 现货
  → 12 1天前 10:41 3天

  询价 何以川｜内存｜DDR5 64G RECC 4800｜96条｜整箱，同批次，含税专票
  → 21 2天前 09:30 1周
  报价 林晚舟 1465 96 1天 可以先发两箱验货
  报价 沈亦辰 1480 48 3天
  → 8 2天前 09:31 1周
  报价 顾南 1472 96 3天

  询价 何以川｜硬盘｜U.2 7.68T 企业级固态｜40块｜通电时间 5000 小时以内
  → 21 1天前 15:20 1周
  报价 叶青禾 4790 40 现货

  询价 何以川｜GPU｜RTX 4090 24G｜24张｜涡轮，公司回收机优先
  → 9 1天前 11:32 5天
  报价 唐师傅数码 19600 12 现货 箱说全，支持当面烤机

  询价 何以川｜GPU｜A100 80G PCIe｜8张｜
  → 8 12天前 10:00 3天
  报价 陈屿 92000 8 5天

  询价 何以川｜CPU｜Xeon 8480+｜16颗｜全新盒装
  → 8 6天前 14:10 30天 已关闭

  询价 何以川｜网卡｜400G OSFP 光模块｜64个｜
  → 12 8天前 09:20 5天

  求购 何以川｜硬盘｜U.2 3.84T 企业级固态｜60块｜带序列号清单｜现货
  → 21 200分钟前 1周
  联系 4
  → 8 1天前 17:05 1周
  联系 2

  求购 何以川｜内存｜DDR4 32G RECC 3200｜128条｜｜现货
  → 21 5天前 10:15 3天

  商品 何以川｜GPU｜RTX 4090 24G 涡轮双宽｜40张｜公司淘汰机整批出，箱说全，支持当面压力测试｜17200 含税 专票 深圳 现货 拆新 质保 包邮
  → 8 118分钟前 1周 已编辑
  联系 6
  → 9 1天前 19:40 1周
  联系 2

  商品 何以川｜内存｜DDR5 96G RECC 5600｜64条｜多采了一批，未拆封｜2520 含税 专票 杭州 现货 全新
  → 21 2天前 11:00 1周
  联系 1

  询价 林晚舟｜GPU｜H100 80G SXM5｜2台｜带三年原厂质保，上海交付
  → 8 152分钟前 1周
  报价 陈屿 215000 2 1天

  求购 顾南｜内存｜DDR5 64G RECC 4800｜96条｜｜现货
  → 8 130分钟前 1周
  → 21 150分钟前 1周

  询价 徐朗｜CPU｜EPYC 9654｜8颗｜
  → 8 1天前 16:02 5天
  报价 叶青禾 23600 8 3天
  报价 何以川 23900 4 现货
  报价 沈亦辰 24200 8 5天

  商品 陈屿｜GPU｜H800 80G SXM5｜3台｜八卡整机，在保，可上门验机｜201500 含税 专票 上海 现货 全新 质保
  → 8 310分钟前 1周
  联系 9
  → 12 1天前 13:20 1周

  商品 林晚舟｜内存｜DDR5 64G RECC 4800｜480条｜整箱起订，上海仓自提或代发｜1480 含税 专票 上海 现货 全新 包邮
  → 21 47分钟前 1天
  → 8 280分钟前 3天

  商品 叶青禾｜硬盘｜U.2 7.68T 企业级固态｜60块｜读写正常，全部过检｜4850 含税 普票 杭州 现货 拆新
  → 21 300分钟前 3天
  → 8 420分钟前 3天
  → 15 1天前 09:00 3天

  商品 徐朗｜网卡｜ConnectX-7 400G 单口网卡｜40张｜｜11600 含税 专票 深圳 现货 全新 质保
  → 27 1天前 17:06 1周
  → 8 390分钟前 5天

  商品 唐师傅数码｜GPU｜RTX 3090 24G 拆机｜18张｜清灰换硅脂，跑过显存测试｜6100 未税 深圳 现货 拆新 包邮
  → 9 220分钟前 3天
  → 8 350分钟前 3天

  询价 沈亦辰｜内存｜DDR5 96G RECC 5600｜48条｜
  → 8 186分钟前 3天
  → 21 190分钟前 3天

  询价 江海平｜GPU｜H20 96G｜16台｜八卡整机，做租赁用，分两批交付
  → 8 262分钟前 1周
  报价 陈屿 98000 8 一个月
  → 12 1天前 20:33 1周

  询价 陆远山｜网卡｜400G OSFP 光模块｜128个｜兼容主流交换机
  → 8 330分钟前 1周
  报价 徐朗 4650 128 一周
  → 24 1天前 19:25 1周
  → 27 1天前 12:12 1周

  询价 周岩｜GPU｜RTX 4090 48G 涡轮双宽改版｜4张｜
  → 9 260分钟前 3天
  → 8 372分钟前 3天

  询价 程小满｜GPU｜RTX 5090 32G｜1张｜第一次买，求靠谱卖家
  → 8 402分钟前 1天
  报价 唐师傅数码 27500 1 现货

  询价 唐师傅数码｜CPU｜Xeon 6430｜20颗｜
  → 8 431分钟前 3天

  询价 叶青禾｜硬盘｜18T 企业级机械盘｜36块｜
  → 8 455分钟前 3天
  → 21 1天前 14:00 3天

  询价 顾南｜内存｜DDR4 64G RECC 3200｜64条｜拆机也收
  → 21 333分钟前 3天
  报价 林晚舟 860 64 3天

  求购 江海平｜GPU｜L40S 48G｜32张｜｜期货
  → 8 291分钟前 1周
  联系 3

  求购 沈亦辰｜内存｜DDR5 32G RECC 4800｜200条｜月底前要｜现货
  → 8 365分钟前 5天
  → 21 1天前 09:10 5天

  求购 程小满｜GPU｜RTX 4090D 24G｜1张｜｜现货
  → 8 440分钟前 1天

  求购 周岩｜GPU｜RTX 3090 24G 拆机｜10张｜坏卡也收，核心没修过的优先｜现货
  → 9 95分钟前 1周

  商品 陆远山｜CPU｜EPYC 9554｜12颗｜机房升级换下，测试正常｜15800 含税 普票 北京 现货 拆新
  → 8 410分钟前 1周
  → 24 2天前 10:00 1周

  商品 江海平｜GPU｜A100 80G PCIe｜16张｜租赁到期退回，可远程跑分｜91500 含税 专票 深圳 期货 拆新 质保
  → 8 448分钟前 1周

  商品 顾南｜内存｜DDR4 32G RECC 3200｜300条｜｜412 未税 杭州 现货 拆新
  → 21 1天前 18:00 3天
  → 8 470分钟前 3天

  商品 陈屿｜网卡｜ConnectX-6 100G 双口网卡｜24张｜｜3900 含税 专票 上海 现货 拆新
  → 8 480分钟前 3天
  → 27 2天前 15:40 3天

  询价 陈屿｜内存｜DDR5 64G RECC 4800｜1024条｜整机装配用，分批到货
  → 8 2天前 09:40 1周
  报价 林晚舟 1470 1024 一周
  → 12 2天前 09:41 1周

  询价 林晚舟｜硬盘｜M.2 1.92T 企业级固态｜100块｜
  → 8 3天前 11:00 1周

  询价 陆远山｜GPU｜H200 141G SXM｜4台｜液冷版优先
  → 8 4天前 10:30 30天
  报价 陈屿 266000 4 一个月
  → 24 4天前 10:31 30天

  商品 叶青禾｜CPU｜Xeon 8480+｜32颗｜｜14500 含税 专票 杭州 现货 全新
  → 8 3天前 15:30 1周
  → 15 3天前 15:31 1周

  商品 徐朗｜网卡｜400G OSFP 光模块｜200个｜｜4680 含税 专票 深圳 现货 全新 质保 包邮
  → 27 4天前 09:50 1周

  商品 唐师傅数码｜GPU｜T4 16G｜40张｜｜4350 未税 深圳 现货 拆新
  → 9 4天前 13:00 1周

  求购 陈屿｜CPU｜EPYC 9654｜64颗｜｜期货
  → 8 5天前 10:00 30天
  联系 5

  求购 林晚舟｜内存｜DDR5 96G RECC 5600｜256条｜｜现货
  → 21 3天前 16:00 5天

  商品 沈亦辰｜硬盘｜16T 企业级机械盘｜72块｜｜1900 含税 普票 上海 现货 拆新
  → 21 10天前 10:00 5天
  → 8 10天前 10:01 5天

  询价 江海平｜GPU｜H800 80G SXM5｜8台｜
  → 12 15天前 11:00 7天 已关闭

  商品 周岩｜GPU｜RTX 4080 SUPER 16G｜6张｜芯片级翻修，保三个月｜7600 未税 杭州 现货 拆新 质保
  → 9 7天前 09:30 5天

  求购 叶青禾｜硬盘｜18T 企业级机械盘｜20块｜｜现货
  → 15 6天前 17:30 7天 已关闭

  询价 徐朗｜网卡｜ConnectX-7 200G 双口网卡｜12张｜
  → 27 2天前 18:20 1周
  报价 陆远山 9800 12 3天

  商品 陆远山｜网卡｜ConnectX-6 100G 双口网卡｜48张｜机房改造换下｜3600 含税 普票 北京 现货 拆新
  → 24 1天前 21:00 1周

  询价 沈亦辰｜GPU｜L20 48G｜8张｜
  → 12 1天前 10:10 5天
  报价 江海平 29400 8 5天

  求购 江海平｜网卡｜ConnectX-7 400G 单口网卡｜32张｜｜现货
  → 27 1天前 08:40 5天
  联系 1

  商品 江海平｜GPU｜RTX 4090 24G｜64张｜租赁机退役，带服务器一起出更优惠｜18800 含税 专票 深圳 现货 拆新
  → 12 1天前 12:00 1周
  → 8 2天前 20:10 1周
`

/**
 * Gives `undefined` for a word that names no kind, which is how `seedSupply` tells card lines from
 * the others. The first word of a card line must therefore equal a `name` in `cardKinds` exactly.
 */
const findKind = (word: string) =>
  Object.keys(cardKinds)
    .filter(isCardKind)
    .find(kind => cardKinds[kind].name === word)
/** Other validities begin with their number of days. */
const daysByValidity: Record<string, number> = { '1周': 7 }
/**
 * In seconds, like the other times here.
 */
const HOUR = 3600

/**
 * Takes the fields after the owner's name. An inquiry has no fifth field, so `more` falls back to
 * an empty string. An empty description still needs its separator, or the details would move into
 * its place.
 */
function parseContent(kind: Card['kind'], [category, model, quantity, description, more = '']: string[]): CardContent {
  // Splitting an empty string gives one empty word. The filter removes it, so that a card without
  // details has an empty list.
  const details = more.split(' ').filter(Boolean)
  // Finds a detail by its value, so these words may come in any order, and one that is missing
  // becomes `''`. For `6100 未税 深圳 现货 拆新 包邮` the delivery is 现货 and the invoice is `''`.
  const findWord = (...options: string[]) => details.find(word => options.includes(word)) ?? ''
  const content = { category: category!, model: model!, quantity: quantity!, description: description!, delivery: findWord('现货', '期货') }
  // Kinds without a price label return here with no `price` key at all. `cardPayload` checks for
  // `undefined` to decide whether to send the price, tax and other product fields. For the
  // remaining kinds the price must be the first detail, because it is read by position.
  if (!cardKinds[kind].fieldLabels.price) return content
  return {
    ...content,
    price: details[0],
    tax: findWord('含税', '未税'),
    invoice: findWord('专票', '普票'),
    origin: findWord('上海', '杭州', '深圳', '北京'),
    condition: findWord('全新', '拆新'),
    services: details.filter(word => word === '质保' || word === '包邮'),
  }
}

/**
 * Accepts both forms of time in the script. `3天前` with `09:05` becomes that clock time three days
 * ago, while `165分钟前` becomes `now` minus 9900 seconds.
 */
function parseTimeAgo(day: string, clock: string, now: number) {
  // `parseInt` stops at the first character that isn't a digit, so the unit needn't be cut off.
  // `clock` is ignored here.
  if (day.endsWith('分钟前')) return now - Number.parseInt(day) * 60
  const [hour, minute] = clock.split(':').map(Number)
  return getTimeDaysAgo(now, Number.parseInt(day), hour!, minute!)
}

/** Creates cards and entries. Their messages are part of the groups' seed data. */
export function seedSupply(now: number) {
  // An entry refers to its card object, so both lists have to come from the same run.
  const cards: Card[] = []
  const entries: Omit<Entry, 'message'>[] = []
  // Counts across all entries rather than per entry, so that quote ids are unique in the whole
  // script.
  let lastQuote = 0

  // Blank lines only separate the cards for the reader. What a line belongs to depends on the
  // lines before it.
  for (const line of script
    .split('\n')
    .map(text => text.trim())
    .filter(Boolean)) {
    const [word, ...rest] = line.split(' ') as [string, ...string[]]
    const kind = findKind(word)
    if (kind) {
      // Cuts off the first word and its space, then splits at the wide bars. `rest` can't be used
      // here because models contain spaces: `H100 80G SXM5` has to stay one field.
      const [name, ...fields] = line.slice(word.length + 1).split('｜')
      // The id is the card's position, starting at 1, so a card inserted in the middle shifts the
      // ids of those after it. The owner must be a name in `uidByName`.
      cards.push({ card_id: cards.length + 1, kind, uid: uidByName.get(name!)!, content: parseContent(kind, fields) })
      continue
    }
    if (word === '→') {
      // The second word after the arrow tells the two forms of an entry apart.
      const hasNoClock = rest[1]!.endsWith('分钟前')
      // Puts an empty clock into the shorter form, so that validity and state have the same
      // positions in both. `8 165分钟前 30天` is read as group 8, `165分钟前`, no clock and `30天`, and
      // the state is `undefined`.
      const [group, day, clock, validity, state] = hasNoClock ? [rest[0], rest[1], '', ...rest.slice(2)] : rest
      const sent_at = parseTimeAgo(day!, clock!, now)
      // `30天` is parsed as 30. A validity in weeks needs a row in `daysByValidity`, since parsing
      // `1周` would give 1 instead of 7.
      const valid_days = daysByValidity[validity!] ?? Number.parseInt(validity!)
      const card = cards.at(-1)!
      // All entries of a card share one `content` object at first, so an edit meant for one group
      // has to replace `content` rather than change its fields. An edit is dated an hour after
      // sending, but no later than `now`, which matters for entries less than an hour old. An
      // entry sent 12 days ago and valid for 3 is already expired, without being closed.
      entries.push({
        entry_id: entries.length + 1,
        card,
        group_id: Number(group),
        uid: card.uid,
        content: card.content,
        revision: state === '已编辑' ? 2 : 1,
        isClosed: state === '已关闭',
        sent_at,
        valid_days,
        expires_at: sent_at + valid_days * 86_400,
        edited_at: state === '已编辑' ? Math.min(now, sent_at + HOUR) : undefined,
        quotes: [],
        contacts: new Set(),
      })
      continue
    }
    // Quotes and contacts belong to the entry directly above them, not to the card. Placed between
    // a card line and its first arrow, they would go to the previous card's entry.
    const entry = entries.at(-1)!
    // The first quote gets id 1 and is dated 540 seconds after its entry: 1 × 240 + 300. A contact
    // line sets the whole set, so a second one under the same entry would replace the first. An
    // unknown word throws, so that a typo doesn't silently lose data.
    if (word === '报价') entry.quotes.push(parseQuote(rest, ++lastQuote, entry.sent_at))
    else if (word === '联系') entry.contacts = createContacts(Number(rest[0]))
    else throw new Error(`Unknown line in the seed data: ${line}`)
  }
  // The entries still lack their `message`, which `supply` in server/world/supply.ts looks up by
  // `entry_id`.
  return { cards, entries }
}

/** Any users, as long as they differ. */
const createContacts = (count: number) => new Set(Array.from({ length: count }, (_, index) => FIRST_GENERATED_UID + index * 7))

/** Names of unknown users stand for the first generated one. A quote comes 5 to 21 minutes after its entry. */
const parseQuote = ([name, price, quantity, exchange_time, ...remark]: string[], id: number, publishedAt: number): Quote => ({
  id,
  uid: uidByName.get(name!) ?? FIRST_GENERATED_UID,
  price: price!,
  quantity: quantity!,
  exchange_time: exchange_time!,
  remark: remark.join(' '),
  created_at: publishedAt + (id % 5) * 240 + 300,
})

/** Legacy cards, still active, in group 8. `msn_type` 20: inquiry, 21: purchase, 22: product. */
export const legacyCardSeeds = [
  { post_id: 9001, msn_type: 20, uid: 13, daysAgo: 7, category: '内存', model: 'DDR4 64G RECC 3200', quantity: '200条', price: '' },
  { post_id: 9002, msn_type: 21, uid: 10, daysAgo: 6, category: '硬盘', model: 'U.2 3.84T 企业级固态', quantity: '24块', price: '2500' },
  { post_id: 9003, msn_type: 22, uid: 17, daysAgo: 6, category: 'CPU', model: 'EPYC 9554', quantity: '16颗', price: '16200' },
]
