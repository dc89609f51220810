import type { PostPage } from '@/api/community'
import { followPosts, readPost } from '@/domain/community/post'
import { usePagedList } from '@/screen/usePagedList'

/** Posts, page by page, whatever is asked for. */
export const usePosts = (ask: (paging: { page: number, limit: number }) => Promise<{ data: PostPage }>, limit?: number) =>
  usePagedList(async (page, limit) => (await ask({ page, limit })).data.list.map(readPost), { key: ({ id }) => id, limit, follows: followPosts })
