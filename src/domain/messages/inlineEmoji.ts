/** An emoji within a text, such as "[emoji:smile_1]". */
export const INLINE_EMOJI_PATTERN = /\[emoji:[\w-]+\]/g

export const INLINE_EMOJI_DISPLAY = '[表情]'

/** For one-line previews, which can't show pictures. */
export const formatInlineEmojiPreview = (text: unknown) =>
  String(text || '').replace(INLINE_EMOJI_PATTERN, INLINE_EMOJI_DISPLAY)
