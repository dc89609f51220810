import { effectScope, onScopeDispose, watch } from 'vue'
import { getChatKey } from '@/domain/messages/chat'
import { isLocalCopy } from '@/domain/messages/message'
import type { LocalCopy, TimelineEntry } from '@/domain/messages/message'
import { getUnsentFiles, storeUnsentContent, loadUnsentContent, wasTextSent } from '@/domain/messages/unsent'
import type { UnsentMessage } from '@/domain/messages/unsent'
import { deletePendingFilesExcept } from '@/platform/pendingFiles'
import { captureUser } from '@/platform/userSwitch'
import { getAllPendingUploads } from '@/screen/pendingUploads'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { useAppStore } from '@/session/store'
import { holdsDataOf } from '@/session/userStorage'
import { serverConnection } from './chatConnection'
import { createComposer, getDraft, restoreDraft, takeQuotedMessage, appendSuggestedText } from './composer/composer'
import { useWithdrawMessage } from './menu/useWithdrawMessage'
import { createRoom, isChatIdKnown } from './room'
import type { Room } from './room'
import type { RoomOptions } from './roomOptions'
import { emptyTimeline, withoutOlder } from './timeline/timeline'
import { useHistory } from './useHistory'
import { useMessageUploads } from './useMessageUploads'
import { toMessageContent, toDraft, useOutbox } from './useOutbox'
import { useTimeline } from './useTimeline'

/**
 * The state of a conversation, independent of its page. It outlives the page until all sent messages are confirmed, so
 * that none is lost and the conversation list can show failures.
 */
type Conversation = ReturnType<typeof createConversation>

/** By `getChatKey(chat)`. Each conversation belongs to the page that entered it last. */
const conversations = new Map<string, { conversation: Conversation; page?: symbol }>()

function createConversation(options: RoomOptions) {
  const scope = effectScope(true)
  return scope.run(() => {
    const { uid, userInfo } = useAppStore()
    const room = createRoom(
      options,
      { id: uid!, name: userInfo?.nickname ?? '', avatar: userInfo?.avatar ?? '' },
      serverConnection,
    )
    const unsent = loadUnsentContent(room.chat)
    // Shown as undelivered until the history tells whether the server has them.
    const entries = unsent.copies.map(copy => ({
      ...copy,
      ...toMessageContent(copy),
      isOwn: true,
      sender: room.me,
      undelivered: true,
    }))
    room.timeline = { ...emptyTimeline, entries }

    const composer = createComposer(appendSuggestedText(unsent.draft, getSuggestedText(options)))
    const history = useHistory(room)
    const outbox = useOutbox(room, history.loadSince, draft => restoreDraft(composer, draft))
    useTimeline(room, outbox.removeReplacedCopy)
    const uploads = useMessageUploads(room, outbox, () => takeQuotedMessage(composer))
    const withdraw = useWithdrawMessage(room, history.loadSince)

    // Files whose upload was interrupted when the app was closed.
    for (const copy of unsent.copies)
      if (copy.file) void uploads.restore(copy.key, { fileKey: copy.file, draft: toDraft(copy) })
    void deletePendingFilesExcept([...getUnsentFiles(), ...getAllPendingUploads()])
    // Messages that were sent, but not confirmed before the app was closed.
    const unconfirmedCopies = unsent.copies.filter(({ file, undelivered }) => !file && !undelivered)
    watch(
      () => room.historyState === 'loaded',
      () => unconfirmedCopies.forEach(outbox.checkUndelivered),
      { once: true },
    )

    const conversation = {
      room,
      composer,
      history,
      outbox,
      uploads,
      withdraw,
      scope,
      unsent,
      session: getAuthSessionSnapshot(),
      isSameUser: captureUser(),
    }
    saveOnChange(conversation)
    return conversation
  })!
}

/** Returns the running conversation, or starts one. From now on it belongs to this page. */
export function enterConversation(options: RoomOptions, page: symbol) {
  const chatKey = getChatKey(options.chat)
  let conversation = conversations.get(chatKey)?.conversation
  if (conversation && belongsToCurrentLogin(conversation)) resumeConversation(conversation, options)
  else {
    if (conversation) endAfterNewLogin(conversation)
    conversation = createConversation(options)
  }
  if (isChatIdKnown(conversation.room)) conversations.set(chatKey, { conversation, page })
  return conversation
}

