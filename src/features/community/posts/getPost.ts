import { plantDetailApi } from '@/api/community'
import type { Id } from '@/api/parameters'

/** Fails for a post that is gone, whether the server refuses it or answers nothing. */
export async function getPost(id: Id) {
  const { data } = await plantDetailApi(id)
  if (!data) throw Object.assign(new Error('内容不存在，可能被删除了哦~'), { status: 404 })
  return data
}
