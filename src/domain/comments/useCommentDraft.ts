import { computed, shallowReactive, shallowRef, watch } from 'vue'
import { inputStorage } from '@/session/unsentInput'

type Drafts = Record<string, string>

const storedDrafts = inputStorage('comments_unsent')
/** The oldest drafts are dropped. */
const MAX_DRAFTS = 30

/** All drafts, by their key. Pages that show the same comments share them. */
const drafts = shallowRef<Drafts>({})
/** The keys of the drafts that are being sent, also from a page that the user has left. */
const sendingKeys = shallowReactive(new Set<string>())

interface Options {
  /** Runs when the user types the first character. */
  onStart: () => unknown
  /** Runs when the draft was sent and nothing was typed since, also if another page has sent it. */
  onSent: () => unknown
}

/**
 * Keeps drafts of comments, one for each key: for a post, or for a reply to one user there. Drafts survive leaving
 * the page, a login and an app restart, until they are sent.
 */
export function useCommentDraft(getKey: () => string, { onStart, onSent }: Options) {
  const readStored = () => storedDrafts.getRecord<Drafts>() ?? {} // other tabs may have changed them
  drafts.value = readStored()

  function saveDraft(key: string, text: string) {
    const { [key]: _previous, ...otherDrafts } = readStored()
    const entries = Object.entries(otherDrafts)
    if (text) entries.push([key, text])
    drafts.value = Object.fromEntries(entries.slice(-MAX_DRAFTS))
    storedDrafts.set(drafts.value)
  }

  const text = computed({
    get: () => drafts.value[getKey()] ?? '',
    set(typed) {
      if (typed && !text.value) onStart()
      saveDraft(getKey(), typed)
    },
  })

  /** Runs the request that sends the draft, and then removes the sent text. What the user has typed since stays. */
  async function send<Result>(request: () => Promise<Result>) {
    const key = getKey()
    const sentText = text.value
    sendingKeys.add(key)
    try {
      const result = await request()
      const newText = drafts.value[key] ?? ''
      saveDraft(key, newText.startsWith(sentText) ? newText.slice(sentText.length).trimStart() : newText)
      return result
    } finally {
      sendingKeys.delete(key)
    }
  }

  const isSending = () => sendingKeys.has(getKey())
  watch([getKey, isSending], ([key], [previousKey, wasSending]) => {
    const hasJustEnded = key === previousKey && wasSending
    if (hasJustEnded && !text.value) onSent()
  })

  return { text, send, isSending }
}
