import { createPlantApi, userArticleLst } from '@/api/community'
import type { CommunityPostForm } from '@/api/community'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { ifMatches } from '@/session/lostReply'
import { useAppStore } from '@/session/store'
import { withoutTextPictures } from './postForm'

/** The user's latest posts, including those that are still under review. */
async function fetchLatestPosts() {
  const { data } = await userArticleLst(useAppStore().uid!, { page: 1, limit: 10, is_type: '' })
  return data.list
}

/**
 * Publishes a new post. Pictures that were drawn from its text don't tell whether two requests are the same: they are
 * drawn again when the editor is opened again, and get another URL.
 */
export const postCall = createIdempotentCall('post', {
  send: (post: CommunityPostForm) => createPlantApi(post),
  existingIds: async () => (await fetchLatestPosts()).map(({ community_id }) => community_id),
  async find({ image, video_link }, isNew): Promise<Awaited<ReturnType<typeof createPlantApi>> | undefined> {
    const media = { video_link, image: String(image) }
    const newPosts = (await fetchLatestPosts()).filter(({ community_id }) => isNew(community_id))
    const published = newPosts.find(post => ifMatches({ ...post, image: String(post.image) }, media))
    return published && { status: 200, data: published }
  },
  /** Requests with the same media publish the same post. Without media, the text and the group identify it. */
  scope({ image, video_link, content, group_id }) {
    const media = video_link + withoutTextPictures(image).join()
    return media || `${content}\n${group_id}`
  },
  fingerprint: post => ({ ...post, image: withoutTextPictures(post.image) }),
  resultPage: '“我的”里的“智算社区”',
  askBeforeRepeating: () => '发布这条内容',
})
