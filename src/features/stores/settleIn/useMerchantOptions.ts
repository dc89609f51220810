import { getStoreTypeApi, merClassifly } from '@/api/stores'
import { showError } from '@/screen/showError'
import { useLoad } from '@/screen/useLoad'
import type { Option } from '@/ui/option'

/** Options for an application. If a list failed to load, `ApplicationForm` loads it again when the user opens it. */
export function useMerchantOptions() {
  const onFailure = (error: unknown) => showError(error, '加载失败，请重试')
  const categories = useLoad<Option<number>[]>(
    async () => ({
      data: (await merClassifly()).data.map(({ merchant_category_id, category_name }) => ({
        value: merchant_category_id,
        label: category_name,
      })),
    }),
    { onFailure },
  )
  const types = useLoad<Option<number>[]>(
    async () => ({
      data: (await getStoreTypeApi()).data.map(({ mer_type_id, type_name }) => ({
        value: mer_type_id,
        label: type_name,
      })),
    }),
    { onFailure },
  )
  return { categories, types }
}
