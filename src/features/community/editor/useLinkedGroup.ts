import { ref } from 'vue'
import { onPageShow, openPage } from '@/platform/pages'
import { wasGroupCleared, preselectedGroupId, selectedGroup } from './editorStorage'
import type { LinkedGroup } from './editorStorage'

/**
 * The group that a post belongs to. `isFixed`: the user can't change it, because it came with the page's query or the
 * post. `onChoice` runs after the user has chosen a group.
 */
export function useLinkedGroup(onChoice: () => void) {
  const group = ref<LinkedGroup>()
  const isFixed = ref(false)

  function linkGroup(newGroup: LinkedGroup) {
    group.value = newGroup
    isFixed.value = false
  }

  function linkFixedGroup(newGroup: LinkedGroup) {
    group.value = newGroup
    isFixed.value = true
  }

  function unlinkGroup() {
    if (isFixed.value) return
    group.value = undefined
    preselectedGroupId.remove()
  }

  /**
   * The list of groups is a page of its own. It marks `preselectedGroupId`: this post's group, or else the one of the
   * last post.
   */
  function chooseGroup() {
    if (group.value) preselectedGroupId.set(group.value.groupId)
    void openPage('/pages/plantGrass/select_group/index')
  }

  /** Reads the choice from the list of groups. */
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

  return { group, isFixed, linkFixedGroup, unlinkGroup, chooseGroup }
}
