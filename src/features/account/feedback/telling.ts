import { getFeedbackList, sendFeedback } from '@/api/feedback'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'

/** Tells the company something. */
export const telling = createOperation('feedback', {
  send: async (feedback: Parameters<typeof sendFeedback>[0]) => Boolean(await sendFeedback(feedback)),
  async find({ content }, since) {
    const { data: { list } } = await getFeedbackList({ page: 1, limit: 10 })
    return list.some(told => told.content === content && readTime(told.create_time)!.getTime() >= since) || undefined
  },
  about: JSON.stringify,
  where: '反馈记录',
})
