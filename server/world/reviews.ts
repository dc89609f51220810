/*
 * Keeps the reviews of each product, newest first, and makes up the initial ones. `reviewsOf`
 * takes them from `seedReviews` for products older than the world's start, and leaves the list
 * empty for later ones. `addReview` puts new reviews in front of the same list, so it relies on
 * getting the same array at each call.
 */
import type { World } from '.'
import { goodsOf, productOf } from './goods'
import { FIRST_GENERATED_UID } from './seed/people'
import { getTimeDaysAgo } from './time'
import { worldStateById } from './worldState'

export interface Review {
  reply_id: number
  product_id: number
  uid: number
  star: 1 | 2 | 3 | 4 | 5
  comment: string
  pics: string[]
  /** The purchased variant. */
  sku: string
  created_at: number
  merchantReply?: string
  isAnonymous?: true
}

const detailedReviews: [
  uid: number,
  star: Review['star'],
  daysAgo: number,
  comment: string,
  sku: string,
  pics?: string[],
][] = [
  [
    9,
    5,
    6,
    '两张直接上架，跑了三天满载 72 度，没有掉频。发票随货寄到，和报价单一致。',
    '涡轮双宽 24G / 三年质保',
    ['goods-gpu', 'photo-boxes'],
  ],
  [10, 4, 15, '包装很稳，比约定早到一天。挡板螺丝少了一颗，客服当天补寄。', '涡轮双宽 24G / 一年质保'],
  [8, 5, 21, '第三次回购，四张装 2U，散热没问题。', '涡轮双宽 24G / 三年质保'],
  [12, 3, 28, '卡没问题，快递外箱压了一角，里面泡沫够厚。', '三风扇 24G / 一年质保', ['photo-boxes']],
  [17, 2, 33, '到货有一张风扇异响，换货等了一周。', '三风扇 24G / 一年质保'],
]

const commonTexts = [
  '和描述一致，发货快。',
  '已经上架跑了一周，稳定。',
  '价格比线下拿货合适，会再来。',
  '客服回复及时，发票也齐。',
  '包装结实，没有磕碰。',
  '帮公司采购的，验收一次通过。',
  '默认好评。',
]

/** Reviews of a product, newest first. */
export const reviewsOf = worldStateById('reviews', (product_id, world) => {
  // Infinity makes an unknown product count as new, so `seedReviews` doesn't run without the
  // product record that it needs.
  const isSeedProduct = (productOf(world, product_id)?.created_at ?? Infinity) < world.startedAt
  return isSeedProduct ? seedReviews(world, product_id) : []
})

export function addReview(world: World, review: Omit<Review, 'reply_id' | 'created_at'>) {
  // The length is the next free number, as seed ids end at length - 1. This holds as long as no
  // review is removed.
  const { length } = reviewsOf(world, review.product_id)
  reviewsOf(world, review.product_id).unshift({
    ...review,
    reply_id: review.product_id * 10_000 + length,
    created_at: world.now(),
  })
}

function seedReviews(world: World, product_id: number): Review[] {
  // Only the first product has the detailed reviews. It also has many more common ones than other products.
  const isFirst = product_id === goodsOf(world).products.keys().next().value
  const seeds = isFirst ? detailedReviews : []
  // From 0 to 39 for other products: id 7 gives 91 % 40 = 11 reviews.
  const count = isFirst ? 128 : (product_id * 13) % 40
  const { skus } = productOf(world, product_id)!
  const now = world.now()
  return Array.from({ length: count }, (_, index): Review => {
    const [uid, star, daysAgo, comment, sku, pics = []] =
      seeds[index] ??
      ([
        FIRST_GENERATED_UID + product_id * 3 + index,
        !isFirst && index % 9 === 0 ? 4 : 5,
        34 + index * 2, // older than the detailed reviews
        commonTexts[(index + product_id) % commonTexts.length]!,
        skus[index % skus.length]!.values.join(' / '),
      ] as const)
    // The newest review gets the highest number. With 11 reviews of product 7, the ids go from
    // 70010 down to 70000, and `addReview` continues with 70011.
    return {
      reply_id: product_id * 10_000 + count - index - 1,
      product_id,
      uid,
      star,
      comment,
      pics: pics.map(picture => `/art/${picture}.svg`),
      sku,
      created_at: getTimeDaysAgo(now, daysAgo, 10 + (index % 9), index % 60), // between 10:00 and 18:59
      ...(star < 3 && { merchantReply: '抱歉让您久等，换货已优先处理，运费由我们承担。' }),
    }
  })
}
