import { computed, reactive, ref, watch } from 'vue'
import type { GoodsDetail } from '@/api/goods'

/** Why the sheet was opened: to add the product to the cart, to buy it, or only to see its variants. */
type Purpose = 'add' | 'buy' | 'look'

/** State of the sheet in which the user chooses a variant and the quantity. */
export function useSkuSheet(getGoods: () => GoodsDetail) {
  const open = ref(false)
  const purpose = ref<Purpose>('look')
  /** The team of a group buy that the user joins. Undefined when they start a new one. */
  const teamId = ref<number>()
  const skuId = ref(getGoods().skus[0]!.unique)
  const count = ref(1)
  const sku = computed(() => {
    const { skus } = getGoods()
    return skus.find(({ unique }) => unique === skuId.value) ?? skus[0]!
  })

  watch(
    () => getGoods().skus,
    skus => {
      const isStillSold = skus.some(({ unique }) => unique === skuId.value)
      if (isStillSold) return
      skuId.value = (skus.find(({ stock }) => stock > 0) ?? skus[0]!).unique
      open.value = false // otherwise a second tap would buy a different variant
    },
  )
  watch(
    () => getGoods().group_buy?.teams,
    teams => {
      const canStillJoin = !teamId.value || teams?.some(({ team_id }) => team_id === teamId.value)
      if (!canStillJoin) open.value = false // otherwise a second tap would start a new team
    },
  )

  function show(newPurpose: Purpose, joinedTeamId?: number) {
    purpose.value = newPurpose
    teamId.value = joinedTeamId
    open.value = true
  }

  return reactive({ open, purpose, teamId, skuId, count, sku, show })
}
