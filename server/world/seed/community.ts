/*
 * Builds the community's starting content: topics, posts and comments, with the same texts and
 * numbers on each call and only the times depending on `world.now()`. Ids are positions in the
 * lists, so the order of the seeds matters. `topicIds` turns the topic names in the posts into
 * ids, `seedPosts` looks up product names among the goods of the world, and `seedComments` takes
 * the finished posts because it needs their ids and status. Likes by the demo user are kept in
 * `likedBy`, apart from the number of other likes.
 */
import type { World } from '..'
import type { Post, PostComment, Topic } from '../community'
import { goodsOf } from '../goods'
import { DEMO_UID, FIRST_GENERATED_UID } from './people'

const art = (picture: string) => `/art/${picture}.svg`

/** Topics by category, with an optional picture. */
const topicSeeds: Record<string, [name: string, picture?: string][]> = {
  热门: [
    ['显卡维修', 'photo-repair'],
    ['跑分', 'photo-benchmark'],
    ['验货', 'photo-boxes'],
    ['晒机房', 'photo-room'],
  ],
  显卡: [['4090', 'goods-gpu2'], ['涡轮改造', 'goods-gpu-blower'], ['矿卡辨别'], ['八卡整机', 'goods-server-gpu']],
  机房: [
    ['液冷改造', 'photo-aisle'],
    ['自建机房', 'goods-server'],
    ['散热'],
    ['搬迁上架', 'photo-warehouse'],
    ['家用算力', 'goods-desk'],
    ['电费账单'],
    ['机柜走线与标签规范', 'goods-nic'],
  ],
  内存硬盘: [['内存涨跌', 'goods-ram'], ['企业级固态', 'goods-ssd'], ['拆机内存']],
  网络: [
    ['400G组网', 'goods-switch'],
    ['光模块', 'goods-optic'],
  ],
  行情: [['今日报价'], ['到港消息', 'photo-delivery']],
  新手: [['第一台服务器', 'goods-workstation'], ['避坑']],
}

/**
 * Category ids come from the order of the keys, topic ids from one counter that runs on across the
 * categories. 液冷改造 gets 9, after four topics in each of the first two categories.
 */
export function seedTopics() {
  // The counter is local, so a second call gives the same ids again. `topicIds` relies on this,
  // since it makes its own call.
  let lastId = 0
  return Object.entries(topicSeeds).map(([cate_name, topics], index) => ({
    category_id: index + 1,
    cate_name,
    children: topics.map(([topic_name, picture]): Topic => ({ topic_id: ++lastId, topic_name, pic: picture ? art(picture) : '' })),
  }))
}

/**
 * Topic names must be unique across the categories. With a duplicate, the later id would replace
 * the earlier one here.
 */
const topicIds = new Map(
  seedTopics()
    .flatMap(({ children }) => children)
    .map(({ topic_name, topic_id }) => [topic_name, topic_id]),
)

/**
 * Short form of a post. `seedPosts` adds the id and fills in what is left out: an empty title and
 * refusal, group 0, no products, status 1.
 */
interface PostSeed {
  uid: number
  content: string
  /**
   * Names of drawings without folder and extension, as `art` expects them.
   */
  pictures: string[]
  /**
   * Its presence alone turns the post into a video post. `teardown` becomes
   * `/art/film-teardown.webm`, and the pictures are kept as well.
   */
  video?: string
  /**
   * Must be spelled exactly as in `topicSeeds`, because the lookup is by name and a miss would put
   * `undefined` into `topic_ids`.
   */
  topic: string
  /** Hours since it was published. */
  hours: number
  /**
   * Likes by others. The first post has 411 here and 412 in total, as the demo user is added
   * through `likedBy`.
   */
  likes: number
  /** The demo user (`DEMO_UID`) likes it, too. This like isn't part of `likes`. */
  liked?: true
  /** Beginnings of product names. */
  goods?: string[]
  group?: number
  title?: string
  /** 0: under review, -1: refused. Published if it is missing. */
  status?: Post['status']
  /**
   * The reason given for status -1. Posts without one get an empty string.
   */
  refusal?: string
}

