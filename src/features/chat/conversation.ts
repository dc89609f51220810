import { effectScope, onScopeDispose, watch } from 'vue'
import { keyOf } from '@/domain/messages/chat'
import { isCopy } from '@/domain/messages/message'
import { getUnsentFiles, keepUnsent, readUnsent, wasSent } from '@/domain/messages/unsent'
import { dropFilesExcept } from '@/platform/pendingFiles'
import { captureUser } from '@/platform/userSwitch'
import { findAllPendingUploads } from '@/screen/pendingUploads'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { useAppStore } from '@/session/store'
import { isKeptFor } from '@/session/userStorage'
import { createComposer, draftIn, putBack, takeAnswered, withOffered } from './composer/composer'
import { serverLine } from './line'
import { useWithdrawing } from './menu/useWithdrawing'
import { createRoom, isKnown } from './room'
import type { Room } from './room'
import type { RoomOptions } from './roomOptions'
import { emptyTimeline, withoutOlder } from './timeline/timeline'
import { useHistory } from './useHistory'
import { useMessageUploads } from './useMessageUploads'
import { contentOf, draftOf, useSending } from './useSending'
import { useTimeline } from './useTimeline'

/**
 * The state of a conversation, independent of its page. It outlives the page until all sent messages are confirmed, so
 * that none is lost and the conversation list can show failures.
 */
type Conversation = ReturnType<typeof createConversation>

/** By `keyOf`. Each conversation belongs to the page that entered it last. */
const conversations = new Map<string, { conversation: Conversation, page?: symbol }>()

function createConversation(options: RoomOptions) {
  const scope = effectScope(true)
  return scope.run(() => {
    const { uid, userInfo } = useAppStore()
    const room = createRoom(options, { id: uid!, name: userInfo?.nickname ?? '', avatar: userInfo?.avatar ?? '' }, serverLine)
    const unsent = readUnsent(room.chat)
    const entries = unsent.copies.map(copy => ({ ...copy, ...contentOf(copy), own: true, sender: room.me, undelivered: true }))
    room.timeline = { ...emptyTimeline, entries }

    const composer = createComposer(withOffered(unsent.draft, getOfferedText(options)))
    useTimeline(room)
    const history = useHistory(room)
    const sending = useSending(room, history.readSince, refused => putBack(composer, refused))
    const uploads = useMessageUploads(sending, () => takeAnswered(composer))
    const withdraw = useWithdrawing(room, history.readSince)

    // The app was closed before the upload or the response.
    for (const copy of entries) if (copy.file) void uploads.restore(copy.key, { file: copy.file, draft: draftOf(copy) })
    void dropFilesExcept([...getUnsentFiles(), ...findAllPendingUploads()])
    const unanswered = entries.filter(({ file }, index) => !file && !unsent.copies[index]!.undelivered)
    watch(() => room.history === 'loaded', () => unanswered.forEach(sending.checkUndelivered), { once: true })

    const conversation = { room, composer, history, sending, uploads, withdraw, scope, unsent, session: getAuthSessionSnapshot(), isSameUser: captureUser() }
    saveOnChange(conversation)
    return conversation
  })!
}

/** Returns the running conversation, or starts one. From now on it belongs to this page. */
export function enterConversation(options: RoomOptions, page: symbol) {
  const name = keyOf(options.chat)
  const existing = conversations.get(name)?.conversation
  if (existing?.isSameUser() && !isOfThisLogin(existing)) saveUnsent(existing) // the same user has signed in again: keeps their unsent messages
  const conversation = existing && isOfThisLogin(existing) ? existing : createConversation(options)
  if (conversation === existing) resumeConversation(conversation, options)
  else existing?.scope.stop()
  if (isKnown(conversation.room)) conversations.set(name, { conversation, page })
  return conversation
}

const getOfferedText = ({ chat, draft }: RoomOptions) => wasSent(chat, draft) ? '' : draft

function resumeConversation({ room, composer, history }: Conversation, options: RoomOptions) {
  composer.text = withOffered(draftIn(composer), getOfferedText(options)).content
  room.source = options.source ?? room.source
  if (room.history !== 'loaded') void history.loadNewest()
}

export function leaveConversation(conversation: Conversation, page: symbol) {
  const { room, scope } = conversation
  const name = keyOf(room.chat)
  const owner = conversations.get(name)?.page
  if (owner && owner !== page) return // a newer page shows this conversation
  conversations.delete(name)
  if (!isOfThisLogin(conversation) || !hasPending(room)) return scope.stop()

  conversations.set(name, { conversation })
  Object.assign(room, { visible: false, following: true, unseen: 0, history: 'loading', isComplete: false, timeline: onlyCopies(room) })
  scope.run(() => {
    const watcher = watch(() => !room.leaving.size && !room.timeline.entries.some(isWaiting), (settled) => {
      if (!settled) return
      watcher.stop()
      saveUnsent(conversation)
      if (conversations.get(name)?.page || hasPending(room)) return
      conversations.delete(name)
      scope.stop()
    })
  })
}

const isOfThisLogin = ({ session }: Conversation) => isSameAuthSession(session, getAuthSessionSnapshot())

const isWaiting = (entry: Room['timeline']['entries'][number]) => isCopy(entry) && !entry.undelivered

const hasPending = ({ timeline, leaving }: Room) => leaving.size > 0 || timeline.entries.some(isWaiting)

const onlyCopies = ({ timeline }: Room) => withoutOlder(timeline, Infinity)

/** Stores the draft and the unsent messages. */
export function saveUnsent(conversation: Conversation) {
  const { room, composer, uploads, unsent, session } = conversation
  if (!isKnown(room) || !isKeptFor(session.uid)) return
  const draft = draftIn(composer)
  conversation.unsent = {
    draft: draft.content || draft.answered ? draft : undefined,
    copies: onlyCopies(room).entries.filter(isCopy)
      .filter(({ content, key }) => content || uploads.waiting.has(key))
      .map(copy => ({ key: copy.key, ...draftOf(copy), file: uploads.waiting.get(copy.key)?.file, time: copy.time, behind: copy.behind, after: copy.after, undelivered: copy.undelivered })),
  }
  keepUnsent(room.chat, conversation.unsent, unsent)
}

/** Milliseconds between two writes of the draft. */
const SAVE_DELAY = 1000

/** The phone may end the app at any moment, even in the foreground. */
function saveOnChange(conversation: Conversation) {
  const { room, composer } = conversation
  let saveTimer: ReturnType<typeof setTimeout> | undefined
  watch(() => room.timeline, () => saveUnsent(conversation))
  watch(() => [composer.text, composer.answered], () => {
    saveTimer ??= setTimeout(() => {
      saveTimer = undefined
      saveUnsent(conversation)
    }, SAVE_DELAY)
  })
  onScopeDispose(() => clearTimeout(saveTimer))
}
