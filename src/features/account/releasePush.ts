import { showModal, toast } from '@/platform/feedback'
import { topPage } from '@/platform/pages'
import { pushFacade } from '@/realtime/push'
import { useAppStore } from '@/session/store'

/**
 * Unregisters the phone from push notifications before `endLogin` ends a login for good: otherwise the next user would
 * get them. Registers it again if the user stays signed in. Returns undefined if the user cancels. `errorTitle` is the
 * title of the error dialog, such as 退出失败.
 */
export async function releasePush<Result>(
  endLogin: () => Promise<Result>,
  errorTitle: string,
): Promise<Result | undefined> {
  const page = topPage()
  while (!(await pushFacade.beforeLogout())) {
    const { confirm } = await showModal({
      title: errorTitle,
      content: '解绑推送设备失败，请检查网络后重试',
      confirmText: '重试',
      page,
    })
    if (confirm) continue
    // Leaving the page has closed the dialog, maybe unread.
    if (topPage() !== page) toast(`${errorTitle}，请检查网络后重试`)
    return undefined
  }
  try {
    return await endLogin()
  } finally {
    if (useAppStore().token) await pushFacade.onLoginChanged()
  }
}
