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

export const readCategories = (categories: readonly FaqCategoryRecord[]): FaqTab[] => categories.map(({ id, key, name }, index) => {
  const categoryId = String(id ?? index + 1)
  return { id: categoryId, key: String(key || categoryId), name: name.trim() || `分类${index + 1}` }
})

/**
 * Groups the questions by category, and leaves out empty categories. `chosen` is the category that was requested. A question names its
 * category by id, key or name. One without a category belongs to the chosen one, or else gets a group of its own.
 */
export function readQuestions(questions: readonly FaqRecord[], categories: readonly FaqTab[], chosen?: FaqTab): FaqCategory[] {
  const groups: (FaqTab & { items: FaqQuestion[] })[] = []
  function findOrAddGroup(tab: FaqTab) {
    const existingGroup = groups.find(({ id }) => id === tab.id)
    if (!existingGroup) groups.push({ ...tab, items: [] })
    return existingGroup ?? groups.at(-1)!
  }
  const addGroupFor = (id: string, name = '') => findOrAddGroup({ id, key: id, name: name || '其他问题' })
  for (const tab of chosen ? [...categories, chosen] : categories) findOrAddGroup(tab)

  for (const [index, { id, category_id, category_name, question, answer }] of questions.entries()) {
    if (!question.trim()) continue
    const categoryId = String(category_id ?? chosen?.id ?? '')
    const name = category_name || chosen?.name
    const group = groups.find(group => categoryId && (group.id === categoryId || group.key === categoryId))
      ?? groups.find(group => name && group.name === name)
      ?? addGroupFor(categoryId || name || `other-${index + 1}`, name)
    group.items.push({ id: String(id ?? `${categoryId || 'faq'}-${index + 1}`), question, answer })
  }
  return groups.filter(({ items }) => items.length)
}
