import { computed, reactive, ref, watch } from 'vue'
import { getOrderHallDetailApi, getOrderHallQuoteListApi, recordOrderHallContactApi } from '@/api/hall'
import { getQuoteObstacle } from '@/domain/cards/actions'
import { kinds } from '@/domain/cards/kinds'
import type { QuickQuoteForm } from '@/domain/cards/quotes'
import { useOwnMembership } from '@/domain/membership/useOwnMembership'
import { openChat } from '@/domain/messages/openChat'
import { isMembersOnlyError } from '@/domain/refusals'
import { toast, withLoading } from '@/platform/feedback'
import { changeQuery, onPageShow, openPage, topPage, usePage } from '@/platform/pages'
import { announceChange, announceRemoval } from '@/screen/changes'
import { requireLogin } from '@/screen/requireLogin'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'
import { isRefusal } from '@/session/errors'
import { toLogin } from '@/session/loginState'
import { isFinalRefusal } from '@/session/refusals'
import { useAppStore } from '@/session/store'
import { readHallDetail } from './hall'
import { hallQuoteCall } from './hallQuoteCall'

/** State of a card's page in the order hall. */
export function useHallCard() {
  const page = usePage<'/pages/business/order-hall/detail'>()
  const store = useAppStore()
  const cardId = Number(page.query.card_id)

  async function fetchDetail() {
    if (!Number.isSafeInteger(cardId) || cardId < 1) throw new Error('缺少有效的需求编号')
    const reply = await getOrderHallDetailApi(cardId).catch((error: unknown) => {
      if (isFinalRefusal(error)) announceRemoval('hallCard', cardId) // the card was deleted
      throw error
    })
    const data = readHallDetail(reply.data)
    announceChange('hallCard', cardId, { stats: data.stats })
    return { data }
  }
  const card = useLoad(fetchDetail, {
    sync: {
      hallCard: (detail, { id, change }) =>
        Number(id) === detail.id ? ({ ...detail, ...change } as typeof detail) : detail,
    },
  })
  // The publisher's data depend on the user's membership.
  const ownMembership = useOwnMembership(card.reload)
  watch(
    () => card.data?.kind,
    kind => {
      if (kind) page.title.value = kinds[kind].hall.title
    },
  )

  const isOwner = computed(
    () => store.isLogin && Boolean(card.data?.ownerId) && card.data!.ownerId === String(store.uid ?? ''),
  )
  const mayContact = computed(() => store.isLogin && card.data?.mayContact === true)
  const hasPaidMembership = computed(() => store.isLogin && ownMembership.membership?.isActive === true)

  const buyMembership = () => requireLogin(() => openPage('/pages/business/membership/open'))

  const contact = useTask(async () => {
    const uuid = card.data!.publisher.id
    if (!uuid) return toast('未获取到发布方用户信息')
    const { data } = await recordOrderHallContactApi(cardId).catch((error: unknown) => {
      if (isRefusal(error)) void ownMembership.load() // the membership may have ended
      throw error
    })
    announceChange('hallCard', cardId, { stats: data.stats })
    if (topPage() === page) await openChat({ kind: 'private', uuid })
  }, '联系失败，请重试')

  // Sending a quote

  const isQuoting = ref(false)
  // The hall shows no closed or expired cards, so `isOver` is false.
  const mayQuote = computed(
    () => card.data !== undefined && !getQuoteObstacle(card.data.kind, { isOwn: isOwner.value, isOver: false }),
  )
  const openQuoteSheet = () =>
    requireLogin(() => {
      isQuoting.value = true
      hallQuoteCall.fetchExistingIds()
    })
  const refreshBeforeQuote = async () => card.setData((await fetchDetail()).data)
  const sendQuote = (quote: QuickQuoteForm) => withLoading('提交中', hallQuoteCall.run({ card_id: cardId, ...quote }))

  // Others' quotes

  /**
   * Opens the quotes after the login that they required. Also stored in the query, because the page is created anew
   * when another user signs in.
   */
  let shouldResumeQuotes = page.query.resume_quote_list === '1'
  function setShouldResumeQuotes(newValue: boolean) {
    shouldResumeQuotes = newValue
    changeQuery(page, '/pages/business/order-hall/detail', {
      ...page.query,
      resume_quote_list: newValue ? 1 : undefined,
    })
  }

  const openQuoteList = useTask(async () => {
    let isAllowed: boolean
    try {
      const { data } = await getOrderHallQuoteListApi({ card_id: cardId, page: 1, limit: 1 })
      isAllowed = data.can_view_price
    } catch (error) {
      if (!isMembersOnlyError(error)) throw error
      isAllowed = false
    }
    if (topPage() !== page) return
    if (isAllowed) await openPage('/pages/business/order-hall/quotes', { card_id: cardId })
    else buyMembership()
  }, '报价查看权限查询失败，请重试')

  function openQuoteListOrLogin() {
    if (store.isLogin) return openQuoteList.run()
    setShouldResumeQuotes(true)
    toLogin()
  }

  onPageShow(() => {
    if (!shouldResumeQuotes) return
    setShouldResumeQuotes(false)
    if (store.isLogin) void openQuoteList.run()
  })

  return reactive({
    card,
    isOwner,
    hasPaidMembership,
    mayContact,
    buyMembership,
    contact,
    isQuoting,
    mayQuote,
    openQuoteSheet,
    refreshBeforeQuote,
    sendQuote,
    openQuoteList,
    openQuoteListOrLogin,
  })
}
