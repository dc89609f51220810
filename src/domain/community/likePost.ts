import { graphicStartApi } from '@/api/community'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import { toggleLike } from '@/screen/optimisticToggle'
import type { CardPost } from './post'

/** Likes or unlikes a post on every page that shows it. */
export const likePost = (post: Pick<CardPost, 'id' | 'liked' | 'likes'>) =>
  toggleLike(`post ${post.id}`, post, {
    show: change => announceChange('post', post.id, change),
    async send(liked) {
      await graphicStartApi(post.id, { status: liked ? 1 : 0 }) // the request that sets or removes a like
      toast(liked ? '点赞成功' : '取消点赞成功', 'success')
    },
  })
