import { graphicStartApi } from '@/api/community'
import { toast } from '@/platform/feedback'
import { answerFailure } from '@/screen/answerFailure'
import { asMember } from '@/screen/asMember'
import { announceChange } from '@/screen/changes'
import type { CardPost } from './post'

const sending = new Set<string>()

/** The heart turns at once on every page that shows the post; when the server doesn't agree it turns back, and the person reads why. */
export const likePost = ({ id, liked, likes }: Pick<CardPost, 'id' | 'liked' | 'likes'>) => asMember(async () => {
  if (sending.has(id)) return
  sending.add(id)
  announceChange('post', id, { liked: !liked, likes: Math.max(0, likes + (liked ? -1 : 1)) })
  try {
    await graphicStartApi(id, { status: liked ? 0 : 1 })
    toast(liked ? '取消点赞成功' : '点赞成功', 'success')
  } catch (error) {
    announceChange('post', id, { liked, likes })
    await answerFailure(error, '操作失败')
  } finally {
    sending.delete(id)
  }
})
