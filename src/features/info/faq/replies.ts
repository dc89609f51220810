import { isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

/**
 * The server's questions come plain or in an envelope within the envelope, in one list or in groups, and under several
 * names. Here they become groups of questions. Nothing is ever missing in them: a text that isn't there is empty.
 */

export interface FaqTab {
  id: string
  /** Names the category in the page. */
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

const idNames = ['category_id', 'categoryId']
const nameNames = ['category_name', 'categoryName']
const questionNames = ['question', 'problem', 'ask']
const answerNames = ['answer', 'content', 'reply', 'solution', 'description']

const isFilled = (value: unknown) => value != null && String(value).trim() !== ''

/** The first of these values that says something, as a text. */
const first = (...values: unknown[]) => String(values.find(isFilled) ?? '')
const firstOf = (record: Fields, ...names: string[]) => first(...names.map(name => record[name]))

function readPayload(reply: unknown): unknown {
  if (!isRecord(reply)) return reply || {}
  const { data } = reply
  if ('status' in reply && isRecord(data) && 'status' in data) return data.data || {}
  if ('status' in reply && 'data' in reply) return data || {}
  return typeof data === 'object' && data ? data : reply
}

function findList(reply: unknown, names: string[]): unknown[] {
  const payload = readPayload(reply)
  if (Array.isArray(payload)) return payload
  if (!isRecord(payload)) return []
  const found = [...names, 'list', 'items', 'records', 'questions', 'faqs', 'categories'].map(name => payload[name]).find(Array.isArray)
  return found ?? (payload.data && payload.data !== payload ? findList(payload.data, names) : [])
}

const findRows = (reply: unknown, ...names: string[]) => findList(reply, names).map(row => isRecord(row) ? row : {})

/** The answer to one question; empty when the server has none. */
export function readAnswer(reply: unknown) {
  const places = (record: unknown) => isRecord(record) ? [record.data, record.detail, record.faq, record.question] : []
  const payload = readPayload(reply)
  const outer = isRecord(reply) ? reply.data : undefined
  return first(...[payload, ...places(payload), reply, outer, ...places(outer)].filter(isRecord).map(record => firstOf(record, ...answerNames)))
}

/** Only letters, digits and marks that an element's id may have; otherwise the place in the list counts. */
function keyFor(id: unknown, place: number) {
  const words = String(id || place + 1).trim().toLowerCase().replace(/[^a-z0-9_-]+/g, '-').replace(/^-+|-+$/g, '')
  return `faq-category-${words || place + 1}`
}

function readCategory(row: Fields, place: number): FaqTab {
  const id = first(firstOf(row, ...idNames, 'id', 'value', 'key'), place + 1)
  return { id, key: String(row.key || keyFor(id, place)), name: first(firstOf(row, ...nameNames, 'name', 'title', 'label'), `分类${place + 1}`) }
}

export const readCategories = (reply: unknown) => findRows(reply, 'categories').map(readCategory)

/** An entry that isn't a question itself makes way for those that it holds; they take its id and name along. */
function unfold(row: Fields, place: number): Fields[] {
  const children = ['items', 'children', 'questions', 'faqs', 'list'].map(name => row[name]).find(Array.isArray)
  if (!children || firstOf(row, ...questionNames)) return [row]
  const group = {
    groupId: first(firstOf(row, ...idNames, 'id', 'key'), place + 1),
    groupName: firstOf(row, ...nameNames, 'name', 'title', 'label'),
  }
  return children.map(child => ({ ...isRecord(child) && child, ...group }))
}

/** The questions of an answer in their categories, without the empty ones. `chosen` is the category that was asked for. */
export function readQuestions(reply: unknown, categories: readonly FaqTab[], chosen?: FaqTab): FaqCategory[] {
  const groups: (FaqTab & { items: FaqQuestion[] })[] = []
  function groupFor(tab: FaqTab) {
    const known = groups.find(({ id }) => id === tab.id)
    if (!known) groups.push({ ...tab, items: [] })
    return known ?? groups.at(-1)!
  }
  for (const tab of chosen ? [...categories, chosen] : categories) groupFor(tab)

  findRows(reply, 'faqs', 'questions').flatMap(unfold).forEach((row, place) => {
    const question = firstOf(row, 'question', 'title', 'name', 'problem', 'ask')
    if (!question) return
    const category = isRecord(row.category) ? row.category : {}
    const categoryId = first(firstOf(row, ...idNames), category.id, row.groupId, chosen?.id)
    const categoryName = first(firstOf(row, ...nameNames), category.name, category.title, row.groupName, chosen?.name)
    const group = groups.find(({ id, key }) => categoryId && (id === categoryId || key === categoryId))
      ?? groups.find(({ name }) => categoryName && name === categoryName)
      ?? groupFor(readCategory({ id: categoryId || categoryName || `other-${place + 1}`, name: categoryName || '其他问题' }, groups.length))
    group.items.push({
      id: first(firstOf(row, 'id', 'faq_id', 'faqId', 'question_id', 'questionId'), `${categoryId || 'faq'}-${place + 1}`),
      question,
      answer: firstOf(row, ...answerNames),
    })
  })
  return groups.filter(({ items }) => items.length)
}
