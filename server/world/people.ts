import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

/** A user's own data. `publicRecord` contains the fields for others. */
export interface Person {
  uid: number
  nickname: string
  /** May be empty. */
  avatar: string
  phone: string
  /** Alternative to the phone number for signing in with a password. */
  account: string
  user_desc: string
  /** 0: the user hasn't chosen a picture and a name yet. */
  is_profile_complete: 0 | 1
  /** 1: paying member of the mall. */
  is_svip: 0 | 1
  like_count: number
  tags: ProfileTag[]
  /** Balance of the app's own currency. */
  beans: number
  /** Percentage of correct predictions. */
  prediction_power: number
  /** Answers to the further questions of the profile, by field name. */
  details: Record<string, string>
  /** The user who referred this one. */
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
  /** Seconds. */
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

export function matchesPassword(password: string, hash = '') {
  const [salt, key] = hash.split(':').map(part => Buffer.from(part, 'hex'))
  return Boolean(salt && key) && timingSafeEqual(scryptSync(password, salt!, 32), key!)
}
