/*
 * Builds the starting chat data: groups, private and shop conversations, shops, quick replies and
 * group tags, all from the literal tables and scripts below. `seedChats` walks the tables in order
 * and draws message ids from one shared counter, so each chat owns an unbroken block of ids.
 * Scripts are read at once, while a group's generated messages wait until its `messages` is first
 * read; only their ids are reserved beforehand. Read marks are derived from those id blocks, so
 * they need no messages to exist. Times are computed back from `now`, in seconds.
 */
import type { GroupTag } from '@/api/groups'
import type { Chat, Conversation, Merchant, Message, QuickReply } from '../chats'
import { newMember, newProfile } from '../groups'
import type { Group, Member } from '../groups'
import { seedCardMessages } from '../supply'
import { makeChatter } from './chatter'
import type { Topic } from './chatter'
import { DEMO_UID, FIRST_GENERATED_UID } from './people'
import { readScript } from './script'
import type { Draft } from './script'

interface GroupSeed {
  /**
   * Also serves as the id of the announcement and shifts the range of generated members, so
   * changing it changes who is in the group.
   */
  id: number
  /** The public number, by which users find the group. */
  number: string
  name: string
  intro: string
  /** Number of members. */
  size: number
  /** Ids of the users in `people.ts`. */
  owner: number
  admins?: number[]
  /** Besides the owner and admins. Generated users fill the rest. */
  members: number[]
  tags: string[]
  needsApproval?: boolean
  isFull?: true
  announcement?: string
  /** Generated messages: their topics, their number, and the number of days that they are spread over. */
  chatter: { topics: Topic[]; count: number; days: number }
  /**
   * Handwritten messages, one per line: a time relative to now, the author's name, then text or a
   * bracketed item such as an image.
   */
  script: string
  /** Number of unread messages for 何以川. */
  unread?: number
}

interface ConversationSeed {
  /** Both users, or the customer of a shop. */
  uids: number[]
  /**
   * Left out for a chat between two users. 0 is a real shop id here, so compare with undefined
   * instead of testing for truthiness.
   */
  mer_id?: number
  script: string
  unread?: number
}

/**
 * The order matters: message ids and tag ids are both handed out from top to bottom, so a group
 * inserted in the middle renumbers those after it.
 */
