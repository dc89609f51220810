import { userStorage } from '@/session/userStorage'

export interface LinkedGroup {
  groupName: string
  groupId: string | number
}

/** Passes the choice from the list of groups to the editor. */
export const selectedGroup = userStorage('selectedGroupForRelease')
export const linkedGroupId = userStorage('currentSelectedGroupId')
export const groupWasCleared = userStorage('clearGroupSelection')

/** Pictures and video of an unpublished post. */
export const draftPictures = userStorage('imageArr')
export const draftFilm = userStorage('video_link')

export function forgetDraft() {
  draftPictures.set([])
  draftFilm.set('')
}
