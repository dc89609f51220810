import type { BrokerageLevel, MemberGrade } from '@/api/rewards'

/** Points missing for the next level. 0 for a level without a requirement. */
export function missingGrowth({ brokerage_rule }: BrokerageLevel, value = 0) {
  const needed = brokerage_rule?.value
  return needed ? Math.max(0, needed - value) : 0
}

export interface GrowthTask {
  name: string
  worth: number
  text: string
  done?: boolean
  go: 'sign' | 'shop' | 'review' | 'invite' | 'post'
}

/** The ways to gain growth points. Posts are listed only if they earn some. */
export function growthTasks(values: MemberGrade['values'], hasSigned: boolean): GrowthTask[] {
  const { member_sign_num = 0, member_pay_num = 0, member_reply_num = 0, member_share_num = 0, member_community_num = 0 } = values
  const tasks: GrowthTask[] = [
    { go: 'sign', name: '签到', worth: member_sign_num, text: '每日签到可获得经验值', done: hasSigned },
    { go: 'shop', name: '购买商品', worth: member_pay_num, text: '购买商品可获得对应的成长值' },
    { go: 'review', name: '评价商品', worth: member_reply_num, text: '评价商品可获得对应的成长值' },
    { go: 'invite', name: '邀请好友', worth: member_share_num, text: '邀请好友注册商城可获得成长值' },
    { go: 'post', name: '发布种草', worth: member_community_num, text: '发布一条种草可获得成长值' },
  ]
  return tasks.filter(({ go, worth }) => go !== 'post' || worth)
}
