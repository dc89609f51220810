import type { Id } from '@/api/parameters'
import { copyToGroups } from '@/domain/cards/copyCall'
import type { CardForm } from '@/domain/cards/form'
import type { ForwardOutcome } from '@/domain/cards/forwardOutcome'
import type { CardKind } from '@/domain/cards/kinds'
import { publicationCall, toNewCard } from '@/domain/cards/publicationCall'
import type { Group } from '@/domain/groups/group'
import { getReason } from '@/screen/problem'
import { isFinalRefusal } from '@/session/refusals'

/**
 * Returns a function that publishes a new card in one group, and copies it into the others. After a failure, the next
 * call continues with the missing groups.
 */
export function createPublication(kind: CardKind, form: CardForm) {
  /** The published card, with the ids of the groups that have it so far. */
  let published: { cardId: Id; groupIds: Id[] } | undefined

  /**
   * Publishes the card in the first group that accepts it. Returns those that refused it before: the user may be muted
   * there.
   */
  async function publishInFirstGroup(ids: readonly Id[], sheetId: string) {
    const refusals: ForwardOutcome['failed'] = []
    for (const groupId of ids) {
      try {
        const result = await publicationCall.run({ ...toNewCard(kind, form, groupId), sheetId })
        published = { cardId: result.cardId, groupIds: [result.groupId] }
        break
      } catch (error) {
        // Without a reply, the card may be in this group; a server that asks to wait would refuse the next one, too.
        if (!isFinalRefusal(error)) throw error
        refusals.push({ groupId, reason: getReason(error, '发布失败') })
      }
    }
    return refusals
  }

  /** `onSent` gets the groups that have the card, before it is copied into the others. */
  return async (groups: Group[], sheetId: string, onSent: (ids: readonly Id[]) => void): Promise<ForwardOutcome> => {
    const ids = groups.map(({ id }) => id)
    const refusals = published ? [] : await publishInFirstGroup(ids, sheetId)
    if (!published) return { succeeded: [], failed: refusals }
    const { cardId, groupIds } = published
    onSent(groupIds)
    const triedIds = new Set([...groupIds, ...refusals.map(({ groupId }) => groupId)].map(String))
    const remainingIds = ids.filter(id => !triedIds.has(String(id)))
    if (!remainingIds.length) return { succeeded: groupIds, failed: refusals }
    if (!cardId) throw new Error('首个群聊已发布成功，但未返回卡片编号，请返回列表刷新后复制转发')
    const card = { cardId, entryId: '' } // copies of one's own card need no `entryId`
    const { succeeded, failed } = await copyToGroups(remainingIds, { card, kind, isOwner: true, form, sheetId })
    groupIds.push(...succeeded)
    return { succeeded: groupIds, failed: [...refusals, ...failed] }
  }
}
