import { withReadBack } from '@/session/lostReply'
import { HttpClient } from '@/session/request'
import type { RequestOptions } from '@/session/request'
import { path } from './parameters'
import type { Id } from './parameters'

export type MembershipSubject = 'enterprise' | 'personal'
/** 基础版 (free), 专业版 and 旗舰版. */
export type MembershipEdition = 'basic' | 'pro' | 'flagship'

/** A membership of the user, either bought or assigned by an enterprise. */
export interface MembershipRecord {
  subject_type: MembershipSubject
  role: 'owner' | 'enterprise_owner' | 'enterprise_member'
  /** The buyer. */
  principal_uid: number
  plan: { edition: MembershipEdition; member_seat_count: number }
  /** Chinese time, such as 2027-01-31 23:59:59. */
  expires_at: string
}

export interface MembershipCenter {
  status: 'free' | 'active'
  primary?: MembershipRecord
  /** All memberships. Some servers leave out the primary one. */
  memberships?: MembershipRecord[]
  capabilities?: { can_manage_members: boolean }
}

export interface MembershipPlanRecord {
  id: number
  subject_type: MembershipSubject
  edition: MembershipEdition
  name: string
  duration_months: number
  /** Yuan, such as 999.00. */
  price: string
  member_seat_count: number
  /** @required 会员服务数据异常，请稍后重试 */
  benefits_snapshot: string[]
  is_recommended: 0 | 1
  sort: number
}

export interface MembershipOrderRecord {
  /** @also order_id */
  id: number
  /**
   * @value paid success completed
   * @value closed cancelled canceled refunded failed
   */
  status?: 'pending' | 'paid' | 'closed'
  paid?: 0 | 1
}

/** Payment parameters for WeChat, and further fields of the server. */
export interface WechatPaymentConfig {
  /** @also time_stamp */
  timestamp: string
  /** @also nonce_str */
  noncestr: string
  /** @also prepay_id */
  prepayid?: string
  package?: string
  /** @also pay_sign */
  sign: string
  [field: string]: unknown
}

/** @also payment pay pay_info result.payment result */
export interface MembershipPaymentReply {
  /** @also . */
  order: MembershipOrderRecord
  /** @value weixin wechat routine weixinapp wxpay */
  type: string
  /** @also pay_config pay_params js_config . */
  config: WechatPaymentConfig
}

interface MembershipOrderRequest {
  plan_id: number
  pay_type: string
  /** Idempotency key: repeated requests return the same order. */
  operation_id: string
  return_url: string
}

export interface EnterpriseMembersRecord {
  member_seat_count: number
  used_seat_count: number
  /** @required 会员服务数据异常，请稍后重试 */
  members: { member_uid: number; nickname: string; avatar: string; bound_at: string }[]
}

export interface EnterpriseCandidateRecord {
  uid: number
  nickname: string
  avatar: string
  /** Such as 137****3316. @also phone */
  phone_masked: string
}

/** Pages that are open to visitors pass `redirectToLogin: false`. */
export const getMembershipCenterApi = (options: RequestOptions = { redirectToLogin: true }) =>
  HttpClient.get<MembershipCenter>('membership/center', {}, options)
export const getMembershipPlansApi = (subject: MembershipSubject) =>
  HttpClient.getList<MembershipPlanRecord>('membership/plans', { subject_type: subject }, { redirectToLogin: true })

export const createMembershipOrderApi = (order: MembershipOrderRequest) =>
  HttpClient.post<MembershipPaymentReply>('membership/orders', order, { redirectToLogin: true })
export const getMembershipOrderDetailApi = (orderId: Id) =>
  HttpClient.get<MembershipOrderRecord>(path`membership/orders/${orderId}`, {}, { redirectToLogin: true })

/** The members of the user's enterprise. */
export const getEnterpriseMembersApi = () =>
  HttpClient.get<EnterpriseMembersRecord>('membership/enterprise/members', {}, { redirectToLogin: true })
export const bindEnterpriseMemberApi = (memberId: string) =>
  withReadBack(
    HttpClient.post<EnterpriseMembersRecord>(
      'membership/enterprise/members',
      { member_uid: memberId },
      { redirectToLogin: true },
    ),
    async () => {
      const { data } = await getEnterpriseMembersApi()
      return data.members.some(({ member_uid }) => String(member_uid) === memberId) && data
    },
  )
export const searchEnterpriseUserApi = (phone: string) =>
  HttpClient.get<EnterpriseCandidateRecord>('membership/enterprise/user/search', { phone }, { redirectToLogin: true })
