import { openPage } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import type { CardPost } from './post'

/** A film opens among other films, everything else alone. `tab` says which films come after it. */
export function openPost({ id, uid, isFilm }: Pick<CardPost, 'id' | 'uid' | 'isFilm'>, tab?: number) {
  if (!isFilm) return openPage('/pages/plantGrass/plant_detail/index', { id })
  return openPage('/pages/short_video/appSwiper/index', { id, user: String(useAppStore().uid) === uid ? 1 : 0, uid, tab })
}

export const openAuthor = (uid: string) => openPage('/pages/trade/userCenter/index', { from: 'sq', uid })
