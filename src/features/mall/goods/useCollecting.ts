import { ref, watch } from 'vue'
import { collectGoods, uncollectGoods } from '@/api/goods'
import { toast } from '@/platform/feedback'
import { useTask } from '@/screen/useTask'

/** The star of a product: it turns under the finger, and back when the server doesn't take it. */
export function useCollecting(goods: () => { product_id: number, is_collect: boolean }) {
  const collected = ref(false)
  watch(() => goods().is_collect, (now) => { collected.value = now }, { immediate: true })

  const collect = useTask(async () => {
    const next = !collected.value
    collected.value = next
    try {
      const { message } = await (next ? collectGoods : uncollectGoods)([goods().product_id])
      toast(message || (next ? '收藏成功' : '已取消收藏'))
    } catch (error) {
      collected.value = !next
      throw error
    }
  })
  return { collected, collect }
}
