/*
 * Takes feedback from users and shows them their own entries, the last added first. The form's
 * categories and the names checked on submission both come from `feedbackKinds`, so only an id
 * that the form offers is accepted. Entries are kept in `world.feedback` in the order of
 * submission and pass through `toRecord` on the way out.
 */
import type { FeedbackForm, FeedbackRecord } from '@/api/feedback'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { Feedback } from './world/feedback'
import { feedbackKinds } from './world/seed/feedback'
import { formatTime } from './world/time'

export const routes = createRoutes()

routes.public.get<FeedbackForm>('feedback/form', () => ({ categories: feedbackKinds, is_open_service: 1 }))

/**
 * Parents can be chosen as well as their children, whose names include the parent's, joined by a
 * slash.
 */
const categoryNames = new Map(
  feedbackKinds.flatMap(({ category_id, cate_name, children = [] }) => [
    [category_id, cate_name] as const,
    ...children.map(child => [child.category_id, `${cate_name}/${child.cate_name}`] as const),
  ]),
)

routes.post('feedback/create', ({ world, user, body }) => {
  const category_id = Number(body.category_id)
  const cate_name = categoryNames.get(category_id) ?? refuse('请选择反馈类型')
  const content = toTrimmedText(body.content) || refuse('请输入反馈内容')
  if (content.length > 200) refuse('反馈内容最多200字')
  // One above the highest id so far. The 0 makes the first id 1 when there is no feedback yet.
  const feedback_id = Math.max(0, ...world.feedback.map(other => other.feedback_id)) + 1
  world.feedback.push({
    feedback_id,
    uid: user.uid,
    category_id,
    cate_name,
    content,
    images: Array.isArray(body.images) ? body.images.map(String) : [],
    realname: String(body.realname ?? ''),
    contact: String(body.contact ?? ''),
    created_at: world.now(),
    reply: '',
    replied_at: 0,
  })
  return reply('提交成功', { feedback_id })
})

/**
 * Leaves out `uid`. A `replied_at` of 0 means that there is no reply yet, and becomes an empty
 * text instead of a time.
 */
const toRecord = ({ created_at, replied_at, uid: _, ...feedback }: Feedback) => ({
  ...feedback,
  create_time: formatTime(created_at),
  reply_time: replied_at ? formatTime(replied_at) : '',
})

// `filter` creates a new array, so `reverse` doesn't change the stored order.
routes.get<{ list: FeedbackRecord[]; count: number }>('feedback/lst', ({ world, user, query }) =>
  paged(world.feedback.filter(({ uid }) => uid === user.uid).reverse(), query, toRecord),
)

routes.get<FeedbackRecord>('feedback/detail/:id', ({ world, user, params }) =>
  toRecord(
    world.feedback.find(({ feedback_id, uid }) => uid === user.uid && feedback_id === Number(params.id)) ??
      refuse('反馈不存在'),
  ),
)