const groupSeeds: GroupSeed[] = [
  {
    id: 8,
    number: '820486',
    name: '华东算力现货交流群',
    intro: '整机、显卡、内存当日现货互通有无',
    size: 486,
    owner: 9,
    admins: [8, 16],
    members: [7, 10, 11, 12, 13, 14, 15, 17, 18],
    tags: ['GPU整机', '现货', '长三角', '企业实名', '可开专票'],
    announcement: '本周六机房停电检修，现货自提请提前一天预约。',
    chatter: { topics: ['machines', 'memory', 'everyday'], count: 640, days: 28 },
    unread: 6,
    script: `
    6天前 09:04 陈屿：上海仓新到一批整机，今天开始排队验机，先到先看
    6天前 09:11 何以川：给我留两台，周四让同事过去
    6天前 09:12 陈屿：好，写你名字了
    3天前 14:20 顾南：求购 DDR5 64G，RECC 4800，96 条，有的老板报一下
    3天前 14:26 林晚舟：我这边能出 96 条同批次，含税，要的话今天打包
    3天前 14:27 顾南：要，私你
    2天前 10:02 江海平：有人用过液冷的八卡整机吗？噪音怎么样
    2天前 10:09 陆远山：自建机房第三个月，改造后电费降了两成，噪音小很多
    2天前 10:10 江海平：两成可以啊，回头去你那边看看
    95分钟前 何以川：上周那批到仓了吗？
    92分钟前 陈屿：[图片 /art/photo-boxes.svg]
    91分钟前 陈屿：刚卸完车，箱子都在这
    88分钟前 何以川：收到，我让仓库下午去验货
    41分钟前 林晚舟：内存明天到一批 5600 的，96G 单条，数量不多
    36分钟前 徐朗：400G 网卡交期缩短到四周了，要订的抓紧
    30分钟前 沈亦辰：内存我要，先留 48 条
    12分钟前 陈屿：@何以川 整机你那两台要不要一起开票？
    11分钟前 程小满：请问新人怎么报名验机呀
    3分钟前 陈屿：H100 八卡整机上海现货两台，含税可开专票`,
  },
  {
    id: 9,
    number: '213213',
    name: '显卡维修与回收互助',
    intro: '修卡、收卡、配件互助，报价请写清型号和故障',
    size: 213,
    owner: 11,
    admins: [7],
    members: [14, 15, 10, 12],
    tags: ['显卡', '维修', '回收'],
    needsApproval: true,
    chatter: { topics: ['cards', 'everyday'], count: 320, days: 28 },
    unread: 3,
    script: `
    2天前 16:40 唐师傅数码：谁有 3090 的供电板料？急
    2天前 16:52 周岩：有两块拆机的，明天带给你
    1天前 11:15 何以川：手上有四张 4090 要清灰换硅脂，周师傅方便吗
    1天前 11:18 周岩：方便，送来就行，当天能取
    1天前 11:20 何以川：好，下午让人送过去
    1天前 15:48 程小满：我的卡开机花屏，是显存坏了吗？
    1天前 15:56 周岩：先跑一下显存测试，错误集中在一颗就能换
    1天前 16:05 周岩：[图片 /art/photo-bench.svg]`,
  },
  {
    id: 12,
    number: '88',
    name: '算力群',
    intro: '算力租赁与整机拼单，来了就是朋友',
    size: 35,
    owner: 7,
    admins: [18],
    members: [8, 9, 13, 16],
    tags: ['算力租赁', '拼单'],
    chatter: { topics: ['machines', 'everyday'], count: 90, days: 21 },
    script: `
    1天前 20:31 江海平：下周有一批卡时要释放，按 1.9 一卡时，有需要的说一声
    1天前 20:35 何以川：先给我留 2000 卡时`,
  },
  {
    id: 15,
    number: '150003',
    name: '杭州机房拼车',
    intro: '',
    size: 3,
    owner: 17,
    members: [7, 11],
    tags: [],
    chatter: { topics: ['everyday'], count: 12, days: 14 },
    script: `
    4天前 18:10 叶青禾：明天早上八点，老地方集合
    4天前 18:12 周岩：好的
    4天前 18:15 何以川：收到，我带两箱内存过去`,
  },
  {
    id: 21,
    number: '640128',
    name: '内存硬盘行情播报',
    intro: '每天报价，只谈内存和硬盘',
    size: 128,
    owner: 8,
    admins: [17],
    members: [7, 10, 13, 14],
    tags: ['内存', '硬盘', '每日报价'],
    chatter: { topics: ['memory', 'parts'], count: 9999, days: 120 },
    script: `
    47分钟前 林晚舟：今日报价：DDR5 64G 4800 整箱 1480，DDR4 64G 3200 整箱 690，3.84T U.2 2150`,
  },
  {
    id: 24,
    number: '240064',
    name: '液冷与机房运维圈',
    intro: '聊液冷改造、配电和运维，进群请说明公司',
    size: 64,
    owner: 16,
    members: [9, 18],
    tags: ['机房', '液冷', '运维'],
    needsApproval: true,
    chatter: { topics: ['parts', 'everyday'], count: 120, days: 28 },
    script: `
    1天前 19:20 陆远山：液冷改造的电费对比表整理好了，需要的找我要`,
  },
  {
    id: 27,
    number: '400052',
    name: '网络互联采购群',
    intro: '网卡、光模块、交换机，深圳香港现货',
    size: 52,
    owner: 12,
    members: [9, 16, 18],
    tags: ['网卡', '光模块', '深圳'],
    isFull: true,
    chatter: { topics: ['parts'], count: 150, days: 28 },
    script: `
    1天前 17:05 徐朗：ConnectX-7 单口今天到 40 片，深圳自提`,
  },
]

