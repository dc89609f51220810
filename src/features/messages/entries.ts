import { firstNonEmptyText, isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getUserDisplayName } from '@/domain/people/names'
import { inLine } from '@/ui/inLine'

const things: Record<number, string> = { 1: '发布商品', 2: '发布需求', 3: '社区作品' }

const nameOf = (person: unknown) => {
  const name = getUserDisplayName(isRecord(person) ? person : null)
  return name === '用户' ? '' : inLine(name)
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
