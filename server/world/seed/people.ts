/*
 * Creates the users and who follows whom. A few known users are written out by hand, with ids from
 * 7 to 19, and 1100 more are computed from their index, so they are the same at every start.
 * `seedPeople` joins both groups into one map by id, while `uidByName` and `introduction` cover
 * the known users only. `seedFollows` refers to users by id without looking them up, so its ranges
 * have to stay within the ids created here.
 */
import { hashPassword, newPerson } from '../people'
import type { Follow, Person, ProfileTag } from '../people'

/** All users have this password, so that developers can sign in as anybody. */
const SEED_PASSWORD = 'orvane2026'
/**
 * Computed once, when the module loads, and not per user. The `newPerson` calls below don't
 * receive it.
 */
export const seedPasswordHash = hashPassword(SEED_PASSWORD)

/**
 * The id is the position in `presetTags` plus 1, so 内存 gets 3. A name missing from that list would
 * get 0. `presetTags` is declared further down, which works because `tags` first runs when
 * `uidByName` is created, after the list exists.
 */
const tags = (...names: string[]): ProfileTag[] =>
  names.map(tag_name => ({ tag_id: presetTags.indexOf(tag_name) + 1, tag_name, color: '#ff6b3a' }))

/** The id is the position, starting with 1. */
export const presetTags = [
  'GPU整机',
  '显卡',
  '内存',
  '硬盘',
  '网卡',
  '处理器',
  '长期采购',
  '现货供应',
  '维修',
  '机房托管',
  '上海',
  '杭州',
  '深圳',
  '北京',
  '可开专票',
  '企业实名',
]

/** 何以川, who has the most seed data. */
export const DEMO_UID = 7

