import { reactive } from 'vue'
import { bindPhone } from '@/api/auth'
import { storeOwnProfile } from '@/domain/people/ownProfile'
import { toast } from '@/platform/feedback'
import { useFormErrors } from '@/screen/useFormErrors'
import { useTask } from '@/screen/useTask'
import { useAppStore } from '@/session/store'
import { getCodeError, getPhoneError } from './validators'

/** Adds a phone number to the account, or replaces it. The code is sent to the new number. */
export function usePhoneBinding(onBound: () => void) {
  const fields = reactive({ phone: '', smsCode: '' })
  const { invalidField, validate } = useFormErrors(fields)

  const getNewPhoneError = () =>
    fields.phone && fields.phone === useAppStore().user.phone
      ? '新手机号不能与当前手机号相同'
      : getPhoneError(fields.phone)
  const maySendCode = () => validate({ phone: getNewPhoneError() })

  const bind = useTask(async () => {
    if (!validate({ phone: getNewPhoneError(), smsCode: getCodeError(fields.smsCode) })) return
    const { phone, smsCode } = fields
    const { message } = await storeOwnProfile(
      () => bindPhone({ phone, sms_code: smsCode.trim() }),
      () => ({ ...useAppStore().userInfo, phone }),
    )
    toast(message || '手机号绑定成功', 'success')
    onBound()
  }, '绑定失败，请重试')

  return { fields, invalidField, maySendCode, bind }
}
