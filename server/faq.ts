/*
 * Serves the app's built-in questions by category, search or id, from one flat list made at start.
 */
import type { FaqCategoryRecord, FaqRecord } from '@/api/faq'
import { builtInFaq } from '@/features/info/faq/builtIn'
import { createRoutes, paged, refuse } from './routes'

export const routes = createRoutes()

/** The same questions as those built into the app. */
const questions = builtInFaq.flatMap(({ id: category_id, name: category_name, items }) =>
  items.map(({ id, question, answer }) => ({ id, question, answer, category_id, category_name })),
)

routes.public.get<FaqCategoryRecord[]>('faq/categories', () =>
  builtInFaq.map(({ id, key, name }) => ({ id, key, name })),
)

// Ids are compared as text, without conversion. The keyword ignores case and may be in the
// question or the answer; an empty one matches every row.
routes.public.get<{ list: FaqRecord[]; count: number }>('faq/list', ({ query }) => {
  const { category_id, keyword = '' } = query
  return paged(
    questions.filter(
      row =>
        (!category_id || row.category_id === category_id) &&
        `${row.question}${row.answer}`.toLowerCase().includes(keyword.toLowerCase()),
    ),
    query,
  )
})

routes.public.get<FaqRecord>(
  'faq/detail/:id',
  ({ params }) => questions.find(({ id }) => id === params.id) ?? refuse('问题不存在'),
)
