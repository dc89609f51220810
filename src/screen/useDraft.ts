import { shallowRef, toValue, watch } from 'vue'
import type { MaybeRefOrGetter, Ref } from 'vue'
import { toast } from '@/platform/feedback'
import { onPageShow } from '@/platform/pages'
import { createUuid } from '@/platform/uuid'
import { DRAFT_TTL } from '@/session/unsentInput'
import type { StoredDraft } from '@/session/unsentInput'
import { userStorage } from '@/session/userStorage'
import { withoutSecrets } from '@/session/withoutSecrets'
import { cloneFields, getChangedFields, getRestorableNames, mergeDraft, pickFields, trimFields } from './mergeDraft'
import { useLeaveQuestion } from './useLeaveQuestion'
import { useSending } from './useSending'

interface Options<Fields, Result> {
  /**
   * What the form is about, if `key` doesn't say it, such as the goods of an order. It may be known only after loading.
   * The phone keeps one draft for each `key`, and restores it only for the same subject.
   */
  subject?: MaybeRefOrGetter<string>
  /** The record has to load first. `mergeRecord` then begins editing. */
  lazy?: boolean
  /** Fields that aren't stored on the phone. */
  secret?: MaybeRefOrGetter<readonly (keyof Fields)[]>
  /** For a form in a sheet: whether it is open. The sheet itself binds the returned `sheetOpen`. */
  open?: Ref<boolean>
  /** For the further pages of a form: they continue its draft, and going back doesn't ask. */
  sharedDraft?: boolean
  /** Whether the record has the sent values after sending. A new draft then starts with them. */
  keepsSentValues?: boolean
  /**
   * Runs when the server has accepted the input, in all open forms with this draft. `newInput` is what the user has
   * typed since sending, if anything: `startDraft(newInput)` continues with it. `isSender` tells whether this form was
   * submitted, or another one.
   */
  onAccepted: (result: Result, newInput: Partial<Fields> | undefined, isSender: boolean) => void
  /** Runs when the input was sent or discarded, to clean up what belongs to it. */
  onRemoved?: () => void
  /**
   * Runs when the user returns after another page has sent or discarded the draft, and the fields were reset. Without
   * this option, they keep the input.
   */
  onDraftRemovedElsewhere?: () => void
}

/** What an open form remembers of its stored draft. */
interface Draft extends Pick<StoredDraft, 'id' | 'savedChanges'> {
  /** When this form has last stored or read it. The phone has another time if another page has stored it since. */
  storedAt?: number
}

/** What the user has typed since `sentInput` was sent. */
function findNewInput<Fields extends object>(fields: Partial<Fields>, sentInput: Fields) {
  const newInput = getChangedFields(fields, sentInput)
  return Object.keys(newInput).length ? newInput : undefined
}

/**
 * Keeps the input of a form through a phone call, a restart, an expired login and a visit to another page. Stores each
 * change on the phone until the input is sent or discarded. Asks users who go back whether to save it. All open forms
 * with the same key and subject share one draft.
 */
