import { submitChatReport } from '@/api/groupMessages'
import { createIdempotentCall } from '@/session/createIdempotentCall'

export const reportCall = createIdempotentCall('chat_report', {
  send: submitChatReport,
  scope: JSON.stringify, // only an identical report has to wait for a running one
  action: () => '提交这条投诉',
})
