import { plantDetailApi } from '@/api/community'
import type { Id } from '@/api/parameters'
import { readPost } from '@/domain/community/post'
import { announceRemoval, loadAndAnnounce } from '@/screen/changes'
import { useAppStore } from '@/session/store'

const throwRefusal = (message: string, status: number): never => {
  throw Object.assign(new Error(message), { status })
}

/** Throws if the post was deleted. The server may refuse the request or send an empty reply. */
export const fetchPost = async (id: Id) =>
  (await plantDetailApi(id)).data ?? throwRefusal('内容不存在，可能被删除了哦~', 404)

/** Also throws if the post belongs to another user. */
export async function fetchOwnPost(id: Id) {
  const post = await fetchPost(id)
  const isOwn = post.is_author ?? String(post.uid) === String(useAppStore().uid)
  return isOwn ? post : throwRefusal('这是别人发布的内容，不能编辑', 403)
}

/**
 * Loads a post, and updates it on all pages: it may have been approved or deleted since. Returns nothing for a deleted
 * one.
 */
export async function loadPost(id: Id) {
  const { data } = await loadAndAnnounce(
    'post',
    id,
    () => plantDetailApi(id),
    ({ data }) => {
      if (!data) return undefined
      const { followed: _, ...post } = readPost(data) // whom the viewer follows is announced with the person
      return post
    },
  )
  if (!data) announceRemoval('post', id)
  return data ? readPost(data) : undefined
}
