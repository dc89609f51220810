import { ref, shallowReactive, watch } from 'vue'
import { getMessagesAround } from '@/api/groupMessages'
import { groupIdOf } from '@/domain/messages/chat'
import { isCopy } from '@/domain/messages/message'
import { learnShapes } from '@/domain/messages/pictureShapes'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { isLoginFailure } from '@/session/errors'
import { loadBodies } from '../bodies'
import { createRoom, takeIn } from '../room'
import type { Room } from '../room'
import { addMessages, deleteMessages, newestId } from '../timeline/timeline'

/**
 * Loads the part of a group's history around one message, possibly far from its end. The list that shows it gets a room
 * of its own, which grows in both directions.
 */
export function useAround(room: Room) {
  const part = shallowReactive(createRoom({ ...room, draft: '' }, room.me, room.line))
  const isHere = useStaleGuard().start()
  /** Whether it reaches up to the newest message. Then new messages are added, too. */
  const reachesEnd = ref(false)
  let isLoadingNewer = false

  /** Returns whether there were new messages. */
  async function loadAround(id: number) {
    const sources = (await getMessagesAround(groupIdOf(room.chat), id)).data?.list ?? []
    await Promise.all([loadBodies(sources), learnShapes(sources)])
    const before = part.timeline
    if (!isHere()) return false
    part.following = false // keeps the scroll position
    takeIn(part, sources)
    return part.timeline !== before
  }

  /** Returns whether the message was found. */
  async function open(id: number) {
    await loadAround(id)
    part.history = 'loaded'
    part.marked = id
    return part.timeline.entries.some(entry => entry.id === id)
  }

  async function loadOlder() {
    if (part.loadingOlder || part.isComplete) return
    Object.assign(part, { loadingOlder: true, missesOlder: false })
    try {
      part.isComplete = !await loadAround(part.timeline.entries[0]!.id!)
    } catch (error) {
      part.missesOlder = !isLoginFailure(error)
    }
    part.loadingOlder = false
  }

  async function loadNewer() {
    if (isLoadingNewer || reachesEnd.value) return
    isLoadingNewer = true
    try {
      reachesEnd.value = !await loadAround(newestId(part.timeline))
    } catch (error) {
      console.info('[chat] newer messages are asked for again when somebody scrolls on', error)
    }
    isLoadingNewer = false
  }

  watch([() => room.timeline.entries, reachesEnd], ([entries]) => {
    if (reachesEnd.value) part.timeline = addMessages(part.timeline, entries.filter(entry => !isCopy(entry)))
    if (room.timeline.gone.size) part.timeline = deleteMessages(part.timeline, room.timeline.gone)
  }, { immediate: true })
  watch([() => room.names, () => room.leaving], ([names, leaving]) => Object.assign(part, { names, faces: room.faces, leaving }), { immediate: true })

  return { part, reachesEnd, open, loadOlder, loadNewer }
}
