import type { FaqCategory, FaqQuestion } from './questions'

/** The matching questions of a category, or of all with an empty key. Categories without a match are left out. */
export function filterQuestions(groups: readonly FaqCategory[], key: string, searchText: string): FaqCategory[] {
  const keyword = searchText.trim().toLowerCase()
  return groups.filter(group => !key || group.key === key).flatMap((group) => {
    const items = group.items.filter(({ question, answer }) => `${group.name} ${question} ${answer}`.toLowerCase().includes(keyword))
    return items.length ? { ...group, items } : []
  })
}

export const findQuestion = (groups: readonly FaqCategory[], isMatch: (question: FaqQuestion) => boolean) =>
  groups.flatMap(({ items }) => items).find(isMatch)
