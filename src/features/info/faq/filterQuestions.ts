import { matchesSearch } from '@/ui/matchesSearch'
import type { FaqCategory, FaqQuestion } from './questions'

/**
 * The matching questions of the category `key`, or of all categories if `key` is empty. Categories without a match are
 * left out.
 */
export function filterQuestions(groups: readonly FaqCategory[], key: string, searchText: string): FaqCategory[] {
  return groups
    .filter(group => !key || group.key === key)
    .flatMap(group => {
      const items = group.items.filter(({ question, answer }) =>
        matchesSearch(`${group.name} ${question} ${answer}`, searchText),
      )
      return items.length ? { ...group, items } : []
    })
}

export const findQuestion = (groups: readonly FaqCategory[], isMatch: (question: FaqQuestion) => boolean) =>
  groups.flatMap(({ items }) => items).find(isMatch)

/** Recognises a question by its id or text, because the server may have other ids than the built-in questions. */
export const isSameQuestion = (one: FaqQuestion) => (other: FaqQuestion) =>
  other.id === one.id || other.question === one.question
