import { answerFailure } from '@/screen/answerFailure'
import { asMember } from '@/screen/asMember'

interface Liked {
  id: string | number
  liked: boolean
  likes: number
}

interface Ways {
  like: (id: string | number) => Promise<unknown>
  unlike: (id: string | number) => Promise<unknown>
}

/** The heart turns at once; when the server doesn't agree it turns back, and the person reads why. */
export function useLikes<Item extends Liked>({ like, unlike }: Ways, change: (item: Item, now: Pick<Liked, 'liked' | 'likes'>) => void) {
  const sending = new Set<Liked['id']>()

  return (item: Item) => asMember(async () => {
    const { id, liked, likes } = item
    if (!id || sending.has(id)) return
    sending.add(id)
    change(item, { liked: !liked, likes: Math.max(0, likes + (liked ? -1 : 1)) })
    try {
      await (liked ? unlike(id) : like(id))
    } catch (error) {
      change(item, { liked, likes })
      void answerFailure(error, '点赞失败')
    } finally {
      sending.delete(id)
    }
  })
}
