import type { GoodsReview, ReviewKind, ReviewPage } from '@/api/reviews'
import { createRoutes, paged } from './routes'
import type { World } from './world'
import { reviewsOf } from './world/reviews'
import type { Review } from './world/reviews'
import { timeText } from './world/time'

export const routes = createRoutes()

const kinds: Record<ReviewKind, (review: Review) => boolean> = {
  count: () => true,
  best: ({ star }) => star > 3,
  middle: ({ star }) => star === 3,
  negative: ({ star }) => star < 3,
}

function toReview(world: World, { uid, answer, created_at, ...review }: Review): GoodsReview {
  const { nickname = '已注销用户', avatar = '' } = world.people.get(uid) ?? {}
  const { product_id: _, ...shown } = review
  return { ...shown, nickname, avatar, create_time: timeText(created_at), ...answer && { merchant_reply_content: answer } }
}

routes.open.get<ReviewPage>('product/reply/:id', ({ world, params, query }) => {
  const all = reviewsOf(world, Number(params.id))
  const count = (kind: ReviewKind) => all.filter(kinds[kind]).length
  const stars = all.reduce((sum, { star }) => sum + star, 0)
  const chosen = Object.hasOwn(kinds, query.type ?? '') ? query.type as ReviewKind : 'count'
  return {
    list: paged(all.filter(kinds[chosen]), query).list.map(review => toReview(world, review)),
    star: `${all.length ? Math.round(stars / all.length * 20) : 100}%`,
    rate: `${all.length ? Math.round(count('best') / all.length * 100) : 100}%`,
    ...all.length && { stat: { count: all.length, best: count('best'), middle: count('middle'), negative: count('negative') } },
  }
})