/** If the same user has signed in again, the next conversation goes on with the draft and the unsent messages. */
function endAfterNewLogin(conversation: Conversation) {
  if (conversation.isSameUser()) saveUnsent(conversation)
  conversation.scope.stop()
}

/** The text from the page's query, unless the user has sent it already. */
const getSuggestedText = ({ chat, suggestedText }: RoomOptions) =>
  wasTextSent(chat, suggestedText) ? '' : suggestedText

function resumeConversation({ room, composer, history }: Conversation, options: RoomOptions) {
  composer.text = appendSuggestedText(getDraft(composer), getSuggestedText(options)).content
  room.openedFrom = options.openedFrom ?? room.openedFrom
  if (room.historyState !== 'loaded') void history.loadNewest()
}

/** Ends the conversation, or keeps it in the background while messages are pending. */
export function leaveConversation(conversation: Conversation, page: symbol) {
  const { room, scope } = conversation
  const chatKey = getChatKey(room.chat)
  const ownerPage = conversations.get(chatKey)?.page
  if (ownerPage && ownerPage !== page) return // a newer page shows this conversation
  conversations.delete(chatKey)
  if (!belongsToCurrentLogin(conversation) || !hasPendingMessages(room)) return scope.stop()

  conversations.set(chatKey, { conversation })
  const backgroundState: Partial<Room> = {
    visible: false,
    isSeen: false,
    followsNewest: true,
    unseenCount: 0,
    historyState: 'loading', // the loaded history is removed below
    isHistoryComplete: false,
    timeline: withoutServerMessages(room),
  }
  Object.assign(room, backgroundState)
  scope.run(() => {
    const watcher = watch(
      () => hasPendingMessages(room),
      isPending => {
        if (isPending) return
        watcher.stop()
        saveUnsent(conversation)
        if (conversations.get(chatKey)?.page) return // the user has opened the chat again
        conversations.delete(chatKey)
        scope.stop()
      },
    )
  })
}

/** False as soon as the login expires, even if the same user signs in again. `isSameUser()` stays true in that case. */
const belongsToCurrentLogin = ({ session }: Conversation) => isSameAuthSession(session, getAuthSessionSnapshot())

const isAwaitingEcho = (entry: TimelineEntry) => isLocalCopy(entry) && !entry.undelivered

const hasPendingMessages = ({ timeline, withdrawingIds, isAddingFiles }: Room) =>
  isAddingFiles || withdrawingIds.size > 0 || timeline.entries.some(isAwaitingEcho)

/** Leaves only the local copies: they have no id, and are never removed as older. */
const withoutServerMessages = ({ timeline }: Room) => withoutOlder(timeline, Infinity)

/** Stores what has changed in the draft and the unsent messages. */
export function saveUnsent(conversation: Conversation) {
  const { room, composer, uploads, unsent: previousUnsent, session } = conversation
  if (!isChatIdKnown(room) || !holdsDataOf(session.uid)) return // the phone may store another user's data by now
  const draft = getDraft(composer)
  const toUnsentMessage = (copy: LocalCopy): UnsentMessage => ({
    key: copy.key,
    ...toDraft(copy),
    file: uploads.pending.get(copy.key)?.fileKey,
    time: copy.time,
    behind: copy.behind,
    after: copy.after,
    undelivered: copy.undelivered,
  })
  conversation.unsent = {
    draft: draft.content || draft.answered ? draft : undefined, // `answered` is the quoted message
    copies: withoutServerMessages(room)
      .entries.filter(isLocalCopy)
      .map(toUnsentMessage)
      .filter(({ content, file }) => content || file), // a picture or video has no content until it is uploaded
  }
  storeUnsentContent(room.chat, conversation.unsent, previousUnsent)
}

/** Milliseconds between two writes of the draft. */
const SAVE_DELAY = 1000

/**
 * Stores messages at once and the draft with a short delay: the phone may end the app at any moment, even in the
 * foreground.
 */
function saveOnChange(conversation: Conversation) {
  const { room, composer } = conversation
  let saveTimer: ReturnType<typeof setTimeout> | undefined
  watch(
    () => room.timeline,
    () => saveUnsent(conversation),
  )
  watch(
    () => [composer.text, composer.quotedMessage],
    () => {
      saveTimer ??= setTimeout(() => {
        saveTimer = undefined
        saveUnsent(conversation)
      }, SAVE_DELAY)
    },
  )
  onScopeDispose(() => clearTimeout(saveTimer))
}
