import { reactive, watch } from 'vue'
import { bindReferral } from '@/domain/referral'
import { onPageShow, onPullDown, openPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { Loaded } from '@/screen/useLoad'
import { Cache } from '@/session/cache'
import { useAppStore } from '@/session/store'
import { useLayout } from './useLayout'
import { useNetworkRecovery } from './useNetworkRecovery'
import type { TabContent } from './useNetworkRecovery'
import { useWelcomeCoupons } from './useWelcomeCoupons'

/** The query with which a tab was opened. */
interface TabQuery {
  /** Previews another layout. */
  diyId?: string
  /** Set in an operator's preview. */
  time?: string
  /** 5 also opens the home tab's layout as a designed page. */
  type?: string
  /** Id of the user who referred this one. */
  spid?: string
}

/** `load` loads the tab's content. `isEmpty` tells whether its list has no rows yet. */
interface TabOptions extends Omit<TabContent, 'retry'> {
  /** Content beside the list, with a request of its own. It is loaded again if that has failed. */
  contentToRetry: Pick<Loaded<unknown>, 'problem' | 'loading' | 'reload'>
}

/** The common logic of the home tab and the mall tab. */
export function useTabPage({ diyId, time, type, spid }: TabQuery, { load, isEmpty, contentToRetry }: TabOptions) {
  const layout = useLayout(diyId)
  const welcome = useWelcomeCoupons()
  onPageShow(welcome.load)

  function retry() {
    for (const part of [layout.loadState, contentToRetry]) if (part.problem && !part.loading) void part.reload()
  }
  const network = useNetworkRecovery({ load, isEmpty, retry })
  // On a bad connection, some requests fail while others succeed. Retries them once the list is loaded.
  watch(isEmpty, empty => {
    if (!empty) retry()
  })
  onPullDown(retry) // the list has its own handler

  // An earlier link may have stored the referrer: as `spid` by the splash page, or as `spread` by `bindReferral`.
  bindReferral(spid || storage.get<string>('spid') || Cache.get<string>('spread'), useAppStore().isLogin)
  if (type === '5') void openPage('/pages/small_page/index')

  return reactive({ layout, network, welcome, isPreview: Boolean(time) })
}

export type TabPage = ReturnType<typeof useTabPage>
