import { INLINE_EMOJI_DISPLAY, INLINE_EMOJI_PATTERN } from './inlineEmoji'

export interface EmojiEntry {
  key: string
  name: string
  src: string
  /** Its code in stored and sent texts. */
  code: string
  /** Its text where pictures can't be shown. */
  alt: string
}

/** Numbers and names, in display order. The numbers must never change, because sent messages contain them. */
const emojiNames: [number, string][] = [
  [36, '微笑'],
  [51, '撇嘴'],
  [18, '色'],
  [34, '发呆'],
  [3, '得意'],
  [15, '流泪'],
  [57, '害羞'],
  [31, '闭嘴'],
  [33, '睡'],
  [38, '大哭'],
  [52, '尴尬'],
  [1, '发怒'],
  [46, '调皮'],
  [47, '呲牙'],
  [41, '惊讶'],
  [42, '难过'],
  [14, '酷'],
  [2, '冷汗'],
  [23, '抓狂'],
  [9, '偷笑'],
  [59, '愉快'],
  [19, '白眼'],
  [39, '流汗'],
  [53, '憨笑'],
  [13, '悠闲'],
  [16, '奋斗'],
  [28, '疑问'],
  [27, '嘘'],
  [17, '晕'],
  [45, '衰'],
  [32, '骷髅'],
  [54, '敲打'],
  [62, '抠鼻'],
  [67, '差劲'],
  [35, '坏笑'],
  [29, '委屈'],
  [48, '可怜'],
  [58, '亲亲'],
  [64, '吓'],
  [21, '擦汗'],
  [24, '惊恐'],
  [25, '快哭了'],
  [30, '悠然'],
  [37, '不屑'],
  [56, '拥抱'],
  [44, '强'],
  [43, '弱'],
  [26, '握手'],
  [65, '胜利'],
  [10, '抱拳'],
  [4, '勾引'],
  [50, '拳头'],
  [63, 'OK'],
  [55, '爱心'],
  [7, '心碎'],
  [8, '蛋糕'],
  [6, '炸弹'],
  [20, '便便'],
  [61, '月亮'],
  [40, '太阳'],
  [11, '菜刀'],
  [68, '西瓜'],
  [5, '啤酒'],
  [12, '咖啡'],
  [66, '猪头'],
  [22, '玫瑰'],
  [49, '凋谢'],
  [60, '嘴唇'],
]

export const emojiTable: readonly EmojiEntry[] = emojiNames.map(([number, name]) => {
  const key = `em-tlj-${number}`
  return { key, name, src: `/emoji/${key}.webp`, code: `[emoji:${key}]`, alt: INLINE_EMOJI_DISPLAY }
})

const emojiByKey = new Map(emojiTable.map(emoji => [emoji.key, emoji]))
const emojiByCode = new Map(emojiTable.map(emoji => [emoji.code, emoji]))

/** Picture of an emoji message, whose content is a key or a URL. Empty for unknown keys. */
export const getEmojiSrcByKey = (key: string) => (/^https?:\/\//.test(key) ? key : (emojiByKey.get(key)?.src ?? ''))

/** The name of an emoji message's picture: [微笑]. */
export const getEmojiText = (key: string) => `[${emojiByKey.get(key)?.name ?? '表情'}]`

/** The parentheses make `split` keep the codes. */
const codePattern = new RegExp(`(${INLINE_EMOJI_PATTERN.source})`)

/** Splits a text into plain text and emoji. Unknown codes stay text. */
export const parseInlineEmojiContent = (content: string): (string | EmojiEntry)[] =>
  content
    .split(codePattern)
    .filter(Boolean)
    .map(part => emojiByCode.get(part) ?? part)
