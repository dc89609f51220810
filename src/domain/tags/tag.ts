import { isRecord, readFlag } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'

/** What people say about themselves, or note about a contact. */
export interface ProfileTag {
  /** 0 until the server knows the tag. */
  tag_id: number
  tag_name: string
  color: string
  /** 1: offered to everybody, 2: made up for the own profile, 3: made up for a contact. */
  tag_source: number
  /** A tag with children that isn't a leaf only leads to them. */
  is_leaf: boolean
  children: ProfileTag[]
}

export const DEFAULT_TAG_COLOR = '#ff6b3a'

export const withoutBlanks = (text: string) => text.replace(/\s/g, '')

/** Two tags with the same key are one. */
export const keyOf = ({ tag_id, tag_name }: ProfileTag) => tag_id > 0 ? `id_${tag_id}` : `name_${tag_name}`

export const leadsOn = ({ children, is_leaf }: ProfileTag) => children.length > 0 && !is_leaf

const nameFields = ['tag_name', 'name', 'title', 'label', 'text', 'tag', 'value']
const separators = /[,，、/|;；\s]+/

/** Reads tags in any form: records, names, a text of names, or a list of all these. */
export function readTags(source: unknown, { color = DEFAULT_TAG_COLOR, ownSource = 2 } = {}): ProfileTag[] {
  const read = (value: unknown): ProfileTag[] => {
    if (value == null) return []
    if (Array.isArray(value)) return value.flatMap(read)
    if (isRecord(value)) return readRecord(value)
    const names = String(value).split(separators).filter(Boolean)
    return names.map(tag_name => ({ tag_id: 0, tag_name, color, tag_source: ownSource, is_leaf: true, children: [] }))
  }

  function readRecord(record: Record<string, unknown>): ProfileTag[] {
    const tag_name = withoutBlanks(String(nameFields.map(field => record[field]).find(Boolean) ?? ''))
    if (!tag_name) return []
    const children = distinct(read(record.children))
    return [{
      tag_id: readNumber(record.tag_id || record.id),
      tag_name,
      color: String(record.color || color),
      tag_source: readNumber(record.tag_source || record.tag_type || record.type, 1),
      is_leaf: readFlag(record.is_leaf) ?? !children.length,
      children,
    }]
  }

  return distinct(read(source))
}

function distinct(tags: ProfileTag[]) {
  const seen = new Set<string>()
  return tags.filter(tag => !seen.has(keyOf(tag)) && seen.add(keyOf(tag)))
}

/** Only the names, each once. Here tags may also be JSON. */
export const readTagNames = (source: unknown) => [...new Set(readTags(parse(source)).map(tag => tag.tag_name))]

function parse(source: unknown): unknown {
  if (Array.isArray(source)) return source.map(parse)
  if (source === 'null' || source === 'undefined') return undefined
  if (typeof source !== 'string' || !/^\s*[[{]/.test(source)) return source
  try {
    return JSON.parse(source)
  } catch {
    return source
  }
}
