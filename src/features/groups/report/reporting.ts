import { submitChatReport } from '@/api/groupMessages'
import { createOperation } from '@/session/operation'

export const reporting = createOperation('chat_report', {
  send: submitChatReport,
  about: JSON.stringify,
})
