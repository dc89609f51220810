import type { Chat } from './chat'
import { ALL_MEMBERS } from './draft'
import type { Draft } from './draft'

/** By the chat's kind. In a `service` chat the user writes to a merchant, in a `customer` chat they answer for one. */
const frameTypes = {
  group: { message: 'group_chat' },
  private: { message: 'u_user_chat', start: 'user_chat_start', end: 'user_chat_end' },
  service: { message: 'send_chat', start: 'chat_start', end: 'chat_end' },
  customer: { message: 'service_chat', start: 'service_chat_start', end: 'service_chat_end' },
}

/** To withdraw a message, send its id with type 100. */
export const buildMessageFrame = ({ kind, ...ids }: Chat, draft: Draft) => ({
  type: frameTypes[kind].message,
  data: { ...ids, msn: draft.content, msn_type: draft.type, ...(kind === 'group' && buildGroupFields(draft)) },
})

/** Only messages in groups can quote another message (`answered`) or mention members. */
function buildGroupFields({ answered, mentions = [] }: Draft) {
  const mentionsAll = mentions.some(({ id }) => id === ALL_MEMBERS.id)
  const userIds = mentionsAll ? [] : [...new Set(mentions.map(({ id }) => id))]
  return {
    ...(answered && { quote_log_id: answered.id }),
    ...(mentionsAll && { at_all: true }),
    ...(mentions.length && { at_user_ids: userIds }),
  }
}

/** Builds the frame that tells the server that the user has opened or left a conversation. Groups don't need one. */
export function buildPresenceFrame({ kind, ...ids }: Chat, phase: 'start' | 'end', extraData: object = {}) {
  return kind === 'group' ? undefined : { type: frameTypes[kind][phase], data: { ...ids, ...extraData } }
}
