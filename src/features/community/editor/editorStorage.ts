import { userStorage } from '@/session/userStorage'

export interface LinkedGroup {
  groupName: string
  groupId: string | number
}

// The list of groups is a page of its own. It stores the user's choice for the editor, which removes it after reading: a group, or none.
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
