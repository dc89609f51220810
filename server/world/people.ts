import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

/** What people see of themselves. Others see `publicRecord`. */
export interface Person {
  uid: number
  nickname: string
  /** Empty for who never chose one. */
  avatar: string
  phone: string
  /** Signs in with the password, as the phone number does. */
  account: string
  user_desc: string
  /** 0 until a picture and a name are chosen. */
  is_profile_complete: 0 | 1
  is_svip: 0 | 1
  like_count: number
  tags: ProfileTag[]
  beans: number
  prediction_power: number
  /** The answers to the further questions of the data page, by the question's name. */
  details: Record<string, string>
  /** Who brought the person here. */
  referrer?: number
}

export interface ProfileTag {
  tag_id: number
  tag_name: string
  color: string
}

export interface Follow {
  id: number
  follower_id: number
  followed_id: number
  /** In seconds, as all times here. */
  created_at: number
  is_read: 0 | 1
}

export const newPerson = (uid: number, fields: Partial<Person> = {}): Person => ({
  uid,
  nickname: '',
  avatar: '',
  phone: '',
  account: '',
  user_desc: '',
  is_profile_complete: 1,
  is_svip: 0,
  like_count: 0,
  tags: [],
  beans: 0,
  prediction_power: 0,
  details: {},
  ...fields,
})

export const publicRecord = ({ uid, nickname, avatar }: Person) => ({ uid, nickname, avatar })

export const isPhone = (text: string) => /^1[3-9]\d{9}$/.test(text)

export function hashPassword(password: string) {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${scryptSync(password, salt, 32).toString('hex')}`
}

export function isPassword(password: string, hash = '') {
  const [salt, key] = hash.split(':').map(part => Buffer.from(part, 'hex'))
  return Boolean(salt && key) && timingSafeEqual(scryptSync(password, salt!, 32), key!)
}