const privateChats: ConversationSeed[] = [
  {
    uids: [7, 8],
    unread: 2,
    script: `
    9天前 10:12 何以川：晚舟，DDR5 64G 现在什么价？要 96 条
    9天前 10:20 林晚舟：整箱 1480，96 条可以给到 1465，含税
    9天前 10:22 何以川：好，这周内定
    3天前 18:42 林晚舟：上次说的 4090 还有几张？
    3天前 18:44 何以川：还有 4 张，都是双风扇
    3天前 18:44 何以川：[二手 {"id":112,"uid":7,"title":"RTX 4090 24G 双风扇，公司淘汰机，箱说全","main_img":"/art/goods-gpu2.svg","price":"17200","quality":3,"situation":1}]
    3天前 18:51 林晚舟：[商品 16]
    2天前 15:02 何以川：内存就按上次说的价，麻烦出个合同
    2天前 15:10 林晚舟：没问题，抬头还是川行算力吗？
    2天前 15:11 何以川：对，税号没变
    52分钟前 何以川：合同今天能发吗？财务在等
    21分钟前 林晚舟：在走流程了
    20分钟前 林晚舟：好的，合同我下午发您邮箱，麻烦核对一下开票信息`,
  },
  {
    uids: [7, 12],
    script: `
    5天前 11:02 徐朗：何总，400G 网卡的报价单发您了，含三年质保
    5天前 11:30 何以川：报价单收到了[emoji:em-tlj-53]`,
  },
  {
    uids: [7, 9],
    script: `
    6天前 09:20 何以川：两台整机的序列号发我一下，入库要用
    6天前 09:34 陈屿：[图片 /art/photo-aisle.svg]
    6天前 09:35 陈屿：机柜第三排，标签都贴好了
    6天前 09:40 何以川：辛苦[emoji:em-tlj-44]`,
  },
  {
    uids: [7, 13],
    script: `
    12天前 16:48 沈亦辰：你好，群里看到你在收内存，我这边每个月也要，能不能一起拿货？
    12天前 17:05 何以川：可以，量大价格好谈，月底碰一下`,
  },
  {
    uids: [8, 10],
    script: `
    3天前 14:28 顾南：林姐，96 条我全要，今天能发吗？
    3天前 14:40 林晚舟：能，下午三点前付款，晚上发车`,
  },
]

const merchants: Merchant[] = [
  { mer_id: 0, mer_name: '官方客服', mer_avatar: '', staff: [] },
  { mer_id: 1, mer_name: 'Orvane 算力自营店', mer_avatar: '/icon.svg', staff: [] },
  { mer_id: 3, mer_name: '鼎新智算服务器专营店', mer_avatar: '/art/shop-ding.svg', staff: [9] },
  { mer_id: 5, mer_name: '唐师傅数码', mer_avatar: '/art/avatar-tang.webp', staff: [14] },
  { mer_id: 6, mer_name: '海岚企业存储专卖店', mer_avatar: '/art/shop-hai.svg', staff: [] },
  { mer_id: 7, mer_name: '以川智算服务器专营店', mer_avatar: '/art/shop-chuan.svg', staff: [] },
  { mer_id: 8, mer_name: '澄越网络与机房配套', mer_avatar: '/art/shop-cheng.svg', staff: [] },
]

const merchantChats: ConversationSeed[] = [
  {
    uids: [7],
    mer_id: 3,
    script: `
    3天前 10:30 何以川：你好，订单什么时候发货？要赶周末上架
    3天前 10:34 客服：您好，整机在做出厂测试，明天安排发货
    1天前 18:42 客服：您的订单已发货，请注意查收`,
  },
  {
    uids: [7],
    mer_id: 0,
    script: `
    15天前 09:30 客服：您好，欢迎使用 Orvane，有问题可以随时在这里留言
    15天前 09:41 何以川：企业认证要几天？
    15天前 09:44 客服：资料齐全的话一个工作日内完成`,
  },
]

export const seedQuickReplies = (): QuickReply[] =>
  ['现货当天可发', '含税可开专票', '麻烦发下收货地址和联系人'].map((content, index) => ({
    reply_id: index + 1,
    uid: DEMO_UID,
    content,
    sort: 100,
    status: 1,
  }))

