import { getStoreTypeApi } from '@/api/stores'
import { showError } from '@/screen/showError'
import { useLoad } from '@/screen/useLoad'
import { fetchMerchantCategories } from '../fetchMerchantCategories'

async function fetchStoreTypes() {
  const { data } = await getStoreTypeApi()
  return { data: data.map(({ mer_type_id, type_name }) => ({ value: mer_type_id, label: type_name })) }
}

/** Options for an application. If a list failed to load, `ApplicationForm` loads it again when the user opens it. */
export function useMerchantOptions() {
  const onFailure = (error: unknown) => showError(error, '加载失败，请重试')
  return {
    categories: useLoad(fetchMerchantCategories, { onFailure }),
    types: useLoad(fetchStoreTypes, { onFailure }),
  }
}