/** The users with a name and a profile of their own. */
const createKnownUsers = (): Person[] => [
  newPerson(DEMO_UID, {
    nickname: '何以川',
    avatar: '/art/avatar-he.webp',
    phone: '13805712086',
    account: 'heyichuan',
    user_desc: '华东片区 GPU 整机与内存采购，长期收货',
    like_count: 328,
    beans: 1280,
    prediction_power: 86,
    tags: tags('GPU整机', '内存', '长期采购', '杭州'),
  }),
  newPerson(8, {
    nickname: '林晚舟',
    avatar: '/art/avatar-lin.webp',
    phone: '13916620815',
    account: 'linwanzhou',
    user_desc: '服务器内存现货，上海自有仓，含税可开专票',
    like_count: 512,
    beans: 3460,
    prediction_power: 71,
    tags: tags('内存', '现货供应', '上海', '可开专票'),
  }),
  newPerson(9, {
    nickname: '陈屿',
    avatar: '/art/avatar-chen.webp',
    phone: '13621780394',
    account: 'chenyu_sh',
    is_svip: 1,
    user_desc: 'H100、H800 整机现货，支持上门验机',
    like_count: 1204,
    beans: 8800,
    prediction_power: 92,
    tags: tags('GPU整机', '现货供应', '上海', '企业实名'),
  }),
  newPerson(10, {
    nickname: '顾南',
    avatar: '/art/avatar-gu.webp',
    phone: '13770651128',
    account: 'gunan88',
    user_desc: '收 DDR5 内存，拆机、全新都可以谈',
    like_count: 96,
    beans: 420,
    prediction_power: 55,
    tags: tags('内存', '长期采购'),
  }),
  newPerson(11, {
    nickname: '周岩',
    avatar: '/art/avatar-zhou.webp',
    phone: '13588204417',
    account: 'zhouyan',
    user_desc: '显卡芯片级维修十二年，修不好不收费',
    like_count: 743,
    beans: 1960,
    prediction_power: 48,
    tags: tags('显卡', '维修', '杭州'),
  }),
  newPerson(12, {
    nickname: '徐朗',
    avatar: '/art/avatar-xu.webp',
    phone: '13510937765',
    account: 'xulang',
    user_desc: '深圳，网卡、光模块、交换机',
    like_count: 158,
    beans: 640,
    prediction_power: 63,
    tags: tags('网卡', '深圳', '现货供应'),
  }),
  newPerson(13, {
    nickname: '沈亦辰',
    avatar: '/art/avatar-shen.webp',
    phone: '13917053380',
    account: 'shenyichen',
    user_desc: '长期收服务器内存，量大从优，当日结款',
    like_count: 87,
    beans: 310,
    prediction_power: 60,
    tags: tags('内存', '长期采购', '上海'),
  }),
  newPerson(14, {
    nickname: '唐师傅数码',
    avatar: '/art/avatar-tang.webp',
    phone: '13692250167',
    account: 'tangshifu',
    user_desc: '华强北老店，二手显卡与内存，支持当面测试',
    like_count: 2310,
    beans: 5120,
    prediction_power: 39,
    tags: tags('显卡', '内存', '深圳'),
  }),
  newPerson(15, {
    nickname: '程小满',
    avatar: '/art/avatar-cat.webp',
    phone: '13816094452',
    account: 'xiaoman',
    user_desc: '刚入行，请多多指教',
    like_count: 12,
    beans: 100,
    prediction_power: 50,
    tags: tags('显卡'),
  }),
  newPerson(16, {
    nickname: '陆远山',
    avatar: '/art/avatar-hill.webp',
    phone: '13701188236',
    account: 'luyuanshan',
    user_desc: '自建机房，液冷改造，托管机柜出租',
    like_count: 465,
    beans: 2200,
    prediction_power: 77,
    tags: tags('机房托管', '北京', '企业实名'),
  }),
  newPerson(17, {
    nickname: '叶青禾',
    avatar: '/art/avatar-leaf.webp',
    phone: '13857163309',
    account: 'yeqinghe',
    user_desc: '企业级硬盘、处理器，整批出',
    like_count: 203,
    beans: 930,
    prediction_power: 58,
    tags: tags('硬盘', '处理器', '杭州'),
  }),
  newPerson(18, {
    nickname: '江海平',
    avatar: '/art/avatar-sea.webp',
    phone: '13602417790',
    account: 'jianghaiping',
    user_desc: '算力租赁，按卡时结算',
    like_count: 134,
    beans: 770,
    prediction_power: 66,
    tags: tags('GPU整机', '机房托管', '深圳'),
  }),
  // Has the same phone number as 何以川, to test switching accounts.
  newPerson(19, {
    nickname: '川行算力',
    avatar: '/art/avatar-hill.webp',
    phone: '13805712086',
    account: 'chuanxing',
    user_desc: '杭州川行算力科技，企业采购号',
    like_count: 21,
    beans: 200,
    prediction_power: 50,
    tags: tags('GPU整机', '长期采购', '企业实名'),
  }),
]

/**
 * Spreading the string gives one surname per character, so a surname of two characters would be
 * split in two. 戴 occurs twice, which does no more than make it more frequent.
 */
const surnames = [
  ...'王李张刘杨黄赵吴孙马朱胡郭高罗郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘于蒋蔡余杜叶程苏魏吕丁任姚卢傅钟姜崔谭廖范汪陆金石戴贾韦夏邱方侯邹熊孟秦白江阎薛尹段雷黎史龙陶贺顾毛郝龚邵万钱严覃武戴莫孔向汤',
]
/**
 * With 95 surnames and 25 given names, the steps of 7 and 11 below reach every entry of both
 * lists. The combinations start again after 475 users, so ids 1000 and 1475 share a name. Use the
 * id, not the nickname, to tell generated users apart.
 */
const givenNames = [
  '建国',
  '晓峰',
  '志强',
  '雨桐',
  '浩然',
  '佳怡',
  '明轩',
  '思远',
  '海涛',
  '丽华',
  '子墨',
  '俊杰',
  '婷婷',
  '永刚',
  '雪梅',
  '文博',
  '振宇',
  '欣然',
  '立新',
  '春燕',
  '一鸣',
  '晨曦',
  '国栋',
  '小龙',
  '慧敏',
]
const avatarNames = ['', 'leaf', 'sea', 'hill', 'cat', ''] // a third of the users have no avatar

