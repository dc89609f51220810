import { showModal, toast } from '@/platform/feedback'
import { topPage } from '@/platform/pages'
import { pushFacade } from '@/realtime/push'
import { useAppStore } from '@/session/store'

/**
 * For work that ends a login for good: a phone that still got the person's notifications would show them to
 * whoever holds it next. Who stays signed in after all gets them again. Answers nothing when they would rather stay.
 * `kept` says that nothing has happened: 没有退出.
 */
export async function releasePush<Result>(leave: () => Promise<Result>, kept: string): Promise<Result | undefined> {
  const page = topPage()
  while (!await pushFacade.beforeLogout()) {
    const { confirm } = await showModal({ title: kept, content: '解绑推送设备失败，请检查网络后重试', confirmText: '重试', page })
    if (confirm) continue
    if (topPage() !== page) toast(`${kept}，请检查网络后重试`)
    return undefined
  }
  try {
    return await leave()
  } finally {
    if (useAppStore().token) await pushFacade.onLoginChanged()
  }
}
