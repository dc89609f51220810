import { reactive, watch } from 'vue'
import { bindReferral } from '@/domain/referral'
import { onPageShow, onPullDown, openPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { Loaded } from '@/screen/useLoad'
import { Cache } from '@/session/cache'
import { useAppStore } from '@/session/store'
import { useGate } from './useGate'
import type { Contents } from './useGate'
import { useLayout } from './useLayout'
import { useWelcome } from './useWelcome'

/** The query of a tab's address. */
interface TabQuery {
  /** Previews another layout. */
  diyId?: string
  /** Set in an operator's preview. */
  time?: string
  /** 5 opens the micro page. */
  type?: string
  /** Id of the user who referred this one. */
  spid?: string
}

interface Shown extends Omit<Contents, 'retry'> {
  /** State of the content outside of the list. */
  beside: Pick<Loaded<unknown>, 'problem' | 'loading' | 'reload'>
}

/** The common logic of the home tab and the mall tab. */
export function useFrame({ diyId, time, type, spid }: TabQuery, { load, isEmpty, beside }: Shown) {
  const layout = useLayout(diyId)
  const welcome = useWelcome()
  onPageShow(welcome.load)

  function retry() {
    for (const part of [layout.loaded, beside]) if (part.problem && !part.loading) void part.reload()
  }
  const gate = useGate({ load, isEmpty, retry })
  // On a bad connection, some requests fail while others succeed. Retries them once the list is loaded.
  watch(isEmpty, (empty) => { if (!empty) retry() })
  onPullDown(retry)

  bindReferral(spid || storage.get<string>('spid') || Cache.get<string>('spread'), useAppStore().isLogin)
  if (type === '5') void openPage('/pages/small_page/index')

  return reactive({ layout, gate, welcome, isPreview: Boolean(time) })
}

export type Frame = ReturnType<typeof useFrame>
