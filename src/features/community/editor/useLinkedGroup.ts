import { ref } from 'vue'
import { onPageShow } from '@/platform/pages'
import { wasGroupCleared, preselectedGroupId, selectedGroup } from './editorStorage'
import type { LinkedGroup } from './editorStorage'

/**
 * The group that a post belongs to. `isFixed`: the user can't change it, because it came with the page's query or the post. `onChoice` runs
 * after the user has chosen a group.
 */
export function useLinkedGroup(onChoice: () => void) {
  const group = ref<LinkedGroup>()
  const isFixed = ref(false)

  function linkGroup(newGroup: LinkedGroup, fixed = false) {
    group.value = newGroup
    isFixed.value = fixed
  }

  function unlinkGroup() {
    if (isFixed.value) return
    group.value = undefined
    preselectedGroupId.remove()
  }

  /** Reads the choice from the list of groups, which is a page of its own. `preselectedGroupId` tells that page which group to mark. */
  onPageShow(() => {
    if (wasGroupCleared.get()) {
      wasGroupCleared.remove()
      group.value = undefined
      return
    }
    const chosen = selectedGroup.getRecord<LinkedGroup>()
    selectedGroup.remove()
    if (!chosen?.groupName) return
    linkGroup(chosen)
    if (chosen.groupId) preselectedGroupId.set(chosen.groupId)
    onChoice()
  })

  return { group, isFixed, linkGroup, unlinkGroup }
}
