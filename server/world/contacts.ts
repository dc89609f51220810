import type { ProfileTag } from './people'

/** A user's notes about another user. Only visible to their author. */
export interface Contact {
  /** The author of the notes. */
  uid: number
  contact_uid: number
  remark_name: string
  tags: ProfileTag[]
  /** 0 to 5 stars. 0: none given. */
  reliability_score: number
  reliability_remark: string
}

export const newContact = (uid: number, contact_uid: number, fields: Partial<Contact> = {}): Contact => ({
  uid,
  contact_uid,
  remark_name: '',
  tags: [],
  reliability_score: 0,
  reliability_remark: '',
  ...fields,
})
