import { computed, ref, shallowRef, watch } from 'vue'
import { applyJoinGroup, getGroupDetail, getGroupIdentityList } from '@/api/groups'
import type { JoinIdentity } from '@/api/groups'
import { findGroupAvatars } from '@/domain/groups/findGroupAvatars'
import { readGroup, unknownGroup } from '@/domain/groups/group'
import type { Group } from '@/domain/groups/group'
import { buildGroupJoinPageState, throwExplained, REQUEST_SENT_TEXT } from '@/domain/groups/joinState'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { openChat } from '@/domain/messages/openChat'
import { isGroupFullError } from '@/domain/refusals'
import { showModal, toast, withLoading } from '@/platform/feedback'
import { onPageShow, topPage, usePage } from '@/platform/pages'
import { delay } from '@/platform/userSwitch'
import { useClosePage } from '@/screen/useClosePage'
import { useLoad } from '@/screen/useLoad'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import type { JoinLink } from './readJoinLink'

/** Maximum number of requests after joining, until the server lists the user as a member. */
const MAX_ATTEMPTS = 3
/** Milliseconds between them. */
const RETRY_DELAY = 350

/** Joins the group of a link, then opens its chat. If an admin has to approve new members, only sends a request. */
export function useJoinGroup({ group: groupQuery, joinMethod, card: cardQuery }: JoinLink) {
  const guard = useStaleGuard()
  const page = usePage()
  const closePage = useClosePage()
  const group = shallowRef<Group>()
  /** The server refused the request because the group is full. */
  const isFull = ref(false)
  /** The user has joined or sent a request. The page closes. */
  const isDone = ref(false)

  async function fetchGroup(): Promise<{ data: Group }> {
    if (!groupQuery) return { data: unknownGroup } // the page then shows a disabled button
    const loadedGroup = readGroup((await getGroupDetail(groupQuery)).data)
    if (loadedGroup.avatar) return { data: loadedGroup }
    return { data: { ...loadedGroup, memberAvatars: await findGroupAvatars(loadedGroup) } }
  }

  const groupLoader = useLoad(fetchGroup)
  watch(
    () => groupLoader.data,
    data => {
      if (!data) return
      group.value = data
      isFull.value = false
    },
  )
  // Updates the page when an admin decides on the request.
  onGroupChange(
    () => group.value?.id,
    () => {
      if (group.value && !join.running) void groupLoader.reload({ silent: true })
    },
  )

  /** The server requires an identity of the user. Cached once it is found: visitors have none until they sign in. */
  let identity: JoinIdentity | undefined
  async function findIdentity() {
    identity ??= (await getGroupIdentityList({ redirectToLogin: true })).data.find(({ id }) => id)
    return identity
  }

  onPageShow(() => {
    // Loaded before the first tap, which tries again after a failure.
    findIdentity().catch(error => console.info('[groups] the identity could not be loaded', error))
    if (joinState.value.isGroupFull) void groupLoader.reload() // a member may have left meanwhile
  })

  const join = useTask(
    async (loadingText: string) => {
      const isCurrent = guard.start()
      const identityId = (await findIdentity())?.id
      const { number, joinType } = group.value!
      if (!identityId) return toast('入群身份获取失败，请重试')
      if (!number) return toast('群号不能为空')

      const request = applyJoinGroup({
        group_number: number,
        answer: '',
        identityz_id: identityId,
        join_way: joinMethod,
      })
      const reply = await withLoading(loadingText, request).catch((error: unknown) => {
        isFull.value = isGroupFullError(error)
        return throwExplained(error) // always throws
      })
      switch (reply.data?.join_type || joinType) {
        case 1:
          return finishJoining(isCurrent)
        case 2:
          if (!isCurrent()) return toast('入群申请已提交')
          return void showPending() // not awaited, so that an approval updates the page while the dialog is open
        default:
          if (isCurrent()) toast(reply.message || '申请失败，请重试')
      }
    },
    '申请失败，请重试',
    { key: `join group ${JSON.stringify(groupQuery)}` },
  )

  const joinState = computed(() =>
    buildGroupJoinPageState(group.value, {
      isLoading: groupLoader.loading && !group.value,
      isSubmitting: join.running && !isDone.value,
      isDone: isDone.value,
      isFull: isFull.value,
    }),
  )

  async function finishJoining(isCurrent: () => boolean) {
    if (topPage() !== page) toast('已加入群聊', 'success') // otherwise the chat that opens says so
    if (await confirmMembership(isCurrent)) return openGroupChat()
    const { isGroupFull, joinNoteText } = joinState.value
    if (isCurrent()) toast(isGroupFull ? joinNoteText : '入群状态确认失败，请稍后重试')
  }

  /** Only members can open the chat, and the server may list a new member with a delay. */
  async function confirmMembership(isCurrent: () => boolean) {
    for (let attempt = 1; attempt <= MAX_ATTEMPTS && isCurrent(); attempt++) {
      if (attempt > 1) await delay(RETRY_DELAY)
      if (!isCurrent()) return false
      try {
        const { data } = await getGroupDetail(groupQuery)
        if (!isCurrent()) return false
        group.value = readGroup(data, group.value)
        if (group.value.isMember) return true
      } catch (error) {
        console.warn('[groups] the membership is not confirmed yet', error)
      }
    }
    return false
  }

  function openGroupChat() {
    isDone.value = true
    const { id, number, name, memberCount } = group.value!
    const details = { groupNumber: number, groupName: name, memberCount, ...cardQuery }
    closePage(() => openChat({ kind: 'group', group_id: id }, details, { replace: true }))
  }

  async function showPending() {
    isDone.value = true
    group.value = { ...group.value!, isApplying: true }
    await showModal({ title: '申请已提交', content: REQUEST_SENT_TEXT, confirmText: '我知道了', showCancel: false })
    if (group.value.isMember) openGroupChat()
    else closePage()
  }

  const hasCard = Object.keys(cardQuery).length > 0

  /** Opens the chat of a member. With a shared card, others join without a tap, unless the group needs approval. */
  function continueWithoutTap({ joinType }: Group) {
    const { isMember, isGroupFull, joinNoteText } = joinState.value
    if (isMember) return openGroupChat()
    if (!hasCard) return
    if (isGroupFull) return toast(joinNoteText)
    if (joinType === 1) return void join.run('加入中...') // needs no approval
    if (!joinType) toast('暂无法确认入群方式，请稍后重试')
  }

  // With `invite`, the user has tapped 加入 elsewhere in the app. That page may not have known that they are a member.
  if (hasCard || joinMethod === 'invite')
    watch(
      () => (page.visible.value ? group.value : undefined),
      loadedGroup => {
        if (loadedGroup) continueWithoutTap(loadedGroup)
      },
      { once: true },
    )

  const submit = () => (joinState.value.isMember ? openGroupChat() : void join.run('提交中...'))

  return { groupLoader, group, joinState, submit }
}
