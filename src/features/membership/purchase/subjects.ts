import type { MembershipEdition, MembershipSubject } from '@/api/membership'

/** Personal and enterprise memberships. */
export const subjects = [
  {
    value: 'enterprise',
    title: '企业会员',
    subtitle: '适合企业/商家/工作室',
    hint: '商机曝光与企业经营能力',
    benefits: ['可分配名额给团队成员', '专业版含2个个人名额', '旗舰版含5个个人名额', '提升团队整体经营效率'],
  },
  {
    value: 'personal',
    title: '个人会员',
    subtitle: '适合个人采购/供应商/从业者',
    hint: '对接资源',
    benefits: ['享受平台全部个人权益', '精准匹配商机资源', '提升个人获客效率', '快速触达优质客户'],
  },
] as const satisfies { value: MembershipSubject; [words: string]: unknown }[]

/** Says whom an edition suits, or that it is free. */
export function describeEdition(edition: MembershipEdition, subject: MembershipSubject) {
  if (edition === 'basic') return '免费使用'
  if (subject === 'personal') return '适合个人从业者'
  return edition === 'pro' ? '适合成长型企业' : '适合成熟品牌企业'
}