export function useDraft<Fields extends object, Result = void>(
  key: string,
  fields: Fields,
  options: Options<Fields, Result>,
) {
  const { subject = '', lazy, secret = [], open, sharedDraft, keepsSentValues } = options
  const storage = userStorage(key)

  /** Undefined until the record has loaded, and after the input was sent, discarded, or saved for later. */
  let draft: Draft | undefined
  /** The fields without the user's input. */
  const originalFields = shallowRef({} as Fields)
  /** The user's changes at the last merge. A request may have sent them, although its reply was lost. */
  let possiblySent: Partial<Fields> = {}

  /** Blanks alone don't count. */
  const getChanges = () => getChangedFields(trimFields(fields), trimFields(originalFields.value))
  const hasChanges = () => Object.keys(getChanges()).length > 0
  const omitSecrets = <Values extends object>(values: Values) => withoutSecrets(values, toValue(secret))

  // Editing a record

  /** Starts a new draft. The current fields are the original ones, and `input` is what the user has typed already. */
  function startDraft(input: Partial<Fields> = {}) {
    draft = { id: createUuid() }
    originalFields.value = cloneFields(fields)
    Object.assign(fields, input)
  }

  /** Starts a new draft, or continues the stored one. The current fields are those of the record. */
  function beginEditing() {
    startDraft()
    const record = originalFields.value
    readStoredDraft()
    const inputBeingSent = sending.getInputBeingSent()
    if (inputBeingSent) {
      Object.assign(fields, pickFields(inputBeingSent, toValue(secret))) // they aren't stored
      // Otherwise what others have changed since would count as new input, and the form would stay open.
      const { changes } = mergeDraft<Fields>(record, inputBeingSent, originalFields.value)
      sending.updateInputBeingSent(cloneFields({ ...record, ...changes }))
    }
    const merged = mergeInput(record) // others may have changed it since the draft was stored
    if (hasChanges() && !sharedDraft && !inputBeingSent) toast('已恢复上次填写的内容')
    return merged
  }

  /**
   * Updates the fields from the newest record, but keeps the user's input. The first call begins editing. Returns the
   * user's `changes`, and as `conflicts` which of these fields others have changed, too.
   */
  function mergeRecord(newest: Partial<Fields>) {
    if (draft) return mergeInput(newest)
    Object.assign(fields, newest)
    return beginEditing()
  }

  function mergeInput(newest: Partial<Fields>) {
    const record = cloneFields({ ...originalFields.value, ...newest })
    const merged = mergeDraft<Fields>(record, fields, originalFields.value, possiblySent)
    Object.assign(fields, newest, merged.changes)
    originalFields.value = merged.originalFields
    possiblySent = cloneFields(merged.changes)
    return merged
  }

  /** The user has seen others' changes, and isn't asked about them again. */
  function markConflictsSeen(newest: Partial<Fields>) {
    originalFields.value = { ...originalFields.value, ...newest }
  }

  // Storing the draft

  function findStoredDraft() {
    const stored = storage.getRecord<StoredDraft<Fields>>()
    return stored?.subject === toValue(subject) && Date.now() - stored.storedAt < DRAFT_TTL ? stored : undefined
  }

  /** Returns whether the draft will survive a restart. */
  function storeDraft({ id, savedChanges }: Draft) {
    const stored: StoredDraft<Fields> = {
      id,
      subject: toValue(subject),
      fields: omitSecrets(fields),
      originalFields: omitSecrets(originalFields.value),
      storedAt: Date.now(),
      savedChanges,
    }
    draft = stored
    return storage.set(stored)
  }

  watch([() => JSON.stringify(fields), originalFields], () => {
    if (!draft) return
    if (hasChanges()) return storeDraft(draft)
    const hasUndoneInput = findStoredDraft()?.id === draft.id // otherwise it is another form's input
    if (!hasUndoneInput) return
    storage.remove()
    draft.storedAt = undefined
  })

  /** Continues the stored draft, unless this form was the last to store it. */
  function readStoredDraft() {
    const stored = findStoredDraft()
    if (!draft || !stored || stored.storedAt === draft.storedAt) return
    draft = stored
    const names = getRestorableNames(stored, originalFields.value)
    Object.assign(fields, pickFields(stored.fields, names))
    originalFields.value = { ...originalFields.value, ...pickFields(stored.originalFields, names) }
  }

  onPageShow(() => {
    readStoredDraft()
    const wasRemovedElsewhere = draft?.storedAt !== undefined && !findStoredDraft()
    if (!wasRemovedElsewhere || !options.onDraftRemovedElsewhere || isBeingSent()) return
    Object.assign(fields, cloneFields(originalFields.value)) // otherwise the user could send the same input twice
    startDraft()
    options.onDraftRemovedElsewhere()
  })

  function removeDraft() {
    draft = undefined
    storage.remove()
    options.onRemoved?.()
  }

  // Sending

  const sending = useSending<Fields, Result>({
    getKey: () => `${key} ${toValue(subject)}`,
    onSubmittedElsewhere(input) {
      readStoredDraft()
      if (draft) Object.assign(fields, cloneFields(input)) // also has the secrets
    },
    onAccepted(result, sentInput, isSender) {
      const newInput = draft && findNewInput(fields, sentInput)
      draft = undefined
      if (newInput) Object.assign(fields, cloneFields(keepsSentValues ? sentInput : originalFields.value))
      else options.onRemoved?.()
      options.onAccepted(result, newInput, isSender)
    },
  })
  const isBeingSent = () => sending.getInputBeingSent() !== undefined

  /** Removes the sent input from the phone. New input stays as a new draft, because its form may be closed already. */
  function removeSentInput(sentInput: Fields) {
    const stored = findStoredDraft()
    if (!stored) return
    const newInput = findNewInput(stored.fields, sentInput)
    if (!newInput) return storage.remove()
    const newOriginalFields = keepsSentValues ? omitSecrets(sentInput) : stored.originalFields
    storage.set({
      ...stored,
      id: createUuid(),
      fields: { ...newOriginalFields, ...newInput },
      originalFields: newOriginalFields,
      savedChanges: undefined,
    } satisfies StoredDraft<Fields>)
  }

  /** Call it when the server has accepted the input. */
  function finishSending(result: Result) {
    removeSentInput(sending.getInputBeingSent()!)
    sending.finish(result)
  }

  // Leaving

  const sheetOpen = useLeaveQuestion({
    open,
    isBeingSent,
    hasUnsavedInput() {
      if (!draft || sharedDraft || !hasChanges()) return false
      return JSON.stringify(getChanges()) !== draft.savedChanges // always so with a secret, which is never saved
    },
    saveDraft() {
      if (!draft) return true // the input was sent meanwhile
      const isSaved = storeDraft({ ...draft, savedChanges: JSON.stringify(omitSecrets(getChanges())) })
      if (isSaved) draft = undefined
      else draft.savedChanges = undefined // the next attempt to leave asks again
      return isSaved
    },
    removeDraft,
  })

  if (!lazy) beginEditing()

  return {
    beginEditing,
    mergeRecord,
    markConflictsSeen,
    startDraft,
    removeDraft,
    getDraftId: () => draft!.id,
    /** Runs the task that sends the draft. Meanwhile `isBeingSent` is true in all forms with this draft. */
    whileSending: <Value>(work: () => Promise<Value>) => sending.run(cloneFields(fields), work),
    isBeingSent,
    /** Call it right before the request if the fields may have changed since `whileSending`. */
    updateInputBeingSent: () => sending.updateInputBeingSent(cloneFields(fields)),
    finishSending,
    sheetOpen,
  }
}
