import type { Message } from '../chats'
import { onDay } from '../time'
import { knownUids } from './people'

export type Draft = Omit<Message, 'log_id'>

/**
 * Conversations are written down as people would tell them, a message a line:
 *
 *     3天前 09:12 陈屿：上海仓今天到了 40 张 4090，需要的私我
 *     12分钟前 顾南：[图片 /art/photo-boxes.svg]
 *     12分钟前 系统：沈亦辰加入了群聊
 *
 * Whoever is called with an @ finds the message marked.
 */
export function readScript(script: string, now: number): Draft[] {
  return script.trim().split('\n').map((line) => {
    const [, days, hour, minute, minutes, name, text] = /^\s*(?:(\d+)天前 (\d+):(\d+)|(\d+)分钟前) (.+?)：(.*)$/.exec(line)!
    const picture = /^\[图片 (.+)\]$/.exec(text!)?.[1]
    const called = [...text!.matchAll(/@(\S+)/g)].flatMap(([, called]) => knownUids.get(called!) ?? [])
    return {
      uid: knownUids.get(name!) ?? 0,
      msn: picture ?? text,
      msn_type: picture ? 3 : 1,
      send_time: minutes ? now - Number(minutes) * 60 : onDay(now, Number(days), Number(hour), Number(minute)),
      ...name === '系统' && { is_system: 1 },
      ...called.length && { at_user_ids: called },
    }
  })
}
