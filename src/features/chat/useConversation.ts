import { onScopeDispose, watch } from 'vue'
import { createGroupProfileChatSource, getChatSourceQuery } from '@/domain/messages/privateChatSource'
import { offerActions, provideRoomActions } from '@/domain/messages/roomActions'
import { rememberSent } from '@/domain/messages/unsent'
import { onPageHide, openPage, usePage } from '@/platform/pages'
import { draftIn } from './composer/composer'
import { enterConversation, saveUnsent, leaveConversation } from './conversation'
import { extrasOf } from './extras'
import { provideRoom } from './roomContext'
import type { RoomContext } from './roomContext'
import type { RoomOptions } from './roomOptions'
import { useReadMarks } from './useReadMarks'
import { useSession } from './useSession'

/** The conversation of a page, with the extras for this kind of room. */
export function useConversation(options: RoomOptions) {
  const page = Symbol('page')
  const conversation = enterConversation(options, page)
  const { room, composer, history, sending, uploads } = conversation
  const { visible } = usePage()
  watch(visible, (seen) => { room.visible = seen }, { immediate: true, flush: 'sync' })
  onPageHide(() => saveUnsent(conversation))
  onScopeDispose(() => leaveConversation(conversation, page))

  useSession(room)
  useReadMarks(room)

  const extras = extrasOf(room.chat)
  const actions = provideRoomActions()
  const context: RoomContext = {
    room,
    composer,
    mayWrite: sending.mayWrite,
    send: sending.send,
    withdraw: conversation.withdraw,
    pickPictures: uploads.pickPictures,
    pickVideo: uploads.pickVideo,
    menu: extras.flatMap(({ menu }) => menu ?? []),
    actions,
    offer: offered => offerActions(actions, offered),
  }
  provideRoom(context)

  context.offer({
    openPerson({ id }) {
      const source = room.chat.kind === 'group' ? createGroupProfileChatSource(room.chat.group_id) : undefined
      if (id) void openPage('/pages/trade/userCenter/index', { uid: id, ...getChatSourceQuery(source) })
    },

    async sendAgain(copy) {
      if (!sending.mayWrite()) return
      if (!copy.content) return uploads.retry(copy.key)
      const unsent = await sending.checkUndelivered(copy)
      if (!unsent) return
      // An undelivered text goes back into an empty composer, to be edited. Otherwise it is sent again as it is.
      if (unsent.kind !== 'text' || composer.text.trim() || !sending.takeBack(unsent)) return sending.sendShown(unsent.key, unsent)
      composer.field?.focus()
    },
  })

  for (const { setup } of extras) setup?.(context)

  /** Sends the text with its quote and mentions. If that fails, everything stays in the composer. */
  function sendText() {
    const draft = draftIn(composer)
    if (!sending.send(draft)) return
    if (options.draft && draft.content.includes(options.draft)) rememberSent(room.chat, options.draft)
    composer.answered = undefined
    composer.field?.clear()
  }

  return { ...context, history, extras, sendText }
}

export type ConversationOnPage = ReturnType<typeof useConversation>
