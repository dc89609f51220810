import type { ProfileTag } from './people'

/** What a person notes about somebody else, for their own eyes only. */
export interface Contact {
  /** Whose note it is. */
  uid: number
  contact_uid: number
  remark_name: string
  tags: ProfileTag[]
  /** 0 to 5 stars; 0 for none given. */
  reliability_score: number
  reliability_remark: string
}

export const newContact = (uid: number, contact_uid: number, fields: Partial<Contact> = {}): Contact =>
  ({ uid, contact_uid, remark_name: '', tags: [], reliability_score: 0, reliability_remark: '', ...fields })
