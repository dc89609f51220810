import { personal } from '@/session/personalStore'

export interface LinkedGroup {
  groupName: string
  groupId: string | number
}

/** Passes the choice from the list of groups to the editor. */
export const selectedGroup = personal('selectedGroupForRelease')
export const linkedGroupId = personal('currentSelectedGroupId')
export const groupWasCleared = personal('clearGroupSelection')

/** Pictures and video of an unpublished post. */
export const keptPictures = personal('imageArr')
export const keptFilm = personal('video_link')

export function forgetDraft() {
  keptPictures.set([])
  keptFilm.set('')
}
