import { submitChatReport } from '@/api/groupMessages'
import { createOperation } from '@/session/operation'

export const reporting = createOperation('chat_report', {
  send: submitChatReport,
  find: () => Promise.reject(new Error('nothing in the app shows a report')),
})