/** Posts with their own texts. The feed of recommendations shows the published ones in this order. */
const featuredPosts: PostSeed[] = [
  {
    uid: 14,
    content: '4090 拆机清灰换硅脂，温度降了 11 度。拆散热前先拍照，螺丝按位置摆进托盘，装回去时对角上紧，最后一步别忘了。',
    pictures: ['photo-teardown'],
    video: 'teardown',
    topic: '显卡维修',
    hours: 3,
    likes: 411,
    liked: true,
    goods: ['RTX 4090 24G', '高导热硅脂'],
  },
  {
    uid: 9,
    title: '自建机房第三个月：液冷改造后电费降了多少',
    content:
      '三月底把 12 台八卡整机从风冷换成冷板液冷，机房在杭州，电价 0.82 元。改造前每月电费 9.6 万，六月降到 7.1 万，PUE 从 1.48 到 1.19。\n花钱最多的不是冷板，是管路和漏液检测。建议先改两台，跑满一个月再决定。 #自建机房 ',
    pictures: ['photo-aisle', 'photo-liquid', 'photo-room', 'photo-racks'],
    topic: '液冷改造',
    hours: 12.5,
    likes: 86,
    goods: ['ConnectX-7', '3.84T U.2', 'DDR5 64G RECC 4800'],
    group: 8,
  },
  {
    uid: 8,
    content: '六款推理卡跑分对照，附测试脚本。同一台机器、同一个模型、同样的并发，只换卡。横条越长每秒出字越多，价格折算在最后一张图。',
    pictures: ['photo-bench', 'photo-benchmark', 'photo-testbench'],
    topic: '跑分',
    hours: 20,
    likes: 203,
  },
  {
    uid: 12,
    content:
      '旧工作站改成家用推理机，全部花费 9000 元。主板、机箱和内存是公司淘汰的，只添了一张二手 4090 和一个 1200W 电源。待机 62 瓦，跑满 540 瓦，放在书房也不吵。驱动装好以后，家里三台电脑都能连上来用，晚上还能帮孩子查作业。',
    pictures: ['goods-desk', 'goods-gpu2', 'photo-boxes', 'goods-ssd'],
    topic: '家用算力',
    hours: 0.3,
    likes: 153,
    liked: true,
    goods: ['RTX 4090 24G', '3.84T U.2', 'EPYC 9654'],
  },
  {
    uid: 10,
    content: '第一次收 96 条内存，验货清单分享给大家：先数条数，再对批次号，抽十条上机跑一夜。',
    pictures: ['photo-boxes', 'goods-ram'],
    topic: '验货',
    hours: 28,
    likes: 64,
  },
  {
    uid: 14,
    content: '二手 4090 验机七步，少一步都别付款。看螺丝、看硅脂、看金手指、查序列号、烤机二十分钟、跑显存、听风扇。',
    pictures: ['goods-gpu2', 'photo-testbench'],
    topic: '验货',
    hours: 55,
    likes: 528,
  },
  {
    uid: 16,
    content: '冷板接头怎么换，一分钟看完。先关泵，再泄压，毛巾垫在下面。',
    pictures: ['photo-liquid'],
    video: 'liquid',
    topic: '液冷改造',
    hours: 9,
    likes: 97,
    goods: ['H100'],
  },
  {
    uid: 11,
    content: '显存虚焊补焊全过程。温度曲线比手稳更重要，风枪离远一点，慢一点。',
    pictures: ['photo-repair'],
    video: 'repair',
    topic: '显卡维修',
    hours: 31,
    likes: 1268,
    liked: true,
  },
  {
    uid: 16,
    content: '机柜走线前后对比。标签两头都贴，颜色按用途分，半年后来找线的人会谢谢你。',
    pictures: ['photo-racks', 'photo-room'],
    topic: '机柜走线与标签规范',
    hours: 40,
    likes: 176,
  },
  {
    uid: 18,
    content: '夜班值守的一天：三十二块屏，一杯咖啡，零告警。',
    pictures: ['photo-night'],
    video: 'night',
    topic: '晒机房',
    hours: 46,
    likes: 342,
  },
  {
    uid: 17,
    content: '企业级固态看哪三个数：写入量、通电时间、备用块。只看容量会吃亏。',
    pictures: ['goods-ssd', 'photo-bench'],
    topic: '企业级固态',
    hours: 60,
    likes: 88,
    goods: ['3.84T U.2'],
  },
  {
    uid: 14,
    content: '一整托盘的显卡怎么打包才不会碎？气柱袋竖着放，箱子六面留五厘米。',
    pictures: ['photo-packing', 'photo-boxes'],
    topic: '4090',
    hours: 75,
    likes: 133,
  },
  {
    uid: 13,
    content: '新仓第一天，货架还没贴完标签就开始收货了。',
    pictures: ['photo-warehouse', 'photo-delivery'],
    topic: '到港消息',
    hours: 82,
    likes: 45,
  },
  { uid: 8, content: '展会上看到的几台新机器，散热都往液冷走了。', pictures: ['photo-fair'], topic: '八卡整机', hours: 96, likes: 71 },
  {
    uid: 7,
    content: '采购合同里一定要写清“同批次”，不然到货颜色都不一样。',
    pictures: ['photo-office', 'goods-ram'],
    topic: '避坑',
    hours: 26,
    likes: 39,
  },
  {
    uid: 7,
    content: '四张 4090 清灰前后的温度对比，做了张表。',
    pictures: ['photo-benchmark'],
    topic: '散热',
    hours: 1,
    likes: 0,
    status: 0,
  },
  {
    uid: 7,
    content: '低价处理一批显卡，加我详聊。',
    pictures: ['goods-gpu'],
    topic: '4090',
    hours: 130,
    likes: 0,
    status: -1,
    refusal: '内容含有站外联系方式，请修改后重新发布',
  },
]

