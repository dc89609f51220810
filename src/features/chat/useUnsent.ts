import { onPageHide } from '@/platform/pages'
import { isKnown } from './room'
import type { Room } from './room'
import { isCopy } from './timeline/message'
import { keepUnsent, readUnsent } from './unsent'

/** Brings back what was typed here and what didn't arrive, and keeps both when the room goes. Answers the text to begin with. */
export function useUnsent(room: Room, offered: string, typed: () => string) {
  const { draft, copies } = readUnsent(room.chat)
  room.timeline = copies.map((copy, place) => ({ ...copy, key: `unsent${place}`, own: true, sender: room.me, undelivered: true }))

  onPageHide(() => {
    if (isKnown(room)) keepUnsent(room.chat, {
      draft: typed().trim(),
      copies: room.timeline.filter(isCopy)
        .filter(({ content }) => content) // what is still being uploaded can't be kept
        .map(({ type, content, time, after }) => ({ type, content, time, after })),
    })
  })

  return draft.includes(offered) ? draft : [draft, offered].filter(Boolean).join('\n')
}
