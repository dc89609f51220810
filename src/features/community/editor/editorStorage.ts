import { userStorage } from '@/session/userStorage'

export interface LinkedGroup {
  groupName: string
  groupId: string | number
}

// The list of groups is a page of its own. It stores the user's choice for the editor.
export const selectedGroup = userStorage('selectedGroupForRelease')
export const linkedGroupId = userStorage('currentSelectedGroupId')
export const wasGroupCleared = userStorage('clearGroupSelection')

// URLs of the pictures and the video of an unpublished post.
export const draftPictures = userStorage('imageArr')
export const draftVideo = userStorage('video_link')

export function clearDraftMedia() {
  draftPictures.set([])
  draftVideo.set('')
}