/** All conversations. Messages of a group are generated on first use. */
export function seedChats(now: number) {
  // One sequence serves all chats, so a `log_id` is unique across them. Ids follow time only
  // within a chat: a later group has higher ids even where its messages are older.
  let lastLogId = 0
  /** Reserves ids for messages, and returns the last id before them. */
  const reserveIds = (count: number) => {
    const lastIdBefore = lastLogId
    lastLogId += count
    return lastIdBefore
  }

  const tags = seedGroupTags()
  const groups = new Map<number, Group>()
  for (const seed of groupSeeds) {
    const members = createMembers(seed, now)
    // Only these write the generated messages.
    const authorIds = [...members.keys()].filter(uid => uid !== DEMO_UID).slice(0, 40)
    // Read before the ids are reserved, because the size of the block depends on how many messages
    // this yields.
    const script = [...readScript(seed.script, now), ...seedCardMessages(seed.id, now)]
    // The block relies on `makeChatter` returning exactly `count` drafts. More would run into the
    // ids of the next chat, and fewer would leave the read marks past the last message.
    const lastIdBefore = reserveIds(seed.chatter.count + script.length)
    const group: Group = {
      profile: profileOf(seed, members, tags),
      members,
      // The first read replaces this getter with a plain property holding the array, so later
      // reads get the same array and messages added to it stay. Spreading or serializing a group
      // also triggers the generation. The new property isn't writable: change the array itself,
      // don't assign another.
      get messages() {
        const messages = numberMessages([...makeChatter({ ...seed.chatter, uids: authorIds, now }), ...script], lastIdBefore)
        Object.defineProperty(this, 'messages', { value: messages })
        return messages
      },
    }
    if (seed.announcement)
      group.announcement = { notice_id: seed.id, uid: seed.owner, content: seed.announcement, publish_time: now - 2 * 86400 }
    // Must run before the next reservation, while `lastLogId` is still the last id of this group.
    markRead(group, lastLogId, seed.unread)
    groups.set(seed.id, group)
  }

  // `service_user_id` is the position in the joined list: the five private chats get 1 to 5 and
  // the shop chats 6 and 7. Another private chat would shift the shop ones.
  const conversations = [...privateChats, ...merchantChats].map((seed, index) => {
    const script = readScript(seed.script, now)
    const conversation: Conversation = {
      service_user_id: index + 1,
      mer_id: seed.mer_id,
      messages: numberMessages(script, reserveIds(script.length)),
      members: new Map(seed.uids.map(uid => [uid, { uid, read_log_id: 0 }])),
    }
    markRead(conversation, lastLogId, seed.unread)
    return conversation
  })

  // Shops are copied so that reassigning a field doesn't alter the table for the next call.
  // `lastLogId` is the highest id reserved, from which new messages can continue.
  return { groups, conversations, merchants: new Map(merchants.map(merchant => [merchant.mer_id, { ...merchant }])), lastLogId }
}

/**
 * Sorts the given array in place, so pass one that nobody else relies on. The sort is stable: two
 * lines with the same time, such as the two at 18:44 in the first private chat, keep their script
 * order.
 */
const numberMessages = (drafts: Draft[], lastIdBefore: number): Message[] =>
  drafts.sort((one, other) => one.send_time - other.send_time).map((draft, index) => ({ ...draft, log_id: lastIdBefore + index + 1 }))

/**
 * Members joined between 200 and 140 days ago. The generated ones start at another id in each group, so some are in
 * several groups.
 */
function createMembers({ size, owner, admins = [], members, id }: GroupSeed, now: number) {
  // Owner first, then admins: the position sets the join date, and the map keeps this order, which
  // puts known users ahead of generated ones among the chatter authors. An id listed twice would
  // leave the group short of `size`.
  const knownIds = [owner, ...admins, ...members]
  // Group 8 has 486 members, 12 of them known, so it gets 474 generated ids from offset 80 to 553.
  // Group 9 starts at offset 90 and overlaps it.
  const generatedIds = Array.from({ length: size - knownIds.length }, (_, index) => FIRST_GENERATED_UID + index + id * 10)
  const roleOf = (uid: number) => (admins.includes(uid) ? 'admin' : 'member')
  return new Map(
    [...knownIds, ...generatedIds].map((uid, index) => [
      uid,
      newMember(uid, now - Math.floor((200 - (index / size) * 60) * 86400), {
        role: uid === owner ? 'owner' : roleOf(uid),
      }),
    ]),
  )
}

/**
 * Ids follow first appearance in the seeds: the first group's five tags get 1 to 5, so '显卡' is 6.
 * Repeated calls give equal ids but new objects.
 */
export const seedGroupTags = (): GroupTag[] =>
  [...new Set(groupSeeds.flatMap(({ tags }) => tags))].map((tag_name, index) => ({
    tag_id: index + 1,
    tag_name,
    tag_type: 1,
    color: '#ff6b3a',
  }))

/**
 * Tags are picked from the shared list, so groups refer to the same ids, in list order. A full
 * group gets its own size as the limit, for example 52 of 52, while others have room up to 500.
 */
const profileOf = (seed: GroupSeed, members: Map<number, Member>, tags: GroupTag[]) =>
  newProfile(members, {
    group_id: seed.id,
    group_number: seed.number,
    group_name: seed.name,
    group_intro: seed.intro,
    join_type: seed.needsApproval ? 2 : 1,
    max_members: seed.isFull ? seed.size : 500,
    tags: tags.filter(({ tag_name }) => seed.tags.includes(tag_name)),
  })

/** Marks everything as read, except the last `unread` messages for 何以川. */
function markRead({ members }: Chat, lastLogId: number, unread = 0) {
  // In the first private chat, 13 messages with `unread` 2 put the mark on the eleventh. `unread`
  // must not exceed the chat's own messages, or the mark falls into the previous block.
  for (const member of members.values()) member.read_log_id = member.uid === DEMO_UID ? lastLogId - unread : lastLogId
}
