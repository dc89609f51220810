import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { toast } from '@/platform/feedback'
import { goBack, pages, replacePage, topPage, usePage } from '@/platform/pages'
import { showError } from '@/screen/showError'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import { getAuthSessionSnapshot } from '@/session/authSession'
import type { Candidate } from './seats'
import { seatService, useSeats } from './useSeats'

const SEATS_PAGE = '/pages/business/membership/enterprise/members'

/** Finds a user by phone number, and assigns a seat to them. */
export function useAssignment() {
  const page = usePage()
  const searchGuard = useStaleGuard()
  const assignGuard = useStaleGuard()
  const seats = useSeats() // `seats.data` is `none` if the user has no enterprise membership

  const phone = ref('')
  const searching = ref(false)
  const candidate = shallowRef<Candidate>()
  /** Id of the selected candidate, or empty. */
  const selectedId = ref('')
  /** The user whose assignment has an unknown outcome. Until it is known, no other seat is assigned. */
  const unconfirmedAssignment = shallowRef<{ id: string; message: string }>()

  function clearCandidate() {
    searchGuard.cancel()
    searching.value = false
    candidate.value = undefined
    selectedId.value = ''
  }
  watch(phone, clearCandidate)
  watch(
    () => getAuthSessionSnapshot(),
    ({ uid, token }, before) => {
      if (uid === before.uid && token === before.token) return
      clearCandidate()
      unconfirmedAssignment.value = undefined
    },
  )

  function returnToSeats() {
    if (pages.value.at(-2)?.path === SEATS_PAGE) goBack()
    else void replacePage(SEATS_PAGE)
  }

  function finishAssignment() {
    unconfirmedAssignment.value = undefined
    toast('分配成功', 'success')
    if (topPage() === page) returnToSeats()
  }
  // An assignment with an unknown outcome may turn out to have succeeded.
  watch(
    () => seats.data,
    newSeats => {
      if (assign.running || !newSeats || newSeats === 'none') return
      const isConfirmed = newSeats.holders.some(({ id }) => id === unconfirmedAssignment.value?.id)
      if (isConfirmed) finishAssignment()
    },
  )

  async function search() {
    clearCandidate()
    const isCurrent = searchGuard.start()
    searching.value = true
    try {
      const foundUser = await seatService.search(phone.value, isCurrent)
      if (isCurrent()) candidate.value = foundUser
    } catch (error) {
      if (isCurrent()) {
        void seats.reload({ silent: true }) // seats may have been assigned on another device
        await showError(error, '未找到可分配成员')
      }
    }
    if (isCurrent()) searching.value = false
  }

  const assign = useTask(async () => {
    const isCurrentTask = assignGuard.start()
    const isCurrent = () => isCurrentTask() && page.visible.value
    const id = selectedId.value
    try {
      // The callback runs just before the request is sent. `message` is undefined if the seat is known to be assigned.
      const message = await seatService.assign(id, isCurrent, () => {
        unconfirmedAssignment.value = { id, message: '分配结果待确认，请重新加载核实，请勿重复提交' }
      })
      if (!isCurrent()) return
      if (!message) return finishAssignment()
      unconfirmedAssignment.value = { id, message }
      toast(message)
    } catch (error) {
      if (!isCurrent()) return
      // On a current page, only the checks before the request and the server's refusal throw: no seat was assigned.
      unconfirmedAssignment.value = undefined
      void seats.reload({ silent: true }) // seats may have been assigned on another device
      throw error
    }
  }, '分配失败，请重试')

  /** Whether no seat can be assigned now. */
  const cannotAssign = computed(() => {
    if (assign.running || unconfirmedAssignment.value) return true
    return !seats.data || seats.data === 'none' || seats.data.freeCount < 1
  })

  return reactive({
    seats,
    phone,
    candidate,
    selectedId,
    unconfirmedAssignment,
    cannotAssign,
    searching,
    search,
    assign,
    returnToSeats,
  })
}
