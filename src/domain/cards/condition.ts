/** Display texts of the server's codes, and of two stored texts that are shown differently. */
const conditionNames: Record<string, string> = {
  new: '全新',
  split_new: '拆机新',
  used: '二手',
  blank: '',
  拆新: '二手', // the text that cards are published with for used goods
  无: '',
}

/** Whether a row with this label holds the condition of the goods. */
export const isSupplyConditionDisplayLabel = (label: string) => /成色|产品状态/.test(label.replace(/[\s:：]/g, ''))

/** Display text of a condition; empty without one. Other texts stay unchanged. */
export function normalizeSupplyConditionDisplay(value: unknown) {
  const text = String(value ?? '').trim()
  const code = text.toLowerCase()
  return Object.hasOwn(conditionNames, code) ? conditionNames[code]! : text
}
