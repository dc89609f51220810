import { firstNonEmptyText, isRecord, pickAll } from '@/domain/fields'

const tagText = (tag: unknown) =>
  firstNonEmptyText(...isRecord(tag) ? pickAll(tag, 'tag_name', 'name', 'title', 'label', 'tag') : [tag])

/** A group's tags as texts. Accepts a list of texts or records, JSON, or a comma-separated text. */
export function parseGroupTags(tags: unknown): string[] {
  if (Array.isArray(tags)) return tags.map(tagText).filter(Boolean)
  const text = firstNonEmptyText(tags)
  try {
    const read: unknown = JSON.parse(text)
    return parseGroupTags(Array.isArray(read) ? read : [read])
  } catch {
    return text.split(/[,，]/).map(tag => tag.trim()).filter(Boolean)
  }
}
