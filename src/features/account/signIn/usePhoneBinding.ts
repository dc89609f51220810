import { reactive } from 'vue'
import { bindPhone } from '@/api/auth'
import { fetchOwnRecord } from '@/domain/people/ownRecord'
import { getCodeError, getPhoneError } from '@/domain/verification/validators'
import { toast } from '@/platform/feedback'
import { useClosePage } from '@/screen/useClosePage'
import { useFormCheck } from '@/screen/useFormCheck'
import { useTask } from '@/screen/useTask'

/** Binds a phone number to the account, or another one in its place. The code goes to the new number. */
export function usePhoneBinding() {
  const fields = reactive({ phone: '', captcha: '' })
  const { wrong, passes } = useFormCheck(fields)
  const closePage = useClosePage()

  const maySend = () => passes({ phone: getPhoneError(fields.phone) })

  const bind = useTask(async () => {
    if (!passes({ phone: getPhoneError(fields.phone), captcha: getCodeError(fields.captcha) })) return
    const { message } = await bindPhone({ phone: fields.phone, sms_code: fields.captcha.trim() })
    toast(message || '手机号绑定成功', 'success')
    fetchOwnRecord().catch(console.warn)
    closePage()
  }, '绑定失败，请重试')

  return { fields, wrong, maySend, bind }
}