/**
 * Content, picture and topic of the posts by generated users. `as const` keeps these as tuples of
 * three, so that taking them apart gives plain strings without undefined.
 */
const crowdTexts = [
  ['今天到的货，先拆一台看看成色。', 'photo-packing', '验货'],
  ['机房温度终于压到 26 度。', 'photo-room', '散热'],
  ['新人报到，第一台服务器到家。', 'goods-workstation', '第一台服务器'],
  ['400G 交换机配置笔记，照着抄就行。', 'goods-switch', '400G组网'],
  ['内存又跌了，再等等还是先上车？', 'goods-ram', '内存涨跌'],
  ['八卡整机上架，四个人抬了十分钟。', 'photo-racks', '八卡整机'],
  ['上个月的电费账单，看完沉默了。', 'photo-bench', '电费账单'],
  ['光模块插拔的正确姿势。', 'goods-optic', '光模块'],
] as const

/** Number of posts by generated users. */
const CROWD_POSTS = 60

/**
 * The products are read from the world, so the names under `goods` have to match the beginnings of
 * names there. The first product that matches wins, and a name without a match is dropped
 * silently.
 */
export function seedPosts(world: World): Post[] {
  const now = world.now()
  const products = [...goodsOf(world).products.values()]
  // `flatMap` leaves out an empty list.
  const findProductId = (name: string) => products.find(({ store_name }) => store_name.startsWith(name))?.product_id ?? []

  // The featured posts must stay in front: `threadsByPost` and `commentCounts` refer to them by
  // position. A post inserted among them shifts the ids after it, and those tables have to follow.
  const seeds: PostSeed[] = [
    ...featuredPosts,
    ...Array.from({ length: CROWD_POSTS }, (_, index): PostSeed => {
      // The texts repeat after eight posts, so index 9 uses the second one again.
      const [content, picture, topic] = crowdTexts[index % crowdTexts.length]!
      // At index 9 this gives the user 153 after the first generated one, 203 hours and 63 % 60 =
      // 3 likes. Starting at 140 hours keeps these posts older than the featured ones, the oldest
      // of which has 130.
      return { uid: FIRST_GENERATED_UID + index * 17, content, pictures: [picture], topic, hours: 140 + index * 7, likes: (index * 7) % 60 }
    }),
  ]
  return seeds.map((seed, index): Post => ({
    community_id: index + 1,
    uid: seed.uid,
    is_type: seed.video ? 2 : 1, // 2: a video, 1: pictures
    title: seed.title ?? '',
    content: seed.content,
    image: seed.pictures.map(art),
    video_link: seed.video ? `/art/film-${seed.video}.webm` : '',
    topic_ids: [topicIds.get(seed.topic)!],
    spu_ids: (seed.goods ?? []).flatMap(findProductId),
    group_id: seed.group ?? 0,
    status: seed.status ?? 1,
    refusal: seed.refusal ?? '',
    created_at: now - Math.round(seed.hours * 3600),
    otherLikeCount: seed.likes,
    likedBy: new Set(seed.liked ? [DEMO_UID] : []),
  }))
}

