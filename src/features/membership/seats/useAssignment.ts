import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { toast } from '@/platform/feedback'
import { goBack, pages, replacePage, topPage, usePage } from '@/platform/pages'
import { showError } from '@/screen/showError'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import { getAuthSessionSnapshot } from '@/session/authSession'
import type { Candidate } from './seats'
import { seatService, useSeats } from './useSeats'

const MEMBERS = '/pages/business/membership/enterprise/members'

/** Finds a user by phone number and assigns a seat to them, once. */
export function useAssignment() {
  const page = usePage()
  const searches = useStaleGuard()
  const sending = useStaleGuard()
  const seats = useSeats()

  const phone = ref('')
  const searching = ref(false)
  const candidate = shallowRef<Candidate>()
  const chosen = ref('')
  /** The user whose assignment has an unknown outcome. Until it is known, no other seat is assigned. */
  const pending = shallowRef<{ id: string, words: string }>()

  function forgetCandidate() {
    searches.cancel()
    searching.value = false
    candidate.value = undefined
    chosen.value = ''
  }
  watch(phone, forgetCandidate)
  watch(() => getAuthSessionSnapshot(), ({ uid, token }, before) => {
    if (uid === before.uid && token === before.token) return
    forgetCandidate()
    pending.value = undefined
  })

  function leave() {
    if (pages.value.at(-2)?.path === MEMBERS) goBack()
    else void replacePage(MEMBERS)
  }

  function succeed() {
    pending.value = undefined
    toast('分配成功', 'success')
    if (topPage() === page) leave()
  }
  watch(() => seats.data, (now) => {
    if (!assign.running && now !== 'none' && now?.holders.some(({ id }) => id === pending.value?.id)) succeed()
  })

  async function search() {
    forgetCandidate()
    const isWanted = searches.start()
    searching.value = true
    try {
      const found = await seatService.search(phone.value, isWanted)
      if (isWanted()) candidate.value = found
    } catch (error) {
      if (isWanted()) await showError(error, '未找到可分配成员')
    }
    if (isWanted()) searching.value = false
  }

  const assign = useTask(async () => {
    const isCurrent = sending.start()
    const isWanted = () => isCurrent() && page.visible.value
    const id = chosen.value
    try {
      const words = await seatService.assign(id, isWanted, () => { pending.value = { id, words: '分配结果待确认，请重新加载核实，请勿重复提交' } })
      if (!isWanted()) return
      if (!words) return succeed()
      pending.value = { id, words }
      toast(words)
    } catch (error) {
      if (!isWanted()) return
      pending.value = undefined
      throw error
    }
  }, '分配失败，请重试')

  const isLocked = computed(() => assign.running || Boolean(pending.value) || !seats.data || seats.data === 'none' || seats.data.free < 1)

  return reactive({ seats, phone, candidate, chosen, pending, isLocked, searching, search, assign, leave })
}
