import { ref, watch } from 'vue'
import { collectGoods, uncollectGoods } from '@/api/goods'
import { toast } from '@/platform/feedback'
import { turn } from '@/screen/turn'

/** The star of a product. */
export function useCollecting(goods: () => { product_id: number, is_collect: boolean }) {
  const collected = ref(false)
  watch(() => goods().is_collect, (now) => { collected.value = now }, { immediate: true })

  function collect() {
    const { product_id } = goods()
    const wanted = !collected.value
    return turn(`goods ${product_id}`, {
      show: () => { collected.value = wanted },
      showBack: () => { collected.value = !wanted },
      send: async () => toast((await (wanted ? collectGoods : uncollectGoods)([product_id])).message || (wanted ? '收藏成功' : '已取消收藏')),
    })
  }
  return { collected, collect }
}
