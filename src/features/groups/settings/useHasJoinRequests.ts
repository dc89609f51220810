import { ref, watch } from 'vue'
import { getGroupApplyList } from '@/api/groups'
import { whilePageShows } from '@/platform/pages'
import { isRefusal } from '@/session/errors'

/** Milliseconds between two checks. */
const CHECK_INTERVAL = 3000

interface Options {
  getGroupId: () => number | undefined
  /** Whether the user may approve requests. Nobody else can load them. */
  mayReview: () => boolean
  /** The server has refused to return the requests: the user is no longer an admin. */
  onRefusal: () => void
}

/** Whether somebody waits for an approval to join the group. Checked regularly while the page is visible. */
export function useHasJoinRequests({ getGroupId, mayReview, onRefusal }: Options) {
  const hasRequests = ref(false)

  async function check() {
    const groupId = getGroupId()
    if (!mayReview() || !groupId) {
      hasRequests.value = false
      return
    }
    try {
      const { data } = await getGroupApplyList(groupId, 1, 100) // the first page, with up to 100 requests
      hasRequests.value = data.list.some(({ status }) => !status) // 0: nobody has decided yet
    } catch (error) {
      console.info('[groups] the join requests could not be loaded', error)
      if (isRefusal(error)) onRefusal()
    }
  }

  watch(mayReview, check)
  whilePageShows(() => {
    void check()
    const timer = setInterval(check, CHECK_INTERVAL)
    return () => clearInterval(timer)
  })

  return hasRequests
}
