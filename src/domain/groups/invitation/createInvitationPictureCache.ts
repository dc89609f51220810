import type { Invitation, InvitationPicture } from './drawInvitation'

/** Invitations with the same key have the same picture, which is also called share image. */
const createGroupInviteShareImageKey = ({ groupId, groupNumber, groupName, memberCount, avatars }: Invitation) =>
  JSON.stringify([groupId, groupNumber, groupName.trim(), memberCount, avatars])

/**
 * Returns a function that draws a group's invitation picture. It draws one at a time, and the same one only once. If
 * the group changes during drawing, the function throws. `getInvitation` returns the current content of the picture.
 */
export function createInvitationPictureCache(
  getInvitation: () => Promise<Invitation>,
  draw: (invitation: Invitation) => Promise<InvitationPicture>,
) {
  let cached: { key: string; picture: InvitationPicture } | undefined
  let currentDrawing: { key: string; result: Promise<InvitationPicture> } | undefined

  async function getPicture(): Promise<InvitationPicture> {
    const invitation = await getInvitation()
    const key = createGroupInviteShareImageKey(invitation)
    if (cached?.key === key) return cached.picture
    if (currentDrawing) {
      if (currentDrawing.key === key) return currentDrawing.result
      await currentDrawing.result.catch(() => {})
      return getPicture()
    }
    const result = draw(invitation).finally(() => {
      currentDrawing = undefined
    })
    currentDrawing = { key, result }
    const picture = await result
    if (createGroupInviteShareImageKey(await getInvitation()) !== key)
      throw new Error('群资料已更新，分享图需要重新生成')
    cached = { key, picture }
    return picture
  }

  return getPicture
}
