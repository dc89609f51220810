import { computed, ref } from 'vue'
import { getMutedMemberList } from '@/api/groups'
import { fetchAllGroupMembers } from '@/domain/groups/members'
import type { Member } from '@/domain/groups/members'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { useAppEvent } from '@/platform/events'
import { useLoad } from '@/screen/useLoad'
import { useReload } from '@/screen/useReload'
import { useAppStore } from '@/session/store'

/** All members of a group, kept up to date. With `needsMuted`, they say who is muted. */
export function useMembers(groupId: number, { needsMuted }: { needsMuted: boolean }) {
  const store = useAppStore()

  /** Members can be muted without this list. So if only it fails, the page shows the members, and loads again. */
  const isMutedListMissing = ref(false)
  async function fetchMutedMembers() {
    const muted = await fetchAllGroupMembers({ groupId, fetchPage: getMutedMemberList }).catch(() => undefined)
    isMutedListMissing.value = !muted
    return muted ?? []
  }

  const loaded = useLoad(async () => {
    const [members, muted] = await Promise.all([
      fetchAllGroupMembers({ groupId }),
      needsMuted ? fetchMutedMembers() : [],
    ])
    const mutedUids = new Set(muted.map(({ uid }) => String(uid)))
    return { data: members.map(member => (mutedUids.has(String(member.uid)) ? { ...member, isMuted: true } : member)) }
  })
  const reload = () => loaded.reload({ silent: true })
  useReload(reload, { hasFailed: () => isMutedListMissing.value && !loaded.failure })
  // The user may have changed it on a member's profile, which opens from the list.
  useAppEvent('contactRemarkNameUpdated', () => loaded.reload())
  onGroupChange(() => groupId, reload)

  const members = computed<readonly Member[]>(() => loaded.data ?? [])

  return {
    loaded,
    members,
    /** The user's own role. Empty until it is known. */
    role: computed(() => members.value.find(({ uid }) => String(uid) === String(store.uid))?.role ?? ''),

    /** Shows a change at once that the server has confirmed. The new list may take a while. */
    showChange({ key }: Member, change: Partial<Member>) {
      loaded.setData(members.value.map(member => (member.key === key ? { ...member, ...change } : member)))
      void reload()
    },
  }
}
