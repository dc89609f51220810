import { onScopeDispose, reactive, watch } from 'vue'
import { onPageShow } from '@/platform/pages'
import { useDraft } from '@/screen/useDraft'
import { personal } from '@/session/personalStore'
import type { GoodsFields } from './form'

/**
 * The goods form is spread over three pages, and all of them show and change the same draft. It belongs to the first
 * one, and is gone with it; only an app that was closed in the middle finds it again.
 */
const KEY = 'goods_draft'
const kept = personal(KEY)

interface Draft {
  id: string
  fields: GoodsFields
}

export const draftId = ({ mer_id = '', product_id = '' }: { mer_id?: string, product_id?: string }) => `${mer_id}/${product_id}`

/** Nothing where the form hasn't been begun. */
export function readGoodsDraft(id: string) {
  const draft = kept.getRecord<Draft>()
  return draft?.id === id ? draft.fields : undefined
}

const followOtherPages = (id: string, fields: GoodsFields) => onPageShow(() => Object.assign(fields, readGoodsDraft(id)))

/** For the first page. `keep` hands over to the next one. */
export function beginGoodsDraft(id: string, start: GoodsFields) {
  const fields = reactive({ ...start })
  useDraft(KEY, id, fields)
  followOtherPages(id, fields)
  onScopeDispose(kept.remove)
  return { fields, keep: () => kept.set({ id, fields } satisfies Draft) }
}

/** For the further ones. */
export function useGoodsDraft(id: string, start: GoodsFields) {
  const fields = reactive({ ...start })
  followOtherPages(id, fields)
  watch(fields, () => kept.set({ id, fields } satisfies Draft))
  return fields
}
