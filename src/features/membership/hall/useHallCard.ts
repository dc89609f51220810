import { computed, reactive, ref, watch } from 'vue'
import { createOrderHallQuoteApi, getOrderHallDetailApi, getOrderHallQuoteListApi, recordOrderHallContactApi } from '@/api/hall'
import type { HallStatsRecord } from '@/api/hall'
import type { QuickQuoteForm } from '@/domain/cards/quotes'
import { useOwnMembership } from '@/domain/membership/useOwnMembership'
import { openChat } from '@/domain/messages/openChat'
import { showLoading, toast } from '@/platform/feedback'
import { onPageShow, openPage, replacePage, topPage, usePage } from '@/platform/pages'
import { asMember } from '@/screen/asMember'
import { announceChange } from '@/screen/changes'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'
import { toLogin } from '@/session/loginState'
import { createSupplyV2OperationId, isRefusal } from '@/session/operation'
import { useAppStore } from '@/session/store'
import { isForMembers, kindNames, readHallDetail, readStats } from './hall'

/** A card of the order hall, what the person may know of it, and what they can do with it. */
export function useHallCard() {
  const page = usePage<'/pages/business/order-hall/detail'>()
  const store = useAppStore()
  const cardId = Number(page.query.card_id)

  const card = useLoad(async () => {
    if (!Number.isSafeInteger(cardId) || cardId < 1) throw new Error('缺少有效的需求编号')
    const data = readHallDetail((await getOrderHallDetailApi(cardId)).data)
    announceChange('hallCard', cardId, { stats: data.stats })
    return { data }
  }, { follows: { hallCard: (detail, { id, change }) => Number(id) === detail.id ? { ...detail, ...change } as typeof detail : detail } })
  // What is told of the publisher depends on who asks.
  const own = useOwnMembership(card.reload)
  watch(() => card.data?.kind, (kind) => { if (kind) page.title.value = `${kind === 'product' ? '商品' : kindNames[kind]}详情` })

  const isOwner = computed(() => store.isLogin && Boolean(card.data?.ownerId) && card.data!.ownerId === String(store.uid ?? ''))
  const mayContact = computed(() => store.isLogin && card.data?.mayContact === true)
  const isMember = computed(() => store.isLogin && own.membership?.active === true)

  const buyMembership = () => asMember(() => openPage('/pages/business/membership/open'))
  const setStats = (stats: HallStatsRecord) => announceChange('hallCard', cardId, { stats })

  const contact = useTask(async () => {
    const uuid = card.data!.publisher.id
    if (!uuid) return toast('未获取到发布方用户信息')
    const { data } = await recordOrderHallContactApi(cardId).catch((error: unknown) => {
      if (isRefusal(error)) void own.load() // their membership may be over
      throw error
    })
    setStats(readStats(data.stats))
    if (topPage() === page) await openChat({ kind: 'private', uuid })
  }, '联系失败，请重试')

  // Quoting

  const isQuoting = ref(false)
  /** The same quote goes out under the same number, however often it takes. */
  let sent = { quote: '', operation_id: '' }

  function openQuote() {
    sent = { quote: '', operation_id: '' }
    isQuoting.value = true
  }

  const submitQuote = useTask(async (form: QuickQuoteForm) => {
    const quote = JSON.stringify(form)
    if (quote !== sent.quote) sent = { quote, operation_id: createSupplyV2OperationId() }
    const uncover = showLoading('提交中')
    try {
      await createOrderHallQuoteApi({ card_id: cardId, operation_id: sent.operation_id, ...form })
      isQuoting.value = false
      await card.reload()
    } finally {
      uncover()
    }
    toast('报价已提交', 'success')
  }, '报价提交失败')

  // Others' quotes

  /** Who has signed in to see the quotes goes on to them. */
  let goesOn = page.query.resume_quote_list === '1'

  const openQuotes = useTask(async () => {
    let isAllowed: boolean
    try {
      const { data } = await getOrderHallQuoteListApi({ card_id: cardId, page: 1, limit: 1 })
      isAllowed = data.can_view_price === true
    } catch (error) {
      if (!isForMembers(error)) throw error
      isAllowed = false
    }
    if (topPage() !== page) return
    if (isAllowed) await openPage('/pages/business/order-hall/quotes', { card_id: cardId })
    else buyMembership()
  }, '报价查看权限查询失败，请重试')

  function askForQuotes() {
    if (store.isLogin) return openQuotes.run()
    void replacePage('/pages/business/order-hall/detail', { ...page.query, resume_quote_list: 1 }) // the way back leads on
    toLogin()
  }

  onPageShow(() => {
    if (!goesOn || !store.isLogin) return
    goesOn = false
    void openQuotes.run()
  })

  return reactive({
    card,
    isOwner,
    isMember,
    mayContact,
    buyMembership,
    contact,
    /** The sheet stays as long as a quote is on its way: a refused one is still there to be mended. */
    isQuoting: computed({ get: () => isQuoting.value, set(now) { if (!submitQuote.running) isQuoting.value = now } }),
    openQuote: () => asMember(openQuote),
    submitQuote,
    openQuotes,
    askForQuotes,
  })
}
