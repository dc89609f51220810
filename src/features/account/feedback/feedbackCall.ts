import { getFeedbackList, sendFeedback } from '@/api/feedback'
import { createIdempotentCall } from '@/session/createIdempotentCall'

const fetchLatest = async () => (await getFeedbackList({ page: 1, limit: 10 })).data.list

/** Sends feedback to the company. */
export const feedbackCall = createIdempotentCall('feedback', {
  // Always true: a refusal throws.
  send: async (feedback: Parameters<typeof sendFeedback>[0]) => Boolean(await sendFeedback(feedback)),
  existingIds: async () => (await fetchLatest()).map(({ feedback_id }) => feedback_id),
  find: async ({ content }, isNew) =>
    (await fetchLatest()).some(entry => isNew(entry.feedback_id) && entry.content === content) || undefined,
  scope: JSON.stringify, // other feedback can be sent while a request is running
  resultPage: '反馈记录',
  action: () => '提交这条反馈',
})
