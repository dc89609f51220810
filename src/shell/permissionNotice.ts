import { readonly, ref } from 'vue'
import { getDevice } from '@/platform/device'
import { onPermissionPrompt } from '@/platform/permissions'

/** Huawei's store requires an explanation of each permission while the system asks for it. */
const purposes: Record<string, string> = {
  'android.permission.CAMERA': '相机权限：用于拍摄并上传头像、商品或社区内容、发送聊天图片和视频，以及扫码识别二维码。',
  'android.permission.RECORD_AUDIO': '麦克风权限：用于拍摄视频时录制声音。',
  'android.permission.ACCESS_FINE_LOCATION': '精确位置权限：用于展示附近门店，以及选择或填写收货地址、门店地址。',
  'android.permission.ACCESS_COARSE_LOCATION': '大致位置权限：用于展示附近门店，以及选择或填写收货地址、门店地址。',
  'android.permission.POST_NOTIFICATIONS': '通知权限：用于接收聊天消息、订单状态和服务通知。',
}

const text = ref('')

/** The text of `PermissionNotice.vue`. Empty while no system dialog is open. */
export const permissionNotice = readonly(text)

/**
 * Shows the explanations. Returns a function that stops this, or nothing if the phone needs no explanation or the app
 * lacks the plug-in.
 */
export function installPermissionNotice() {
  const { platform, brand } = getDevice()
  if (platform !== 'android' || !['huawei', '华为'].includes(brand.trim().toLowerCase())) return undefined

  const pending = new Set<string>()
  const updateText = () => {
    text.value = [...pending]
      .map(permission => purposes[permission])
      .filter(Boolean)
      .join('\n\n')
  }
  const stopListening = onPermissionPrompt(
    asked => {
      for (const permission of asked) pending.add(permission)
      updateText()
    },
    answered => {
      for (const permission of answered) pending.delete(permission)
      updateText()
    },
  )
  if (!stopListening) {
    console.error('[permission-notice] Permission listener unavailable: this build lacks the plug-in orvappPermissions')
    return undefined
  }
  return () => {
    stopListening()
    text.value = ''
  }
}