/**
 * `replyToUid` is for an answer to another reply. User 7 answers user 9 this way in the first
 * thread of post 2, while the parent is still the comment that opened the thread.
 */
type CommentSeed = [uid: number, text: string, minutesAgo: number, likes: number, replyToUid?: number]

/**
 * Comments by the post's id, which is its position in `featuredPosts`, from 1. Those starting with a heart are liked by
 * the demo user, and `likes` includes that like.
 */
const threadsByPost: Record<number, CommentSeed[][]> = {
  1: [
    [
      [12, '♥硅脂换的哪一款？我这张烤机 83 度。', 26, 18],
      [14, '相变片，比硅脂耐用，两年不用管。', 20, 9],
    ],
    [[7, '四张一起送修，能便宜点吗？', 75, 2]],
    [[1005, '第一次看人把螺丝按位置摆好，学到了。', 130, 31]],
  ],
  2: [
    [
      [8, '♥冷板是原厂的还是第三方？漏液保险怎么算的？', 12, 12],
      [9, '第三方冷板，保险按整机柜投，一年 4800。', 9, 6],
      [7, '我也用过，接头半年一换。', 3, 0, 9],
    ],
    [[10, '写字楼机房噪音能降多少？', 64, 5]],
    [[11, '同配置风冷这边 PUE 1.52，看来该动手了。', 600, 3]],
  ],
}

const commonTexts = [
  '学到了，收藏。',
  '请问在哪里提货？',
  '同款在用，稳定。',
  '照片拍得真清楚。',
  '价格方便说一下吗？',
  '下次直播拆一台吧。',
  '这个思路可以。',
  '等一个后续。',
]
/** Number of comments by the post's id. Other posts have a few. */
const commentCounts: Record<number, number> = { 1: 86, 2: 36, 4: 41, 5: 12, 8: 120 }

/**
 * Writes the prepared threads of a post first and then fills up with common texts until the
 * planned number is reached.
 */
export function seedComments(world: World, posts: readonly Post[]) {
  const comments: PostComment[] = []
  for (const { community_id, status } of posts) {
    const addComment = ([uid, text, minutesAgo, likes, replyToUid = 0]: CommentSeed, parentId = 0) => {
      // The heart is only a mark in the seed and is cut from the text. A marked comment needs at
      // least one like, because the demo user's own is subtracted: 18 becomes 17 others plus the
      // demo user.
      const liked = text.startsWith('♥')
      // Numbered across all posts, not per post. Post 1 has 86 comments, so the first one of post
      // 2 gets 87.
      const reply_id = comments.length + 1
      comments.push({
        reply_id,
        community_id,
        uid,
        parentId,
        replyToUid,
        content: text.replace('♥', ''),
        created_at: world.now() - minutesAgo * 60,
        otherLikeCount: likes - Number(liked),
        likedBy: new Set(liked ? [DEMO_UID] : []),
      })
      // Returned so that the replies of a thread can name it as their parent.
      return reply_id
    }
    if (status !== 1) continue // not published
    const threads = threadsByPost[community_id] ?? []
    // The first entry of a thread is the top comment and the rest are its replies, one level deep.
    // A thread must not be empty.
    for (const [topComment, ...replies] of threads) {
      const parent = addComment(topComment!)
      for (const reply of replies) addComment(reply, parent)
    }
    // Without an entry in the table there are 0 to 6 comments: post 3 gets 9 % 7 = 2, post 7 gets
    // none.
    const count = commentCounts[community_id] ?? (community_id * 3) % 7
    // Starts after the prepared comments, replies included, so the count covers both. Post 1 has
    // four of them and gets 82 more.
    for (let index = threads.flat().length; index < count; index++) {
      addComment([
        FIRST_GENERATED_UID + index * 9 + community_id,
        commonTexts[(index + community_id) % commonTexts.length]!,
        700 + index * 37,
        index % 3 ? 0 : index % 9,
      ])
    }
  }
  return comments
}
