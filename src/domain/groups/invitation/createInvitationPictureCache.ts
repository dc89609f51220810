import type { Invitation, InvitationPicture } from './drawInvitation'

/** Invitations with the same key have the same picture. */
const createGroupInviteShareImageKey = ({ groupId, groupNumber, groupName, memberCount, avatars }: Invitation) =>
  JSON.stringify([groupId, groupNumber, groupName.trim(), memberCount, avatars])

/**
 * Returns a function that draws a group's invitation picture. It draws one at a time, and the same one only once.
 * `getInvitation` returns the current content of the picture.
 */
export function createInvitationPictureCache(getInvitation: () => Promise<Invitation>, draw: (invitation: Invitation) => Promise<InvitationPicture>) {
  let cached: { key: string, picture: InvitationPicture } | undefined
  let running: { key: string, task: Promise<InvitationPicture> } | undefined

  async function getPicture(): Promise<InvitationPicture> {
    const invitation = await getInvitation()
    const key = createGroupInviteShareImageKey(invitation)
    if (cached?.key === key) return cached.picture
    if (running) {
      if (running.key === key) return running.task
      await running.task.catch(() => {})
      return getPicture()
    }
    const task = draw(invitation).finally(() => { running = undefined })
    running = { key, task }
    const picture = await task
    if (createGroupInviteShareImageKey(await getInvitation()) !== key) throw new Error('群资料已更新，分享图需要重新生成')
    cached = { key, picture }
    return picture
  }

  return getPicture
}
