import { refuse, toTrimmedText } from './routes'
import type { JsonObject } from './routes'
import type { World } from './world'
import { findMessage, WITHDRAWN } from './world/chats'
import type { Chat } from './world/chats'

/** Message types that users can send directly. Cards and market prices (11) have their own endpoints. */
const sendableTypes = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 12]
const MAX_MESSAGE_LENGTH = 20_000
/** Seconds. The app allows two minutes, the rest is for slow connections. */
const WITHDRAWAL_SECONDS = 125

/** Returns the message unchanged, so that the sender's app recognizes it. */
export function validateMessage({ msn, msn_type }: JsonObject) {
  if (!sendableTypes.includes(Number(msn_type))) refuse('不支持的消息类型')
  if (!toTrimmedText(msn)) refuse('消息内容不能为空')
  if (JSON.stringify(msn).length > MAX_MESSAGE_LENGTH) refuse('消息太长，请分开发送')
  return { msn, msn_type }
}

export const isWithdrawal = ({ msn_type }: JsonObject) => Number(msn_type) === WITHDRAWN

/** A withdrawal has the id of the message in `msn`. `authorId` is 0 for a merchant's customer service. */
export function findMessageToWithdraw(world: World, chat: Chat, authorId: number, { msn }: JsonObject) {
  const message = findMessage(chat, msn) ?? refuse('消息不存在')
  if (message.uid !== authorId || message.is_system) refuse('只能撤回自己发送的消息')
  if (Number(message.msn_type) === WITHDRAWN) refuse('该消息已撤回')
  if (world.now() - message.send_time > WITHDRAWAL_SECONDS) refuse('超过2分钟的消息不能撤回')
  return message
}
