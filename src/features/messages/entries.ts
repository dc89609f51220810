import { firstNonEmptyText, isRecord } from '@/domain/messages/fields'
import type { Fields } from '@/domain/messages/fields'
import { getUserDisplayName } from '@/domain/people/names'
import { formatClock, formatDate, readTime } from '@/ui/formatTime'

const things: Record<number, string> = { 1: '发布商品', 2: '发布需求', 3: '社区作品' }

const nameOf = (person: unknown) => {
  const name = getUserDisplayName(isRecord(person) ? person : null)
  return name === '用户' ? '' : name
}

/** The last thing that somebody did to what the person had published: "顾南评论了你：这批内存还有吗？" */
export function describeNotice(notice?: Fields) {
  if (!isRecord(notice?.reply)) return ''
  const [type, about] = [Number(notice.notice_type), Number(notice.pk_type)]
  const isAboutComment = Number(notice.comment_id) !== 0
  const did = {
    2: `评论了你：${firstNonEmptyText(notice.notice)}`,
    3: isAboutComment && about !== 3 ? '赞了你的评论' : `赞了你的${things[about] ?? things[3]}`,
    4: `收藏了你的${about === 1 ? things[1] : things[2]}`,
  }[type]
  return nameOf(notice.reply) + (did ?? '')
}

export const describeFollower = (follow?: Fields) => follow ? `${nameOf(follow.follower ?? follow)}关注了你` : '暂无消息'

/** 06-12 */
export function formatDay(time: unknown) {
  const moment = readTime(time)
  return moment ? formatDate(moment).slice(5) : ''
}

/** 09:07 today, the day otherwise. */
export function formatNoticeTime(time: unknown) {
  const moment = readTime(time)
  return moment && formatDate(moment) === formatDate(Date.now()) ? formatClock(moment) : formatDay(time)
}
