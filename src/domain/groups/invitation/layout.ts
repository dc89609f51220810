/** Positions of the texts and avatars on an invitation's card, which is 735 × 500 units large. */

/** Returns the width of a text in this font size. */
type MeasureText = (text: string, size: number) => number

/** Longer names get a smaller font, and are cut at the smallest size. */
const MAX_NAME_WIDTH = 440
const fontSizes = [36, 34, 32, 30, 28, 26]

/** The group's name, and the badge 优质群 behind it. */
export function createGroupInviteCardTitleLayout({
  groupName,
  measureText,
}: {
  groupName: string
  measureText: MeasureText
}) {
  const x = 131
  let text = groupName.trim() || '群聊'
  const fontSize = fontSizes.find(size => measureText(text, size) <= MAX_NAME_WIDTH) ?? 26
  if (measureText(text, fontSize) > MAX_NAME_WIDTH) {
    const letters = [...text]
    while (letters.length && measureText(`${letters.join('')}…`, fontSize) > MAX_NAME_WIDTH) letters.pop()
    text = `${letters.join('')}…`
  }
  return { text, x, baseline: 59, fontSize, badgeX: x + Math.ceil(measureText(text, fontSize)) + 14 }
}

const getGroupInvitePartnerLabel = (memberCount: unknown) => {
  const count = Number(memberCount)
  return `${count > 0 && Number.isFinite(count) ? Math.floor(count) : 0}位行业伙伴已加入`
}

interface PartnerBar {
  memberCount: unknown
  /** Number of available avatars. */
  avatarCount: number
  measureText: MeasureText
}

export function createGroupInvitePartnerBarLayout({ memberCount, avatarCount, measureText }: PartnerBar) {
  const text = getGroupInvitePartnerLabel(memberCount)
  const avatars = Array.from({ length: Math.min(4, avatarCount) }, (_, index) => ({
    x: 54 + index * 31,
    y: 413,
    size: 44,
  }))
  const x = avatars.length ? avatars.at(-1)!.x + 44 + 24 : 54 // 24 behind the last avatar, which is 44 wide
  return {
    background: { x: 45, y: 402, width: 463, height: 66 },
    avatars,
    label: { text, x, baseline: 449, fontSize: 26 },
    // At 493, the arrow is still inside the background.
    arrow: { text: '›', x: Math.min(493, Math.ceil(x + measureText(text, 26) + 18)), baseline: 449, fontSize: 34 },
  }
}
