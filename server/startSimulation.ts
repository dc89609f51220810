import * as families from './families'
import type { Backend } from './index'
import { sendMessage } from './sendMessage'
import { isGroup } from './world/records'

/** 林晚舟 and 陈屿. They write only while no device is signed in as them. */
const simulatedUids = [8, 9]

/** On average. */
const SECONDS_BETWEEN_GROUP_TEXTS = 120

const replyTexts = [
  '好的，我看一下',
  '收到，稍等我查下库存',
  '可以，还是按上次的价格？',
  '在仓库，十分钟后回你',
  '没问题，明天能发',
  '行，合同我晚点发你',
]
const groupTexts = [
  '刚到一批 DDR5 64G，整箱 1480，要的私我',
  '有人今天去机房吗？帮我看一眼第三排的告警灯',
  '上海仓 H100 整机还剩两台，今天可以验机',
  '7.68T 企业级固态现货 60 块，含税，量大可谈',
  '提醒一下，今天顺丰截单提前到四点',
  '400G 光模块又涨了，要备货的抓紧',
]

/**
 * Runs the `everySecond` handlers of all families. Also simulates two chat partners, who reply after a few seconds and
 * sometimes write by themselves. Returns a function that stops all of this.
 */
export function startSimulation({ world, send }: Pick<Backend, 'world' | 'send'>) {
  const pick = <One>(all: One[]) => all[Math.floor(Math.random() * all.length)]

  const timer = setInterval(() => {
    for (const { everySecondHandlers } of Object.values(families))
      for (const handler of everySecondHandlers) handler({ world, send })
    const signedInUids = new Set(Array.from(world.logins.values(), ({ uid }) => uid))
    for (const chat of [...world.groups.values(), ...world.conversations]) {
      const authorId = pick(simulatedUids.filter(uid => chat.members.has(uid) && !signedInUids.has(uid)))
      if (!authorId || ![...signedInUids].some(uid => chat.members.has(uid))) continue
      const frameType = isGroup(chat) ? 'group_chat' : 'u_user_chat'
      const sendText = (msn = '') =>
        sendMessage({ world, send }, frameType, chat, { uid: authorId, msn, msn_type: 1 /* text */ })

      const lastMessage = chat.messages.at(-1)
      const secondsSinceLast = world.now() - (lastMessage?.send_time ?? 0)
      const awaitsReply = lastMessage && signedInUids.has(lastMessage.uid) && secondsSinceLast < 30
      if (awaitsReply) {
        // The delay depends on the message id, so no state is needed.
        if (secondsSinceLast >= 3 + (lastMessage.log_id % 4)) sendText(pick(replyTexts))
      } else if (isGroup(chat) && Math.random() < 1 / SECONDS_BETWEEN_GROUP_TEXTS) sendText(pick(groupTexts))
    }
  }, 1000)
  timer.unref()
  return () => clearInterval(timer)
}
