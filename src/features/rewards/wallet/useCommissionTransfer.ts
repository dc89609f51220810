import { reactive, ref } from 'vue'
import { toCents } from '@/domain/money/amount'
import { isBalanceSufficient } from '@/domain/money/paymentMethods'
import { isMoney } from '@/domain/verification/validators'
import { toast } from '@/platform/feedback'
import { useTask } from '@/screen/useTask'
import { commissionTransferCall } from './commissionTransferCall'

/** Transfers commission to the balance. */
export function useCommissionTransfer(reloadBalance: () => unknown) {
  const typedAmount = ref('')
  const submit = useTask(
    async () => {
      const brokerage = typedAmount.value.trim()
      if (!isMoney(brokerage) || !toCents(brokerage))
        return toast(brokerage ? '请输入正确的转入金额' : '请输入转入金额')
      if (!(await isBalanceSufficient(brokerage, 'brokerage_price'))) return toast('转入金额不能超过当前佣金')
      await commissionTransferCall.run({ brokerage }).finally(() => void reloadBalance())
      // Otherwise the user has typed another amount since.
      if (typedAmount.value.trim() === brokerage) typedAmount.value = ''
      toast('转入成功', 'success')
    },
    '转入失败，请重试',
    { isRunningElsewhere: commissionTransferCall.isRunning },
  )
  return reactive({ typedAmount, submit })
}
