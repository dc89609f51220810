import { requestRental } from '@/api/forms'
import type { RentalRequest } from '@/api/forms'
import { showModal } from '@/platform/feedback'
import { createOperation } from '@/session/operation'

const renting = createOperation('rental_request', {
  send: requestRental,
  find: () => Promise.reject(new Error('nothing in the app shows such a request')),
})

/** Nobody but the person can say whether another one is wanted. Answers whether it was. */
export async function rent(request: RentalRequest) {
  if (renting.isOpen()) {
    const { confirm } = await showModal({ content: '上次的申请可能已经提交，还要再提交一次吗？', cancelText: '不用了', confirmText: '继续提交' })
    if (!confirm) return false
    renting.settle()
  }
  await renting.run(request)
  return true
}
