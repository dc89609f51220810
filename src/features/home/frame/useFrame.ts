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

/** The names in a tab's address. */
interface TabQuery {
  /** Another layout than the present one. */
  diyId?: string
  /** An operator only looks at the page. */
  time?: string
  /** 5 opens the micro page. */
  type?: string
  /** Who has led the person here. */
  spid?: string
}

interface Shown extends Omit<Contents, 'retry'> {
  /** What stands beside the list. */
  beside: Pick<Loaded<unknown>, 'problem' | 'loading' | 'reload'>
}

/** What the home tab and the mall tab do alike, whatever they show. */
export function useFrame({ diyId, time, type, spid }: TabQuery, { load, isEmpty, beside }: Shown) {
  const layout = useLayout(diyId)
  const welcome = useWelcome()
  onPageShow(welcome.load)

  function retry() {
    for (const part of [layout.told, beside]) if (part.problem && !part.loading) void part.reload()
  }
  const gate = useGate({ load, isEmpty, retry })
  // A bad line lets one answer through and loses the next: what is missing has another chance once the list is there.
  watch(isEmpty, (empty) => { if (!empty) retry() })
  onPullDown(retry)

  bindReferral(spid || storage.get<string>('spid') || Cache.get<string>('spread'), useAppStore().isLogin)
  if (type === '5') void openPage('/pages/small_page/index')

  return reactive({ layout, gate, welcome, isPreview: Boolean(time) })
}

export type Frame = ReturnType<typeof useFrame>
