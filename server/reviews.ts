/*
 * Shows the reviews of a product and accepts new ones for the lines of a user's orders. The list
 * and the counts use the same `reviewFilters`, so the number for a kind matches the reviews shown
 * under it. A new review marks its order line first, and then lets the order complete and the
 * user's growth value rise.
 */
import type { GoodsReview, ReviewKind, ReviewPage } from '@/api/reviews'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { World } from './world'
import { ordersOf, TO_REVIEW } from './world/orders'
import { completeIfReviewed } from './world/refunds'
import { addReview, reviewsOf } from './world/reviews'
import type { Review } from './world/reviews'
import { addGrowthValue } from './world/rewards'
import { formatTime } from './world/time'

export const routes = createRoutes()

/** `count` stands for all reviews. */
const reviewFilters: Record<ReviewKind, (review: Review) => boolean> = {
  count: () => true,
  best: ({ star }) => star > 3,
  middle: ({ star }) => star === 3,
  negative: ({ star }) => star < 3,
}

/**
 * `uid`, `isAnonymous` and `product_id` are taken out before the rest is spread, so they don't
 * reach the reader. An anonymous "Alice" appears as "A**" without an avatar.
 */
function toReview(world: World, { uid, merchantReply, created_at, isAnonymous, ...review }: Review): GoodsReview {
  const { nickname = '已注销用户', avatar = '' } = world.people.get(uid) ?? {}
  const { product_id: _, ...publicFields } = review
  const author = isAnonymous ? { nickname: `${nickname.slice(0, 1)}**`, avatar: '' } : { nickname, avatar }
  return {
    ...publicFields,
    ...author,
    create_time: formatTime(created_at),
    ...(merchantReply && { merchant_reply_content: merchantReply }),
  }
}

routes.public.get<ReviewPage>('product/reply/:id', ({ world, params, query }) => {
  const reviews = reviewsOf(world, Number(params.id))
  const count = (kind: ReviewKind) => reviews.filter(reviewFilters[kind]).length
  const stars = reviews.reduce((sum, { star }) => sum + star, 0)
  // Checks own keys only, so an unknown type, or an inherited name such as "toString", falls back
  // to all reviews.
  const selectedKind = Object.hasOwn(reviewFilters, query.type ?? '') ? (query.type as ReviewKind) : 'count'
  // Reviews with 5, 4 and 3 stars average 4, which gives a `star` of 80%, and two of the three are
  // good, which gives a `rate` of 67%. Without reviews both are 100%, and `stat` is left out.
  return {
    list: paged(reviews.filter(reviewFilters[selectedKind]), query).list.map(review => toReview(world, review)),
    star: `${reviews.length ? Math.round((stars / reviews.length) * 20) : 100}%`, // 5 stars are 100%
    rate: `${reviews.length ? Math.round((count('best') / reviews.length) * 100) : 100}%`,
    ...(reviews.length && {
      stat: { count: reviews.length, best: count('best'), middle: count('middle'), negative: count('negative') },
    }),
  }
})

/** Each order line can be reviewed once. */
routes.post('reply/:id', ({ world, user, params, body }) => {
  const order = ordersOf(world, user.uid).find(({ lines }) =>
    lines.some(line => line.order_product_id === Number(params.id)),
  )
  const line =
    order?.lines.find(({ order_product_id }) => order_product_id === Number(params.id)) ?? refuse('订单不存在')
  // Comes before the check of the state, because an order may have left `TO_REVIEW` after its last
  // review, and a repeated request should still get this reply.
  if (line.reviewed) return reply('已评价')
  if (order!.state !== TO_REVIEW) refuse('确认收货后才能评价')
  const star = Number(body.product_score)
  if (![1, 2, 3, 4, 5].includes(star)) refuse('请给商品打分')
  // Marked only after all checks, so a refused request can be sent again, and before
  // `completeIfReviewed` looks at the order.
  line.reviewed = true
  addReview(world, {
    product_id: line.product_id,
    uid: user.uid,
    star: star as Review['star'],
    comment: toTrimmedText(body.comment).slice(0, 500) || '此用户没有填写评价。',
    pics: (Array.isArray(body.pics) ? body.pics : []).map(String).slice(0, 9),
    sku: line.info.productAttr.sku,
    ...(Number(body.is_anonymous) === 1 && { isAnonymous: true as const }),
  })
  completeIfReviewed(world, order!)
  addGrowthValue(world, user.uid, 'member_reply_num')
  return reply('评价成功')
})
