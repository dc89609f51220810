const names: Record<string, string> = {
  new: '全新',
  split_new: '拆机新',
  used: '二手',
  blank: '',
  拆新: '二手',
  无: '',
}

/** Whether a card's row with this label tells in what condition the goods are. */
export const isSupplyConditionDisplayLabel = (label: string) => /成色|产品状态/.test(label.replace(/[\s:：]/g, ''))

/** The condition as people read it; empty when there is nothing to say. */
export function normalizeSupplyConditionDisplay(value: unknown) {
  const text = String(value ?? '').trim()
  const code = text.toLowerCase()
  return Object.hasOwn(names, code) ? names[code]! : text
}
