import { submitChatReport } from '@/api/groupMessages'
import { createIdempotentCall } from '@/session/createIdempotentCall'

export const reporting = createIdempotentCall('chat_report', {
  send: submitChatReport,
  scope: JSON.stringify,
})
