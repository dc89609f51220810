import type { ContactTag } from '@/api/contacts'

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

type NamedTag = Pick<ContactTag, 'tag_id' | 'tag_name'>

/** Two tags with the same key are one. */
export const keyOf = ({ tag_id, tag_name }: NamedTag) => Number(tag_id) > 0 ? `id_${tag_id}` : `name_${tag_name}`

export const leadsOn = ({ children, is_leaf }: ProfileTag) => children.length > 0 && !is_leaf

/** Each tag once, and none without a name. */
export function distinctTags<Tag extends NamedTag>(tags: readonly Tag[]) {
  const seen = new Set<string>()
  return tags.filter(tag => tag.tag_name.trim() && !seen.has(keyOf(tag)) && seen.add(keyOf(tag)))
}

/** Tags as they can be chosen. */
export const readTags = (tags: readonly ContactTag[], color = DEFAULT_TAG_COLOR): ProfileTag[] => distinctTags(tags.map((tag) => {
  const children = readTags(tag.children ?? [])
  return {
    tag_id: Number(tag.tag_id) || 0,
    tag_name: withoutBlanks(tag.tag_name),
    color: tag.color || color,
    tag_source: tag.tag_source || 1,
    is_leaf: tag.is_leaf ?? !children.length,
    children,
  }
}))
