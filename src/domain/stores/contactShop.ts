import type { Id } from '@/api/parameters'
import { showModal, toast } from '@/platform/feedback'
import { callPhone } from '@/platform/phoneCall'
import { formatPhone } from '@/ui/formatPhone'
import { openChat } from '../messages/openChat'

interface Shop {
  mer_id: Id
  /** 0: customer service in the chat. Other values: by phone only. */
  services_type?: number
  service_phone?: string
}

/** Opens the chat with a shop's customer service, or offers to call it. The chat shows the order that it is about. */
export async function contactShop(
  { mer_id, services_type, service_phone }: Shop,
  order: { order_id?: Id; refund_order_id?: Id } = {},
) {
  if (services_type === 0) return openChat({ kind: 'service', mer_id }, order)
  if (!service_phone) return toast('暂无可用客服')
  const { confirm } = await showModal({
    title: '提示',
    content: `暂无在线客服，确定拨打客服电话:${formatPhone(service_phone)}吗？`,
    confirmText: '拨打',
  })
  if (confirm) callPhone(service_phone)
}
