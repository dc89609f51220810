import { copyText } from './clipboard'
import { getDevice } from './device'
import { showModal, toast } from './feedback'

/** Dials. Where the device can't, the person is offered the number to copy. */
export function callPhone(phone: string | number | null | undefined) {
  const number = String(phone ?? '').replaceAll(/\s/g, '')
  if (!number) toast('暂无可用联系电话')
  else if (canDial()) location.assign(`tel:${encodeURI(number)}`)
  else void offerCopy(number)
}

/** A browser on a desk would only look for a program that isn't there. */
const canDial = () => getDevice().platform !== 'browser' || /Android|iPhone/.test(navigator.userAgent)

async function offerCopy(number: string) {
  const { confirm } = await showModal({
    title: '拨号失败',
    content: '未能直接发起拨号，你可以复制号码后手动拨打。',
    confirmText: '复制号码',
  })
  if (confirm && await copyText(number)) toast('号码已复制', 'success')
}
