import { showModal } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { holdsDataOfAnotherUser, userStorage } from './userStorage'

/**
 * What users have written and not sent, by storage key. A user switch removes it, and the question before that calls it
 * by these names. Drafts of forms need no entry.
 */
const inputNames = {
  chat_unsent: '未发出的聊天消息',
  comments_unsent: '未发表的评论',
  form_pictures: '未提交的草稿', // pictures that still have to be uploaded
  profile_completion: '未保存的资料',
}

/** Like `userStorage`, for input: a record that is empty, or has only empty values, when everything was sent. */
export const inputStorage = (key: keyof typeof inputNames) => userStorage(key)

/** Milliseconds. An older draft of a form would only surprise the user. */
export const DRAFT_TTL = 30 * 86_400_000

/** The draft of a form, as `useDraft` stores it on the phone. The fields lack the secrets. */
export interface StoredDraft<Fields = unknown> {
  /** Identifies the input until it is sent or discarded. */
  id: string
  /** See the option `subject` of `useDraft`. */
  subject: string
  fields: Partial<Fields>
  /** The fields without the user's input. */
  originalFields: Partial<Fields>
  /** Milliseconds since 1970. */
  storedAt: number
  /** The changes that the user has chosen to save, as JSON. The user isn't asked again until they differ. */
  savedChanges?: string
}

/** Recognizes drafts by their fields. One without changes stands for a typed secret, which isn't stored. */
const isChangedDraft = ({ fields, originalFields, storedAt = 0 }: Partial<StoredDraft>) =>
  originalFields !== undefined &&
  JSON.stringify(fields) !== JSON.stringify(originalFields) &&
  Date.now() - storedAt < DRAFT_TTL

/** What to call the input in this storage entry. Returns nothing if the entry has none. */
function getInputName(key: string) {
  const entry = storage.getRecord(key) ?? {}
  const isDraft = !Object.hasOwn(inputNames, key)
  if (isDraft) return isChangedDraft(entry) ? '未提交的草稿' : undefined
  const hasInput = Object.values(entry).some(Boolean)
  return hasInput ? inputNames[key as keyof typeof inputNames] : undefined
}

/** Names what a user switch would remove: 未发出的聊天消息、未提交的草稿. Empty if everything was sent. */
export function describeUnsentInput() {
  const keys = [...Object.keys(inputNames), ...storage.keys()]
  const names = new Set(keys.flatMap(key => getInputName(key) ?? []))
  return [...names].join('、')
}

/**
 * Call it before `commitLogin`. Asks if the login would remove what another user has written and not sent. Returns
 * whether to go on.
 */
export async function confirmUserSwitch(uid?: string | number) {
  const input = uid !== undefined && holdsDataOfAnotherUser(uid) && describeUnsentInput()
  if (!input) return true
  const content = `切换后，原账号${input}会从本机删除。`
  return (await showModal({ title: '切换账号', content, confirmText: '切换' })).confirm
}
