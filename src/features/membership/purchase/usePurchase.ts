import { computed, reactive, ref, shallowRef } from 'vue'
import { createMembershipOrderApi, getMembershipCenterApi, getMembershipOrderDetailApi, getMembershipPlansApi } from '@/api/membership'
import type { MembershipEdition, MembershipSubject } from '@/api/membership'
import { toast } from '@/platform/feedback'
import { openPage, topPage, usePage } from '@/platform/pages'
import { getPaymentProviders, requestPayment } from '@/platform/payment'
import { showStatus } from '@/platform/statusPopup'
import { useCurrent } from '@/screen/useCurrent'
import { useRefreshOnReturn } from '@/screen/useRefreshOnReturn'
import { useTask } from '@/screen/useTask'
import { getErrorMessage } from '@/session/errors'
import { useAppStore } from '@/session/store'
import IconCrown from '~icons/ph/crown-simple-fill'
import { describeMembership, describeVersion, isActivated } from './activation'
import { buyMembership } from './buy'
import type { Purchase } from './buy'
import { chooseTerm, editions, readOffers, unknownOffers } from './plans'

/** What can be bought, what is chosen, and the buying itself. The first choice may come from an address. */
export function usePurchase(first: { subject?: string, edition?: string }, done = () => {}) {
  const page = usePage()
  const store = useAppStore()
  const current = useCurrent()

  const offers = shallowRef(unknownOffers())
  const version = ref(describeVersion(undefined))
  const loading = ref(false)
  const problem = ref('')
  /** What the person has, as the page shows it. */
  let owned = ''

  const subject = ref<MembershipSubject>(first.subject === 'personal' ? 'personal' : 'enterprise')
  const edition = ref<MembershipEdition>(first.edition === 'flagship' ? 'flagship' : 'pro')
  const wantedTerm = ref('3')
  const way = ref('wechat')
  const terms = computed(() => offers.value[subject.value][edition.value].terms)
  const term = computed({
    get: () => chooseTerm(terms.value, wantedTerm.value),
    set(key) { wantedTerm.value = key },
  })
  const chosen = computed(() => terms.value.find(({ key }) => key === term.value))

  async function load() {
    const wanted = current.begin()
    loading.value = true
    problem.value = ''
    try {
      const [personal, enterprise, center] = await Promise.all([getMembershipPlansApi('personal'), getMembershipPlansApi('enterprise'), getMembershipCenterApi()])
      if (!wanted()) return
      offers.value = { personal: readOffers(personal, 'personal'), enterprise: readOffers(enterprise, 'enterprise') }
      version.value = describeVersion(center)
      owned = describeMembership(center)
    } catch (error) {
      if (!wanted()) return
      problem.value = getErrorMessage(typeof error === 'string' ? '' : error, '会员套餐加载失败')
    }
    loading.value = false
  }
  void load()
  useRefreshOnReturn(load)

  async function payOutside(orderInfo: unknown) {
    if (!(await getPaymentProviders()).includes('wxpay')) throw new Error('当前环境不支持微信支付')
    await requestPayment({ provider: 'wxpay', orderInfo })
  }

  /** Answers how it ended, and whether the server says that the person is a member now. */
  async function carryOut(planId: string, popup: ReturnType<typeof showStatus>) {
    const before = owned // who comes back from WeChat finds the page up to date
    const purchase = await buyMembership(planId, {
      accountId: String(store.uid ?? ''),
      before,
      createOrder: createMembershipOrderApi,
      getOrder: getMembershipOrderDetailApi,
      pay(orderInfo) {
        popup.close() // the provider asks now
        return payOutside(orderInfo).finally(() => popup.say('支付确认中…'))
      },
    })
    const mayBePaid = ['paid', 'pending', 'unknown'].includes(purchase.state)
    return { purchase, isMember: mayBePaid && await isActivated(getMembershipCenterApi, purchase.state === 'paid' ? '' : before) }
  }

  const buy = useTask(async () => {
    if (edition.value === 'basic') return toast('基础版无需开通')
    if (!chosen.value?.planId) return toast('暂无可用套餐')
    if (way.value !== 'wechat') return toast('小程序仅支持微信支付')

    const popup = showStatus('正在发起支付', IconCrown)
    const { purchase, isMember } = await carryOut(chosen.value.planId, popup).catch((error: unknown) => {
      popup.close()
      throw error
    })
    if (!isMember) {
      popup.close()
      return toast(purchase.message ?? words[purchase.state])
    }
    popup.done('会员开通成功')
    done()
    if (topPage() === page) void openPage('/pages/business/membership/benefits')
  }, '会员下单失败，请稍后重试')

  return reactive({ offers, editions, version, loading, problem, subject, edition, terms, term, chosen, way, load, buy })
}

const words: Record<Purchase['state'], string> = {
  paid: '支付已完成，会员状态同步中',
  closed: '订单已关闭，请重新下单',
  cancelled: '已取消支付',
  failed: '支付失败，请稍后重试',
  pending: '支付结果确认中，请稍后再试',
  unknown: '支付结果确认中，请稍后再试',
}
