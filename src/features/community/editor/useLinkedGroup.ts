import { ref } from 'vue'
import { onPageShow } from '@/platform/pages'
import { groupWasCleared, linkedGroupId, selectedGroup } from './handOver'
import type { LinkedGroup } from './handOver'

/** The group that a post belongs to. `isFixed` if it came with the page's query or with the post. */
export function useLinkedGroup() {
  const group = ref<LinkedGroup>()
  const isFixed = ref(false)

  function link(chosen: LinkedGroup, fixed = false) {
    group.value = chosen
    isFixed.value = fixed
  }

  function unlink() {
    if (isFixed.value) return
    group.value = undefined
    linkedGroupId.remove()
  }

  /** Takes over the choice from the list of groups, which is a page of its own. */
  onPageShow(() => {
    if (groupWasCleared.get()) {
      groupWasCleared.remove()
      group.value = undefined
      return
    }
    const chosen = selectedGroup.getRecord<LinkedGroup>()
    selectedGroup.remove()
    if (!chosen?.groupName) return
    link(chosen)
    if (chosen.groupId) linkedGroupId.set(chosen.groupId)
  })

  return { group, isFixed, link, unlink }
}
