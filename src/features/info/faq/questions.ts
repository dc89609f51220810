import type { FaqCategoryRecord, FaqRecord } from '@/api/faq'

/** A category, without its questions. */
export interface FaqTab {
  id: string
  /** Identifies the category's tab and section on the page. The server can send a key that differs from `id`. */
  key: string
  name: string
}

export interface FaqQuestion {
  id: string
  question: string
  answer: string
}

export interface FaqCategory extends FaqTab {
  items: readonly FaqQuestion[]
}

const readCategory = ({ id, key, name }: FaqCategoryRecord, index: number): FaqTab => {
  const categoryId = String(id ?? index + 1)
  return { id: categoryId, key: String(key || categoryId), name: name.trim() || `分类${index + 1}` }
}

export const readCategories = (categories: readonly FaqCategoryRecord[]) => categories.map(readCategory)

type Group = FaqTab & { items: FaqQuestion[] }

/** A question names its category by id, key or name. */
const findGroup = (groups: readonly Group[], category: string, name: string) =>
  groups.find(({ id, key }) => id === category || key === category) ?? groups.find(group => group.name === name)

const NO_CATEGORY: FaqTab = { id: '', key: '', name: '' }

/**
 * Groups the questions by category, and leaves out empty categories. `chosen` is the one of `categories` that was
 * requested. A question without a category belongs to it, or else gets a group of its own.
 */
export function readQuestions(
  questions: readonly FaqRecord[],
  categories: readonly FaqTab[],
  chosen = NO_CATEGORY,
): FaqCategory[] {
  const groups: Group[] = categories.map(category => ({ ...category, items: [] }))
  for (const [index, { id, category_id, category_name, question, answer }] of questions.entries()) {
    if (!question.trim()) continue
    const category = String(category_id ?? chosen.id)
    const name = category_name || chosen.name
    let group = findGroup(groups, category, name)
    if (!group) {
      const groupId = category || name || `other-${index + 1}`
      group = { id: groupId, key: groupId, name: name || '其他问题', items: [] }
      groups.push(group)
    }
    // Not the position, which changes with each search.
    group.items.push({ id: String(id ?? question), question, answer })
  }
  return groups.filter(({ items }) => items.length)
}
