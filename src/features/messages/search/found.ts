import { firstNonEmptyText, firstPresent, isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import type { Chat } from '@/domain/messages/chat'
import { formatInlineEmojiPreview } from '@/domain/messages/inlineEmoji'
import type { Known } from '@/domain/messages/openChat'
import { getGroupMessageSenderName } from '@/domain/messages/sender'
import { getUserDisplayName } from '@/domain/people/names'
import { formatFoundTime } from './time'

/** One row of what a search has found. */
export interface Found {
  key: string
  kind: 'group' | 'member' | 'message' | 'contact'
  title: string
  avatar: string
  /** Members' pictures, where they stand for a group. */
  faces: readonly string[]
  /** Up to two further lines; what was looked for may stand in them. */
  lines: readonly string[]
  time: string
  /** The conversation that it leads to. */
  chat?: Chat
  known?: Known
  /** Of messages: how many there are in this group. */
  matches: number
}

export const kindNames = { group: '群聊', member: '群成员', message: '聊天记录', contact: '联系人' }

const text = (record: unknown, ...names: string[]) => firstNonEmptyText(...valuesOf(record, ...names))
const filled = (...lines: string[]) => lines.filter(Boolean)

function readFaces(entry: Fields) {
  const members = valuesOf(entry, 'group_avatar_members', 'avatar_members').find(Array.isArray) ?? []
  return members.map((member: unknown) => isRecord(member)
    ? text([member.user, member.member].find(isRecord) ?? member, 'avatar', 'user_avatar', 'avatar_url')
    : firstNonEmptyText(member)).filter(Boolean)
}

/** Of several texts the one with the words that were looked for, otherwise the first. */
const whyFound = (words: string, ...texts: string[]) => texts.find(one => one.toLowerCase().includes(words.toLowerCase())) || texts.find(Boolean) || ''

const readTags = (tags: unknown) => Array.isArray(tags) ? tags.map(tag => text(tag, 'tag_name', 'name', 'title')).filter(Boolean).join(' / ') : ''

function readGroup(entry: Fields): Found | undefined {
  const groupId = firstPresent(...valuesOf(entry, 'group_id'), entry.id)
  const groupNumber = text(entry, 'group_number')
  if (groupId === undefined && !groupNumber) return undefined
  const [groupRemark, groupName] = [text(entry, 'group_remark'), text(entry, 'group_name', 'name')]
  const title = groupRemark || groupName || '群聊'
  const count = text(entry, 'member_count', 'member_num')
  return {
    key: `group_${groupId ?? groupNumber}`,
    kind: 'group',
    title,
    avatar: text(entry, 'group_avatar', 'avatar'),
    faces: readFaces(entry),
    lines: filled(filled(groupNumber && `群号：${groupNumber}`, count && `${count}人`).join(' · '), readTags(entry.tags) || text(entry, 'group_tag')),
    get time() { return formatFoundTime(firstPresent(...valuesOf(entry, 'update_time', 'create_time'))) },
    chat: { kind: 'group', group_id: Number(groupId) || 0 },
    known: { groupNumber, groupName, groupRemark, memberCount: Number(count) || null },
    matches: 0,
  }
}

function readMember(entry: Fields, place: number): Found {
  const user = recordOf(entry, 'user', 'member', 'user_info')
  const group = recordOf(entry, 'group', 'group_info')
  const groupId = firstPresent(...valuesOf(entry, 'group_id'), ...valuesOf(group, 'group_id'))
  const groupNumber = text(entry, 'group_number') || text(group, 'group_number')
  const uid = firstPresent(...valuesOf(entry, 'uid', 'user_id'), ...valuesOf(user, 'uid', 'user_id'))
  const groupName = text(entry, 'group_name') || text(group, 'group_remark', 'group_name', 'name')
  return {
    key: `member_${groupId ?? (groupNumber || place)}_${uid ?? place}`,
    kind: 'member',
    title: nameIn(user, entry, uid),
    avatar: text(entry, 'avatar', 'user_avatar') || text(user, 'avatar', 'user_avatar'),
    faces: [],
    lines: filled(groupName && `在群：${groupName}`, text(entry, 'match_text', 'remark', 'group_nickname')),
    time: '',
    chat: groupId === undefined && !groupNumber ? undefined : { kind: 'group', group_id: Number(groupId) || 0 },
    known: { groupNumber, groupName: text(entry, 'group_name') || text(group, 'group_name', 'name'), groupRemark: text(group, 'group_remark') },
    matches: 0,
  }
}

function readMessages(entry: Fields): Found | undefined {
  const groupId = firstPresent(...valuesOf(entry, 'group_id'))
  if (groupId === undefined) return undefined
  const latest = recordOf(entry, 'latest')
  const title = text(entry, 'group_name') || '未知'
  const matches = Math.max(1, Number(entry.match_count) || 1)
  return {
    key: `message_${groupId}`,
    kind: 'message',
    title,
    avatar: text(entry, 'group_avatar'),
    faces: readFaces(entry),
    lines: matches > 1 ? [] : filled(formatInlineEmojiPreview(firstNonEmptyText(latest.plain_text, latest.msn))),
    get time() { return formatFoundTime(latest.create_time) },
    chat: { kind: 'group', group_id: Number(groupId) },
    known: { groupName: title, log_id: text(latest, 'log_id') },
    matches,
  }
}

function readContact(entry: Fields, place: number, words: string): Found {
  const person = recordOf(entry, 'user', 'contact', 'user_info')
  const uid = firstPresent(...valuesOf(entry, 'uuid', 'uid', 'user_id', 'contact_uid'), ...valuesOf(person, 'uuid', 'uid', 'user_id'))
  const title = nameIn(person, entry, uid)
  const nickname = text(entry, 'nickname', 'nick_name') || text(person, 'nickname', 'nick_name', 'name')
  return {
    key: `contact_${uid ?? place}`,
    kind: 'contact',
    title,
    avatar: text(entry, 'avatar', 'user_avatar') || text(person, 'avatar', 'user_avatar'),
    faces: [],
    lines: filled(
      nickname && nickname !== title ? `昵称：${nickname}` : '',
      whyFound(words, text(entry, 'reliability_remark', 'tag_name'), readTags(valuesOf(entry, 'tags', 'contact_tags').find(Array.isArray))),
    ),
    time: '',
    chat: uid === undefined ? undefined : { kind: 'private', uuid: uid },
    matches: 0,
  }
}

/** What stands beside the person says more than what the person's own record says. */
const nameIn = (person: Fields, entry: Fields, uid: unknown) =>
  getUserDisplayName({ ...person, ...Object.fromEntries(Object.entries(entry).filter(([, value]) => firstNonEmptyText(value))), uid })

/** One of several messages in a group. */
interface FoundLine {
  key: string | number
  logId?: string | number
  sender: string
  avatar: string
  text: string
  time: string
}

export function readFoundLine(message: Fields, place: number): FoundLine {
  const logId = firstPresent(message.log_id)
  const user = recordOf(message, 'user')
  return {
    key: logId ?? `line${place}`,
    logId,
    sender: getGroupMessageSenderName(message) || '未知',
    avatar: firstNonEmptyText(message.sender_avatar, user.avatar),
    text: formatInlineEmojiPreview(firstNonEmptyText(message.plain_text, message.msn, message.content)),
    get time() { return formatFoundTime(message.create_time) },
  }
}

/** Groups first, then members, messages and contacts, each kind in the server's order. */
export function readFound(reply: unknown, words: string): Found[] {
  const data = recordOf({ reply }, 'reply')
  const payload = isRecord(data.data) ? data.data : data
  const rows = <Row>(name: string, read: (entry: Fields, place: number, words: string) => Row) => {
    const entries = payload[name]
    return Array.isArray(entries) ? entries.filter(isRecord).map((entry, place) => read(entry, place, words)) : []
  }
  return [...rows('groups', readGroup), ...rows('members', readMember), ...rows('messages', readMessages), ...rows('contacts', readContact)]
    .filter(row => row !== undefined)
}
