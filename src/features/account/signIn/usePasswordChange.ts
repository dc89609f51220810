import { reactive } from 'vue'
import { changePassword } from '@/api/auth'
import { useOwnProfile } from '@/domain/people/ownProfile'
import { getCodeError } from '@/domain/verification/validators'
import { toast } from '@/platform/feedback'
import { useClosePage } from '@/screen/useClosePage'
import { useFormErrors } from '@/screen/useFormErrors'
import { useTask } from '@/screen/useTask'
import { getNewPasswordErrors } from './newPassword'

/**
 * Sets a new password for the current user. The SMS code goes to their own number. `codeFirst`: the page shows the
 * code's field above the passwords, so the code's error comes first, too.
 */
export function usePasswordChange({ codeFirst }: { codeFirst: boolean }) {
  const user = useOwnProfile()
  const fields = reactive({ smsCode: '', password: '', repeated: '' })
  const { invalidField, validate } = useFormErrors(fields)
  const closePage = useClosePage()

  const save = useTask(async () => {
    const { smsCode, password, repeated } = fields
    const codeErrors = { smsCode: getCodeError(smsCode) }
    const passwordErrors = getNewPasswordErrors(password, repeated)
    if (!validate(codeFirst ? { ...codeErrors, ...passwordErrors } : { ...passwordErrors, ...codeErrors })) return
    const { message } = await changePassword({ sms_code: smsCode.trim(), password })
    toast(message || '密码修改成功', 'success')
    closePage()
  }, '修改失败，请重试')

  return { user, fields, invalidField, save }
}
