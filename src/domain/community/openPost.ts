import { openPage } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import type { CardPost } from './post'

/**
 * Opens a video in the video feed, and any other post on its own page. `feedTab` chooses the next
 * videos: 0 for those of followed authors, otherwise the recommended ones.
 */
export function openPost({ id, uid, isVideo }: Pick<CardPost, 'id' | 'uid' | 'isVideo'>, feedTab?: number) {
  if (!isVideo) return openPage('/pages/plantGrass/plant_detail/index', { id })
  const isOwn = String(useAppStore().uid) === uid
  // `user` 1: the user's own video, `uid`: its author. This app's page reads neither.
  return openPage('/pages/short_video/appSwiper/index', { id, user: isOwn ? 1 : 0, uid, tab: feedTab })
}

/** Opens the author's homepage at the posts, because the user comes from the community (`sq`). */
export const openAuthor = (uid: string) => openPage('/pages/trade/userCenter/index', { from: 'sq', uid })
