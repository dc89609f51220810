/** What a remark about somebody may be, wherever it is typed. */
export const CONTACT_REMARK_MAX_LENGTH = 30

/** As it is measured and saved: blanks at the ends and line breaks don't count. */
export const normalizeContactRemark = (text: unknown) => String(text ?? '').replace(/\s+/g, ' ').trim()

/** An emoji is one character. */
export const getContactRemarkLength = (text: unknown) => [...normalizeContactRemark(text)].length

export const truncateContactRemark = (text: string) => [...text].slice(0, CONTACT_REMARK_MAX_LENGTH).join('')
