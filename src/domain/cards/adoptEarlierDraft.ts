import { userStorage } from '@/session/userStorage'
import type { CardKind } from './kinds'

/**
 * Earlier versions had one draft for all new cards of a kind. The first form that opens continues it. Drafts last 30 days, so this can go
 * a month after the update.
 */
export function adoptEarlierDraft(kind: CardKind, draftId: string) {
  const earlierDraft = userStorage(`form_card_${kind}_`)
  const draft = userStorage(`form_card_${kind}_${draftId}`) // the key in `useForm`
  const content = earlierDraft.getRecord()
  if (!content || draft.getRecord()) return
  draft.set(content)
  earlierDraft.remove()
}
