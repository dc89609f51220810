import type { Fields } from '@/domain/fields'

const MAX_UPDATES = 50

/** Changed conversations that the messages tab hasn't applied yet, the oldest first. */
let updates: Fields[] = []

export function cacheChatListUpdate(update: Fields) {
  updates = [...updates, update].slice(-MAX_UPDATES)
}

/** For an update that the messages tab has applied. Pass the same object that came with the event. */
export function removeChatListUpdate(update: Fields) {
  updates = updates.filter(other => other !== update)
}

/** Returns the updates, and removes them. */
export function consumeChatListUpdates() {
  const pendingUpdates = updates
  updates = []
  return pendingUpdates
}

export const clearChatListUpdates = () => {
  updates = []
}
