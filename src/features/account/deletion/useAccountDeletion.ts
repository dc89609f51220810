import { showLoading, showModal, toast } from '@/platform/feedback'
import { relaunch, topPage } from '@/platform/pages'
import { useTask } from '@/screen/useTask'
import { clearUserData } from '@/session/clearUserData'
import { getErrorMessage } from '@/session/errors'
import { releasePush } from '../releasePush'
import { accountDeletion } from './accountDeletion'

const FAILED = '注销失败，请重试'
const KEPT = '账号未注销'

/**
 * Deletes the account for good. If something of value would be lost, the server's text is shown first for a second
 * confirmation.
 */
export const useAccountDeletion = () => useTask(async () => {
  const page = topPage()
  let uncover = () => {}

  async function requestDeletion() {
    uncover = showLoading('注销中', page)
    const reply = await accountDeletion.run({})
    if (reply.data.status === 200) return reply
    uncover()
    const { confirm } = await showModal({ title: '提示', content: reply.message, confirmText: '注销', danger: true, page })
    if (!confirm) {
      if (topPage() !== page) toast(KEPT)
      return undefined
    }
    uncover = showLoading('注销中')
    return accountDeletion.run({ key: reply.data.result?.key })
  }

  try {
    const reply = await releasePush(async () => {
      const answer = await requestDeletion()
      if (answer && answer.data.status !== 200) throw new Error(getErrorMessage(answer, FAILED))
      if (answer) clearUserData()
      return answer
    }, KEPT)
    if (!reply) return
    toast(reply.message || '账号已注销', 'success')
    await relaunch('/pages/index/newIndex')
  } finally {
    uncover()
  }
}, FAILED)