/**
 * Has to stay above the ids of the known users. In the map of `seedPeople`, a later person with
 * the same id would replace the earlier one.
 */
export const FIRST_GENERATED_UID = 1000
/**
 * Gives the ids 1000 to 2099. `seedFollows` needs at least 1081 of them, and the voters in
 * `predictions.ts` go up to id 1819.
 */
const GENERATED_USER_COUNT = 1100

/** Generated users, who fill the groups and follow others. */
function createGeneratedUsers() {
  return Array.from({ length: GENERATED_USER_COUNT }, (_, index) => {
    const avatarName = avatarNames[index % avatarNames.length]
    // Nicknames can repeat, but the phone numbers are consecutive and thus unique among generated
    // users. None of the known users has a number in this range.
    return newPerson(FIRST_GENERATED_UID + index, {
      nickname: surnames[(index * 7) % surnames.length]! + givenNames[(index * 11) % givenNames.length]!,
      avatar: avatarName && `/art/avatar-${avatarName}.webp`,
      phone: String(13_700_000_000 + index),
    })
  })
}

/**
 * Each call creates new persons, known users first.
 */
export const seedPeople = () => new Map([...createKnownUsers(), ...createGeneratedUsers()].map(person => [person.uid, person]))

/** Known users by name. */
export const uidByName = new Map(createKnownUsers().map(({ nickname, uid }) => [nickname, uid]))

/** Printed by `npm start`. */
export const introduction = `
  可以登录的人，密码都是 ${SEED_PASSWORD}：
${createKnownUsers()
  .map(({ phone, nickname, user_desc }) => `  ${phone}  ${nickname}，${user_desc}`)
  .join('\n')}
`

/** 何以川 follows 46 users, and has 1092 followers. The known users follow one another. */
export function seedFollows(now: number): Follow[] {
  const hoursAgo = (count: number) => now - count * 3600
  const follows: Omit<Follow, 'id' | 'is_read'>[] = []
  for (let index = 0; index < 1081; index++) {
    // One follower every 8 hours, from 9600 hours ago to 960 hours ago for the last index, 1080.
    // With more than 1201 rounds, the times would lie in the future.
    follows.push({ follower_id: FIRST_GENERATED_UID + index, followed_id: DEMO_UID, created_at: hoursAgo(9600 - index * 8) })
  }
  for (let index = 0; index < 35; index++) {
    // Every fifth generated user, from id 1000 to 1170. All of them are also among the followers
    // above, so these follows are mutual. The times run from 4000 to 940 hours ago.
    follows.push({ follower_id: DEMO_UID, followed_id: FIRST_GENERATED_UID + index * 5, created_at: hoursAgo(4000 - index * 90) })
  }
  // 林晚舟 (8) to 江海平 (18). Each also follows the next one, and the last one the first.
  for (let uid = 8; uid <= 18; uid++) {
    // These 11 users and the 35 above make up the 46 he follows. In the same way, the next
    // statement adds 11 followers to the 1081 generated ones.
    follows.push({ follower_id: DEMO_UID, followed_id: uid, created_at: hoursAgo(900 - uid * 20) })
    // 沈亦辰 (13) is the newest follower.
    follows.push({ follower_id: uid, followed_id: DEMO_UID, created_at: hoursAgo(uid === 13 ? 120 : 800 - uid * 20) })
    // Closes the ring: 8 follows 9, and so on up to 18, who follows 8. User 19 isn't part of it.
    follows.push({ follower_id: uid, followed_id: uid === 18 ? 8 : uid + 1, created_at: hoursAgo(1000 - uid * 30) })
  }
  // Sorting has to come before numbering, so that a higher id means a later follow. All are marked
  // as read, including the newest.
  return follows.sort((one, other) => one.created_at - other.created_at).map((follow, index) => ({ ...follow, id: index + 1, is_read: 1 }))
}
