import { firstNonEmptyText, isRecord, pickAll } from '@/domain/fields'

const readTagName = (tag: unknown) =>
  firstNonEmptyText(...(isRecord(tag) ? pickAll(tag, 'tag_name', 'name', 'title', 'label', 'tag') : [tag]))

/** A group's tags as texts. Accepts a list of texts or records, JSON, or a comma-separated text. */
export function parseGroupTags(tags: unknown): string[] {
  if (Array.isArray(tags)) return tags.map(readTagName).filter(Boolean)
  const text = firstNonEmptyText(tags)
  try {
    const parsed: unknown = JSON.parse(text)
    return parseGroupTags(Array.isArray(parsed) ? parsed : [parsed])
  } catch {
    // not JSON
    return text
      .split(/[,，]/)
      .map(tag => tag.trim())
      .filter(Boolean)
  }
}
