import type { Message } from '../chats'
import { getTimeDaysAgo } from '../time'
import { uidByName } from './people'

export type Draft = Omit<Message, 'log_id'>

/**
 * Parses conversations with one message per line:
 *
 *     3天前 09:12 陈屿：上海仓今天到了 40 张 4090，需要的私我
 *     12分钟前 顾南：[图片 /art/photo-boxes.svg]
 *     12分钟前 系统：沈亦辰加入了群聊
 *     12分钟前 顾南：[商品 16]
 *     12分钟前 顾南：[二手 {"id":112,"title":"RTX 4090"}]
 *     12分钟前 顾南：[26 {"title":"…"}]     any other message, by its type
 *
 * An @ with a name mentions that user.
 */
export function readScript(script: string, now: number): Draft[] {
  return script
    .trim()
    .split('\n')
    .map(line => {
      const [, daysAgo, hour, minute, minutesAgo, name, text] = /^\s*(?:(\d+)天前 (\d+):(\d+)|(\d+)分钟前) (.+?)：(.*)$/.exec(line)!
      const [, kind, content] = /^\[(图片|商品|二手|\d+) (.+)\]$/.exec(text!) ?? []
      const mentionedIds = [...text!.matchAll(/@(\S+)/g)].flatMap(([, called]) => uidByName.get(called!) ?? [])
      return {
        uid: uidByName.get(name!) ?? 0,
        msn: content ?? text!,
        msn_type: kind ? ({ 图片: 3, 商品: 4, 二手: 9 }[kind] ?? Number(kind)) : 1 /* text */,
        send_time: minutesAgo ? now - Number(minutesAgo) * 60 : getTimeDaysAgo(now, Number(daysAgo), Number(hour), Number(minute)),
        ...(name === '系统' && { is_system: 1 }),
        ...(mentionedIds.length && { at_user_ids: mentionedIds }),
      }
    })
}
