import IconWithdraw from '~icons/ph/arrow-counter-clockwise'
import IconCopy from '~icons/ph/copy'
import IconDelete from '~icons/ph/trash'
import { formatInlineEmojiPreview } from '@/domain/messages/inlineEmoji'
import { getKind } from '@/domain/messages/kinds'
import { isLocalCopy } from '@/domain/messages/message'
import { copyWithToast } from '@/platform/copyWithToast'
import { defineExtra } from '../extra'
import { mayWithdraw } from '../menu/mayWithdraw'
import MessageContextMenu from '../menu/MessageContextMenu.vue'
import { removeEntry } from '../timeline/timeline'

/** The menu that a long press on a message opens. Other extras add entries. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  views: { overPage: MessageContextMenu },

  menu: [
    {
      label: '复制',
      icon: IconCopy,
      isAvailable: ({ kind, content }) => Boolean(getKind(kind).canCopy && content),
      run: ({ content }) => copyWithToast(formatInlineEmojiPreview(content)),
    },
    {
      label: '删除', // for all undelivered messages, because some can never be sent, such as a refused picture
      icon: IconDelete,
      isAvailable: message => isLocalCopy(message) && message.undelivered,
      run: ({ key }, { room }) => {
        room.timeline = removeEntry(room.timeline, key)
      },
    },
    {
      label: '撤回',
      icon: IconWithdraw,
      isAvailable: (message, { room }) => mayWithdraw(message) && !room.withdrawingIds.has(message.id),
      run: (message, { withdraw }) => withdraw(message),
    },
  ],
})
