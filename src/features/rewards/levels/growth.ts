import type { BrokerageLevel, MemberGrade } from '@/api/rewards'

/** Growth points that the user still needs for a level. 0 for a level without a requirement. */
export function getMissingGrowth({ brokerage_rule }: BrokerageLevel, ownPoints = 0) {
  const requiredPoints = brokerage_rule?.value
  return requiredPoints ? Math.max(0, requiredPoints - ownPoints) : 0
}

/** A way to gain growth points. */
export interface GrowthTask {
  name: string
  points: number
  text: string
  done?: boolean
  kind: 'sign' | 'shop' | 'review' | 'invite' | 'post'
}

/** Posts are listed only if they earn points. */
export function getGrowthTasks(pointsByTask: MemberGrade['values'], hasCheckedIn: boolean): GrowthTask[] {
  const {
    member_sign_num = 0,
    member_pay_num = 0,
    member_reply_num = 0,
    member_share_num = 0,
    member_community_num = 0,
  } = pointsByTask
  const tasks: GrowthTask[] = [
    { kind: 'sign', name: '签到', points: member_sign_num, text: '每日签到可获得经验值', done: hasCheckedIn },
    { kind: 'shop', name: '购买商品', points: member_pay_num, text: '购买商品可获得对应的成长值' },
    { kind: 'review', name: '评价商品', points: member_reply_num, text: '评价商品可获得对应的成长值' },
    { kind: 'invite', name: '邀请好友', points: member_share_num, text: '邀请好友注册商城可获得成长值' },
    { kind: 'post', name: '发布种草', points: member_community_num, text: '发布一条种草可获得成长值' },
  ]
  return tasks.filter(({ kind, points }) => kind !== 'post' || points > 0)
}
