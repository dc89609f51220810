import { showModal, toast } from '@/platform/feedback'
import { useTask } from '@/screen/useTask'
import { exchangeDeletion, receiptCall } from './exchangeCall'

interface Options {
  onReceived?: () => unknown
  onRemoved: () => unknown
}

/** The actions on an order of the points mall. */
export function useExchangeActions({ onReceived, onRemoved }: Options) {
  const remove = useTask(
    async (orderId: number) => {
      const { confirm } = await showModal({
        content: '删除后无法恢复，确定删除该订单？',
        confirmText: '删除',
        danger: true,
      })
      if (!confirm) return
      await exchangeDeletion.run(orderId)
      toast('删除成功', 'success')
      await onRemoved()
    },
    '删除失败，请重试',
    { key: orderId => `delete points order ${orderId}` },
  )

  const receive = useTask(
    async (orderId: number) => {
      const { confirm } = await showModal({
        content: '请确认已收到商品并验收无误',
        confirmText: '确认收货',
        cancelText: '再想想',
      })
      if (!confirm) return
      await receiptCall.run(orderId)
      toast('已确认收货', 'success')
      await onReceived?.()
    },
    '确认收货失败，请重试',
    { key: orderId => `receive points order ${orderId}` },
  )

  return { remove, receive }
}
