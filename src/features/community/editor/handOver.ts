import { personal } from '@/session/personalStore'

/** A group that a post belongs to. */
export interface LinkedGroup {
  groupName: string
  groupId: string | number
}

/** How the list of groups tells the editor what was chosen there. */
export const selectedGroup = personal('selectedGroupForRelease')
export const linkedGroupId = personal('currentSelectedGroupId')
export const groupWasCleared = personal('clearGroupSelection')

/** Pictures and a film of a post that wasn't published yet. */
export const keptPictures = personal('imageArr')
export const keptFilm = personal('video_link')

export function forgetDraft() {
  keptPictures.set([])
  keptFilm.set('')
}
