/** Maximum length of the name that a user gives to a contact (备注), in characters. */
export const CONTACT_REMARK_MAX_LENGTH = 30

/** The text as it is counted and saved: trimmed, with single spaces in place of line breaks. */
export const normalizeContactRemark = (text: unknown) =>
  String(text ?? '')
    .replace(/\s+/g, ' ')
    .trim()

/** Counts an emoji as one character. */
export const getContactRemarkLength = (text: unknown) => [...normalizeContactRemark(text)].length

/** For use while the user types: spaces at the end stay, because a word may follow. */
export const truncateContactRemark = (text: string) => [...text].slice(0, CONTACT_REMARK_MAX_LENGTH).join('')
