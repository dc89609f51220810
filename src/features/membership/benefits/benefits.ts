/*
 * Holds the fixed texts and icons with which the membership benefits are presented, as plain lists
 * without logic. The lists overlap on purpose of display only: nothing links an entry in one to
 * the similar entry in another, so a change of wording has to be made in each. The array order is
 * the order in which a plain loop renders them.
 */
import type { Component } from 'vue'
import IconUpgrade from '~icons/ph/arrow-circle-up'
import IconBell from '~icons/ph/bell-ringing'
import IconChart from '~icons/ph/chart-line-up'
import IconChats from '~icons/ph/chats-circle'
import IconBadge from '~icons/ph/identification-badge'
import IconCard from '~icons/ph/identification-card'
import IconLightning from '~icons/ph/lightning'
import IconLock from '~icons/ph/lock-key'
import IconMedal from '~icons/ph/medal'
import IconSeal from '~icons/ph/seal-check'
import IconShield from '~icons/ph/shield-check'
import IconTag from '~icons/ph/tag'
import IconTarget from '~icons/ph/target'

/**
 * Not exported. Importers get this shape through the types of the lists.
 */
interface Benefit {
  icon: Component
  title: string
  text: string
}

/** The four main benefits. The page completes the empty text with the name of the user's edition. */
export const summary: Benefit[] = [
  { icon: IconChart, title: '数据中心生效中', text: '多维数据洞察' },
  { icon: IconLightning, title: '需求加急', text: '优先快速响应' },
  { icon: IconTarget, title: '意向用户', text: '锁定意向用户' },
  { icon: IconCard, title: '会员身份标识', text: '' },
]

/**
 * The entry 需求加急 has the same title, text and icon as in `summary`, but is a separate object.
 */
export const privileges: Benefit[] = [
  { icon: IconSeal, title: '企业认证', text: '专属身份标识' },
  { icon: IconBadge, title: '成员认证', text: '增加信任背书' },
  { icon: IconTag, title: '真实报价', text: '查看全部报价' },
  { icon: IconLightning, title: '需求加急', text: '优先快速响应' },
  { icon: IconChart, title: '数据服务', text: '深度数据洞察' },
]

/**
 * Has its own type because each entry carries an array of lines instead of one text.
 */
export const features: { icon: Component; title: string; lines: string[] }[] = [
  { icon: IconTag, title: '真实报价查看', lines: ['查看平台全部报价信息', '不再错过真实商机'] },
  { icon: IconChats, title: '订单大厅畅联', lines: ['联系不限次数', '快速沟通 高效成交'] },
  { icon: IconBell, title: '精准商机推送', lines: ['触达更多高意向客户', '快速捕捉商机'] },
  { icon: IconLightning, title: '需求加急响应', lines: ['需求优先分发', '更快获得响应和报价'] },
  { icon: IconChart, title: '数据服务中心', lines: ['多维数据分析', '洞察经营趋势'] },
  { icon: IconMedal, title: '专属身份标识', lines: ['专属会员身份标识', '提升品牌信任度'] },
]

export const assurances: Benefit[] = [
  { icon: IconShield, title: '安全保障', text: '平台担保更安心' },
  { icon: IconUpgrade, title: '灵活升级', text: '随时升级更便捷' },
  { icon: IconLock, title: '数据安全', text: '多重加密保护' },
]
