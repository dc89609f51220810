import { merClassifly } from '@/api/stores'

/** The categories of shops (经营类目), as options. */
export async function fetchMerchantCategories() {
  const { data } = await merClassifly()
  return {
    data: data.map(({ merchant_category_id, category_name }) => ({
      value: merchant_category_id,
      label: category_name,
    })),
  }
}
