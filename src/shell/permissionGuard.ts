import { getDevice } from '@/platform/device'
import { showActionSheet, showModal } from '@/platform/feedback'
import { topPage } from '@/platform/pages'
import { openAppSettings, requestPermission } from '@/platform/permissions'
import { guardPickers, SourceRefusedError } from '@/platform/pickers'
import type { PickerKind, PickerSource } from '@/platform/pickers'
import { storage } from '@/platform/storage'
import { askForConsent } from '@/session/consent'

/** Asks for consent and permission before every picker, and explains them, so that no screen has to. */
export const installPermissionGuard = () =>
  guardPickers(async (kind, sources, open) => {
    if (!(await mayUse(kind))) return undefined
    // Browsers offer the sources and ask for permissions themselves.
    if (getDevice().platform === 'browser') return open(sources)

    const picksFiles = kind === 'image' || kind === 'video'
    const chosenSources = picksFiles ? await chooseSource(sources) : sources
    if (!chosenSources || !(await mayUseCamera(kind, chosenSources))) return undefined
    const page = topPage()
    try {
      return await open(chosenSources)
    } catch (error) {
      if (error instanceof SourceRefusedError) await offerSettings(error.source, page)
      else if (!picksFiles) throw error
      else if (!/cancel|取消/i.test(String(error))) await explainFailure(error)
      return undefined
    }
  })

async function mayUse(kind: PickerKind) {
  return (await askForConsent()) && (kind !== 'place' || confirmLocationUse())
}

/**
 * Explains the use of the location once, and again after the user has withdrawn consent, which removes the stored
 * entry.
 */
async function confirmLocationUse() {
  const acknowledged = storage.getRecord('APP_PERMISSION_NOTICE_ACK')
  if (acknowledged?.location) return true
  const { confirm } = await showModal({
    title: '定位权限说明',
    content: '用于选择或填写收货地址、门店地址，仅在您主动选择位置时调用。',
    confirmText: '继续',
  })
  if (confirm) storage.set('APP_PERMISSION_NOTICE_ACK', { ...acknowledged, location: true })
  return confirm
}

async function chooseSource(sources: PickerSource[]): Promise<PickerSource[] | undefined> {
  if (sources.length < 2) return sources
  const choice = await showActionSheet(['拍摄', '从相册选择'])
  return choice === undefined ? undefined : [choice === 0 ? 'camera' : 'album']
}

/**
 * Only Android needs a request before the camera opens. An iPhone asks by itself, and reports a `SourceRefusedError`.
 */
async function mayUseCamera(kind: PickerKind, sources: PickerSource[]) {
  if (getDevice().platform !== 'android' || (kind !== 'code' && !sources.includes('camera'))) return true
  const page = topPage() // the dialog belongs to it, even if the user answers the system's question late
  if (await requestPermission('android.permission.CAMERA')) return true
  await offerSettings('camera', page)
  return false
}

const refusalTexts: Record<PickerSource, { title: string; content: string }> = {
  camera: { title: '无法使用相机', content: '请在系统设置中为Orvane开启相机权限，然后重试拍摄或扫码。' },
  album: { title: '无法使用相册', content: '请在系统设置中为Orvane开启照片权限，然后重新选择。' },
}

async function offerSettings(source: PickerSource, page = topPage()) {
  const { confirm } = await showModal({ ...refusalTexts[source], confirmText: '去设置', page })
  if (confirm) await openAppSettings()
}

function explainFailure(error: unknown) {
  console.warn('[pickers] choosing files failed', error)
  return showModal({
    title: '未能选择照片或视频',
    content: '系统选择器未能完成文件选择或处理，请重新选择后重试。若仍无法使用，请更新应用或手机系统后重试。',
    confirmText: '知道了',
    showCancel: false,
  })
}
