import type { ContactTag } from '@/api/contacts'

/** A tag on a user's own profile or on a contact. */
export interface ProfileTag {
  /** 0 until the server has saved the tag. */
  tag_id: number
  tag_name: string
  color: string
  /** 1: available to all users. 2: the user's own, for their profile. 3: the user's own, for a contact. */
  tag_source: number
  /** A tap selects a leaf, even if it has children. A tap on any other tag opens its children, if it has some. */
  is_leaf: boolean
  children: ProfileTag[]
}

export const DEFAULT_TAG_COLOR = '#ff6b3a'

export const removeWhitespace = (text: string) => text.replace(/\s/g, '')

type NamedTag = Pick<ContactTag, 'tag_id' | 'tag_name'>

/** Tags with the same key are equal. New tags are compared by name, because they have no id yet. */
export const getTagKey = ({ tag_id, tag_name }: NamedTag) => (Number(tag_id) > 0 ? `id_${tag_id}` : `name_${tag_name}`)

export const opensChildren = ({ children, is_leaf }: ProfileTag) => children.length > 0 && !is_leaf

/** Removes duplicates and tags without a name. */
export function removeDuplicateTags<Tag extends NamedTag>(tags: readonly Tag[]) {
  const seenKeys = new Set<string>()
  return tags.filter(tag => {
    if (!tag.tag_name.trim() || seenKeys.has(getTagKey(tag))) return false
    seenKeys.add(getTagKey(tag))
    return true
  })
}

/**
 * Converts the server's tags for the editor. Tags without a colour get `color`, and children without one get
 * `DEFAULT_TAG_COLOR`.
 */
export const readTags = (tags: readonly ContactTag[], color = DEFAULT_TAG_COLOR): ProfileTag[] =>
  removeDuplicateTags(
    tags.map(tag => {
      const children = readTags(tag.children ?? [])
      return {
        tag_id: Number(tag.tag_id) || 0,
        tag_name: removeWhitespace(tag.tag_name),
        color: tag.color || color,
        tag_source: tag.tag_source || 1,
        is_leaf: tag.is_leaf ?? !children.length,
        children,
      }
    }),
  )
