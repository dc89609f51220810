import { computed, shallowRef } from 'vue'
import { userStorage } from '@/session/userStorage'

type Drafts = Record<string, string>

const storedDrafts = userStorage('comments_unsent')
/** The oldest drafts are dropped. */
const MAX_DRAFTS = 30

/**
 * Keeps drafts of comments, one for each key: for a post, or for a reply to one user there. Drafts survive leaving
 * the page, a login and an app restart, until they are sent. `onStart` runs when the user types the first character.
 */
export function useCommentDraft(getKey: () => string, onStart: () => unknown) {
  const drafts = shallowRef(storedDrafts.getRecord<Drafts>() ?? {})

  function saveDraft(key: string, text: string) {
    if (text && !drafts.value[key]) onStart()
    const { [key]: _previous, ...otherDrafts } = storedDrafts.getRecord<Drafts>() ?? {} // `drafts` lacks those that other pages have stored meanwhile
    const entries = Object.entries(otherDrafts)
    if (text) entries.push([key, text])
    drafts.value = Object.fromEntries(entries.slice(-MAX_DRAFTS))
    storedDrafts.set(drafts.value)
  }

  return {
    text: computed({ get: () => drafts.value[getKey()] ?? '', set: typed => saveDraft(getKey(), typed) }),
    /** Call this after sending. The user may be typing another comment by then. */
    clearDraft: (key: string) => saveDraft(key, ''),
  }
}
