import { usePagedList } from '@/screen/usePagedList'
import { followAuthors, readAuthor } from './author'

/** People, page by page, whatever is asked for. Those whose account is gone have no id. */
export const useAuthors = (ask: (paging: { page: number, limit: number }) => Promise<{ data: { list: Parameters<typeof readAuthor>[0][] } }>) =>
  usePagedList(async (page, limit) => (await ask({ page, limit })).data.list.map(readAuthor), { key: ({ uid }) => uid || {}, follows: followAuthors })
