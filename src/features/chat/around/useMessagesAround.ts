import { ref, shallowReactive, watch } from 'vue'
import { getMessagesAround } from '@/api/groupMessages'
import { getGroupId } from '@/domain/messages/chat'
import { isLocalCopy } from '@/domain/messages/message'
import { loadPictureRatios } from '@/domain/messages/pictureRatios'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { isLoginFailure } from '@/session/errors'
import { loadBodyComponents } from '../messageBodies'
import { createRoom, addToTimeline } from '../room'
import type { Room } from '../room'
import { addMessages, deleteMessages, getNewestId, hasMessage } from '../timeline/timeline'

/**
 * Loads the part of a group's history around one message. `excerpt` is a second room state, only for the list that
 * shows this part. Scrolling extends it in both directions.
 */
export function useMessagesAround(room: Room) {
  const excerpt = shallowReactive(createRoom(room, room.me, room.connection))
  /** False after the user has left the room. */
  const isCurrent = useStaleGuard().start()
  /** Whether the excerpt reaches up to the newest message. Then new messages are added, too. */
  const reachesNewest = ref(false)
  let isLoadingNewer = false

  /** Adds the messages around this one. Returns whether the excerpt has got more of them. */
  async function loadAround(messageId: number) {
    const records = (await getMessagesAround(getGroupId(room.chat), messageId)).data.list
    await Promise.all([loadBodyComponents(records), loadPictureRatios(records)])
    const timelineBefore = excerpt.timeline
    if (!isCurrent()) return false
    excerpt.followsNewest = false // keeps the scroll position
    addToTimeline(excerpt, records)
    return excerpt.timeline !== timelineBefore // stays the same object if all messages were loaded already
  }

  /** Returns whether the message was found. */
  async function openMessage(messageId: number) {
    await loadAround(messageId)
    excerpt.historyState = 'loaded'
    excerpt.highlightedId = messageId
    return excerpt.timeline.entries.some(entry => entry.id === messageId)
  }

  async function loadOlder() {
    if (excerpt.isLoadingOlder || excerpt.isHistoryComplete) return
    excerpt.isLoadingOlder = true
    excerpt.hasLoadOlderFailed = false
    try {
      excerpt.isHistoryComplete = !(await loadAround(excerpt.timeline.entries[0]!.id!))
    } catch (error) {
      excerpt.hasLoadOlderFailed = !isLoginFailure(error)
    }
    excerpt.isLoadingOlder = false
  }

  async function loadNewer() {
    if (isLoadingNewer || reachesNewest.value) return
    isLoadingNewer = true
    try {
      if (!(await loadAround(getNewestId(excerpt.timeline)))) reachesNewest.value = true
    } catch (error) {
      console.info('[chat] newer messages failed to load; scrolling down retries', error)
    }
    isLoadingNewer = false
  }

  // If one of the newest messages was opened, the room's own list tells sooner than `loadNewer` that nothing is missing
  // after it.
  watch(
    () => room.historyState === 'loaded' && hasMessage(excerpt.timeline, getNewestId(room.timeline)),
    overlaps => {
      if (overlaps) reachesNewest.value = true
    },
    { immediate: true },
  )
  watch(
    [() => room.timeline.entries, reachesNewest],
    ([entries]) => {
      const serverMessages = entries.filter(entry => !isLocalCopy(entry))
      if (reachesNewest.value) excerpt.timeline = addMessages(excerpt.timeline, serverMessages)
      if (room.timeline.removalTextById.size)
        excerpt.timeline = deleteMessages(excerpt.timeline, room.timeline.removalTextById)
    },
    { immediate: true },
  )
  watch(
    [() => room.namesById, () => room.withdrawingIds],
    ([namesById, withdrawingIds]) => {
      excerpt.avatarsById = room.avatarsById // changes together with the names
      excerpt.namesById = namesById
      excerpt.withdrawingIds = withdrawingIds
    },
    { immediate: true },
  )

  return { excerpt, reachesNewest, openMessage, loadOlder, loadNewer }
}
