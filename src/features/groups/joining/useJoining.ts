import { computed, ref, shallowRef, watch } from 'vue'
import { applyJoinGroup, getGroupDetail, getGroupIdentityList } from '@/api/groups'
import type { JoinIdentity } from '@/api/groups'
import { findFaces } from '@/domain/groups/faces'
import { readGroup } from '@/domain/groups/group'
import type { Group } from '@/domain/groups/group'
import { buildGroupJoinPageState, explainFullGroup, isGroupFullError, WAITING } from '@/domain/groups/joinState'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { openChat } from '@/domain/messages/openChat'
import { showModal, toast, withLoading } from '@/platform/feedback'
import { wait } from '@/platform/hands'
import { onPageShow, topPage, usePage } from '@/platform/pages'
import { useClosePage } from '@/screen/useClosePage'
import { useCurrent } from '@/screen/useCurrent'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'
import type { JoinLink } from './link'

/** How often and how fast, in ms, the page asks whether the group knows its new member. */
const ATTEMPTS = 3
const PAUSE = 350

/** From a link into the group's chat, or to its door where somebody has to agree. */
export function useJoining({ group: wanted, joinMethod, card }: JoinLink) {
  const current = useCurrent()
  const page = usePage()
  const closePage = useClosePage()
  const group = shallowRef<Group>()
  const isFull = ref(false)
  const isDone = ref(false)

  async function fetchGroup() {
    const { data } = wanted ? await getGroupDetail(wanted) : { data: {} } // such a link shows that there is nothing to join
    const read = readGroup(data)
    return { data: read.avatar ? read : { ...read, faces: await findFaces(read) } }
  }

  const loaded = useLoad(fetchGroup)
  watch(() => loaded.data, (data) => {
    if (!data) return
    group.value = data
    isFull.value = false
  })
  // Who waits at the door sees when somebody answers.
  onGroupChange(() => group.value?.id, () => { if (group.value && !join.running) void loaded.reloadQuietly() })

  /** As whom the person joins. Somebody new is nobody yet while they sign in: only what was found is kept. */
  let identity: JoinIdentity | undefined
  const findIdentity = async () => identity ??= (await getGroupIdentityList({ redirectToLogin: true })).data.find(({ id }) => id)

  onPageShow(() => {
    findIdentity().catch(error => console.info('[groups] the identity will be asked for again', error)) // it is known before they tap
    if (state.value.isGroupFull) void loaded.reload() // somebody may have left meanwhile
  })

  const join = useTask(async (doing: string) => {
    const isHere = current.begin()
    const { id: identityId } = await findIdentity() ?? {}
    const { number, joinType } = group.value!
    if (!identityId) return toast('入群身份获取失败，请重试')
    if (!number) return toast('群号不能为空')

    const asked = applyJoinGroup({ group_number: number, answer: '', identityz_id: identityId, join_way: joinMethod })
    const answer = await withLoading(doing, asked).catch((error: unknown) => {
      isFull.value = isGroupFullError(error)
      return explainFullGroup(error)
    })
    const way = answer.data?.join_type || joinType
    if (topPage() !== page && way === 1) toast('已加入群聊', 'success')
    if (!isHere()) return way === 2 ? toast('入群申请已提交') : undefined
    if (way === 2) return void waitOutside() // the answer may come while they still read that they have asked
    if (way !== 1) return toast(answer.message || '申请失败，请重试')
    if (await isTakenIn(isHere)) enter()
    else if (isHere()) toast(state.value.isGroupFull ? state.value.joinNoteText : '入群状态确认失败，请稍后重试')
  }, '申请失败，请重试')

  const state = computed(() => buildGroupJoinPageState(group.value, {
    isLoading: loaded.loading && !group.value,
    isSubmitting: join.running && !isDone.value,
    isDone: isDone.value,
    isFull: isFull.value,
  }))

  /** The chat opens for members only, and the server may need a moment. */
  async function isTakenIn(isHere: () => boolean) {
    for (let attempt = 1; attempt <= ATTEMPTS && isHere(); attempt++) {
      if (attempt > 1) await wait(PAUSE)
      if (!isHere()) return false
      try {
        const { data } = await getGroupDetail(wanted)
        if (!isHere()) return false
        group.value = readGroup(data, group.value)
        if (group.value.isMember) return true
      } catch (error) {
        console.warn('[groups] the membership is not confirmed yet', error)
      }
    }
    return false
  }

  function enter() {
    isDone.value = true
    const { id, number, name, memberCount } = group.value!
    closePage(() => openChat({ kind: 'group', group_id: id }, { groupNumber: number, groupName: name, memberCount, ...card }, { replace: true }))
  }

  async function waitOutside() {
    isDone.value = true
    group.value = { ...group.value!, isApplying: true }
    await showModal({ title: '申请已提交', content: WAITING, confirmText: '我知道了', showCancel: false })
    if (group.value.isMember) enter()
    else closePage()
  }

  // Who follows a shared card wants to see it; a group that takes in everybody doesn't ask first. Who has tapped "加入"
  // in the app as a member is on the way to the chat: only the answer that they are one may have been missing there.
  const hasCard = Object.keys(card).length > 0
  if (hasCard || joinMethod === 'invite') {
    watch(() => page.visible.value ? group.value : undefined, (now) => {
      if (!now) return
      const { isMember, isGroupFull, joinNoteText } = state.value
      if (isMember) enter()
      else if (!hasCard) return
      else if (isGroupFull) toast(joinNoteText)
      else if (now.joinType === 1) void join.run('加入中...')
      else if (!now.joinType) toast('暂无法确认入群方式，请稍后重试')
    }, { once: true })
  }

  const act = () => state.value.isMember ? enter() : void join.run('提交中...')

  return { loaded, group, state, act }
}
