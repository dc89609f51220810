import { onMounted, shallowRef } from 'vue'
import type { Component } from 'vue'
import { toast } from '@/platform/feedback'
import { whenIdle } from '@/platform/idle'

/**
 * A sheet that nobody waits for who only reads: its code comes when the room is quiet, at the latest with the first tap.
 *
 *   const editor = useSheet(() => import('./Editor.vue'))
 *   <component :is="editor.view" v-if="editor.view" v-model:open="open" />
 */
export function useSheet<View extends Component>(load: () => Promise<{ default: View }>) {
  const view = shallowRef<View>()
  const bring = async () => { view.value ??= (await load()).default }

  onMounted(() => whenIdle(() => bring().catch(() => { /* the first tap asks again */ })))

  return {
    view,
    /** Answers whether it is there; if not, the person has been told. */
    async isThere() {
      try {
        await bring()
        return true
      } catch {
        toast('加载失败，请检查网络后重试')
        return false
      }
    },
  }
}
