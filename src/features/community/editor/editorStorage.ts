import { userStorage } from '@/session/userStorage'

export interface LinkedGroup {
  groupName: string
  groupId: string | number
}

// The list of groups is a page of its own. There the user chooses a group or none. The editor reads the choice once,
// and removes it.
export const selectedGroup = userStorage('selectedGroupForRelease')
export const wasGroupCleared = userStorage('clearGroupSelection')
/** The post's group, which the list marks. */
export const preselectedGroupId = userStorage('currentSelectedGroupId')

// URLs of the pictures and the video of an unpublished post.
export const draftPictures = userStorage('imageArr')
export const draftVideo = userStorage('video_link')

export function clearDraftMedia() {
  draftPictures.set([])
  draftVideo.set('')
}
