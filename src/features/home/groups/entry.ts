import { findRows, firstNonEmptyText, firstPresent, isRecord, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { parseGroupTags } from '@/domain/groups/tags'
import { readDemand } from './demand'

/** A group that the home tab recommends. */
export interface GroupEntry {
  id: number
  /** Public; it may be missing. */
  number: string
  name: string
  avatar: string
  intro: string
  tags: string[]
  /** Of the first members; they stand for a group without a picture. */
  faces: string[]
  /** Nothing when the record doesn't say. */
  memberCount: number | undefined
  /** How many cards came today. */
  demandCount: number
  /** What the newest cards say. */
  demand: string[]
}

const MOST_TAGS = 4
const MOST_FACES = 9
const MOST_DEMAND = 10

function readCount(value: unknown) {
  const count = Number(value ?? Number.NaN)
  return count >= 0 ? Math.floor(count) : undefined
}

function readEntry(group: Fields): GroupEntry | undefined {
  const first = (...names: string[]) => firstPresent(...valuesOf(group, ...names))
  const id = Math.floor(Number(first('group_id', 'id')))
  if (!(id > 0)) return undefined
  const cards = Array.isArray(group.cards) ? group.cards : []
  const faces = valuesOf(group, 'early_member_avatars').find(Array.isArray) ?? []
  return {
    id,
    number: firstNonEmptyText(first('group_number')),
    name: firstNonEmptyText(recordOf(group, 'member_info').group_remark, ...valuesOf(group, 'group_remark', 'group_name', 'name')) || '群聊',
    avatar: firstNonEmptyText(...valuesOf(group, 'group_avatar', 'avatar')),
    intro: firstNonEmptyText(...valuesOf(group, 'group_intro', 'intro')),
    tags: parseGroupTags(valuesOf(group, 'tags', 'tag_list').find(tags => Array.isArray(tags) ? tags.length : tags)).slice(0, MOST_TAGS),
    faces: faces.map(face => firstNonEmptyText(face)).filter(Boolean).slice(0, MOST_FACES),
    memberCount: readCount(first('member_count', 'members_count')),
    demandCount: readCount(first('today_card_count')) ?? cards.length,
    demand: readDemand(cards, MOST_DEMAND),
  }
}

/** Each group once, in the server's order. */
export function readEntries(answer: unknown): GroupEntry[] {
  const entries = findRows(answer, 'groups').filter(isRecord).flatMap(group => readEntry(group) ?? [])
  return entries.filter(({ id }, place) => entries.findIndex(entry => entry.id === id) === place)
}
