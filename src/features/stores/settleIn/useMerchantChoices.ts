import { getStoreTypeApi, merClassifly } from '@/api/stores'
import { toast } from '@/platform/feedback'
import { explainFailure } from '@/screen/problem'
import { usePart } from '@/screen/usePart'
import type { Option } from '@/ui/option'

/** What a merchant can be. A list that didn't come is asked for again when somebody wants to choose from it. */
export function useMerchantChoices() {
  const say = async (error: unknown) => toast(await explainFailure(error, '加载失败，请重试'))
  const categories = usePart<Option<number>[]>(async () =>
    (await merClassifly()).data.map(({ merchant_category_id, category_name }) => ({ value: merchant_category_id, label: category_name })), say)
  const types = usePart<Option<number>[]>(async () =>
    (await getStoreTypeApi()).data.map(({ mer_type_id, type_name }) => ({ value: mer_type_id, label: type_name })), say)
  void categories.load()
  void types.load()
  return { categories, types }
}
