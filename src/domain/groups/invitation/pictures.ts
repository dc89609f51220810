import type { Invitation, InvitationPicture } from './draw'

/** Invitations with the same key have the same picture. */
const createGroupInviteShareImageKey = ({ groupId, groupNumber, groupName, memberCount, faces }: Invitation) =>
  JSON.stringify([groupId, groupNumber, groupName.trim(), memberCount, faces])

/**
 * Caches a group's invitation picture. Draws it again only when its content has changed, and one at a time. `describe`
 * returns the current content.
 */
export function keepInvitationPicture(describe: () => Promise<Invitation>, draw: (invitation: Invitation) => Promise<InvitationPicture>) {
  let cached: { key: string, picture: InvitationPicture } | undefined
  let running: { key: string, task: Promise<InvitationPicture> } | undefined

  async function getPicture(): Promise<InvitationPicture> {
    const invitation = await describe()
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
    if (createGroupInviteShareImageKey(await describe()) !== key) throw new Error('群资料已更新，分享图需要重新生成')
    cached = { key, picture }
    return picture
  }

  return getPicture
}
