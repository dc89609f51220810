/*
 * Builds a user's contact list from private chats and saved notes, and lets the user read and edit
 * those notes. A contact without a note is a default record from `newContact`, which is stored
 * only at the first save. For replies, `contactRecord` joins the note with the person's current
 * name and avatar. The save routes prepare their own fields and share `saveContact`, which writes
 * to `world.contacts`.
 */
import type { ContactPage, ContactRecord, OfferedTags } from '@/api/contacts'
import { createRoutes, refuse, reply, toTrimmedText } from './routes'
import type { UserContext, Call } from './routes'
import { newContact } from './world/contacts'
import type { Contact } from './world/contacts'
import { compareNames, getPinyinInitial } from './world/pinyin'
import { presetTags } from './world/seed/people'

export const routes = createRoutes()

/**
 * The users with whom this user has a private chat, and those that the user has notes about. Only chats with a merchant
 * have a `mer_id`.
 */
function contactsOf({ world, user }: UserContext) {
  // A conversation counts only once it has a message. In a chat of 7, 8 and 9, user 7 gets both 8
  // and 9.
  const chatPartnerIds = world.conversations
    .filter(({ mer_id, members, messages }) => mer_id === undefined && members.has(user.uid) && messages.length)
    .flatMap(({ members }) => [...members.keys()].filter(uid => uid !== user.uid))
  const savedIds = world.contacts.filter(({ uid }) => uid === user.uid).map(({ contact_uid }) => contact_uid)
  // The set keeps a person once who is both a chat partner and noted: partners 3, 5 and notes 5, 9
  // give 3, 5, 9.
  return [...new Set([...chatPartnerIds, ...savedIds])].map(
    uid => findSavedContact({ world, user }, uid) ?? newContact(user.uid, uid),
  )
}

/**
 * Notes are one-sided, so both ids must match: what 7 wrote about 8 is not what 8 wrote about 7.
 */
const findSavedContact = ({ world, user }: UserContext, contact_uid: number) =>
  world.contacts.find(contact => contact.uid === user.uid && contact.contact_uid === contact_uid)

function contactRecord(
  { world }: UserContext,
  { contact_uid, remark_name, tags, reliability_score, reliability_remark }: Contact,
): ContactRecord {
  const { nickname, avatar } = world.people.get(contact_uid) ?? refuse('联系人不存在')
  // `||`, not `??`: clearing the remark name saves an empty string, and the nickname must then
  // show again.
  const display_name = remark_name || nickname
  return {
    contact_uid,
    display_name,
    remark_name,
    nickname,
    avatar,
    first_char: getPinyinInitial(display_name),
    tags,
    reliability_score,
    reliability_remark,
  }
}

/** The user's contacts, sorted by name. */
export const contactRecordsOf = (context: UserContext) =>
  contactsOf(context)
    .map(contact => contactRecord(context, contact))
    .sort((one, other) => compareNames(one.display_name, other.display_name))

routes.get<ContactPage>('contact/list', call => {
  const { tag_id, keyword = '', reliability_score } = call.query
  const contacts = contactRecordsOf(call)
  const searchText = keyword.trim().toLowerCase()
  // A missing or non-numeric tag or score switches its filter off. The line break between the
  // names stops a keyword from matching across them: "annb" does not find "Ann" with nickname
  // "Bob".
  const list = contacts
    .filter(({ tags }) => !Number(tag_id) || tags.some(tag => tag.tag_id === Number(tag_id)))
    .filter(contact => contact.reliability_score >= (Number(reliability_score) || 0))
    .filter(({ display_name, nickname }) => `${display_name}\n${nickname}`.toLowerCase().includes(searchText))
  // Collected from all contacts, not from the filtered `list`, so that the other tags can still be
  // chosen while one filter is active.
  const filter_tags = new Map(contacts.flatMap(({ tags }) => tags).map(tag => [tag.tag_id, tag]))
  return { list, count: list.length, filter_tags: [...filter_tags.values()] }
})

routes.get<ContactRecord>('contact/detail', call => {
  const uid = Number(call.query.contact_uid)
  return contactRecord(call, findSavedContact(call, uid) ?? newContact(call.user.uid, uid))
})

function saveContact(call: Call, fields: Partial<Contact>) {
  const uid = Number(call.body.contact_uid)
  const existing = findSavedContact(call, uid)
  const contact = Object.assign(existing ?? newContact(call.user.uid, uid), fields)
  // Must come before the push: it refuses an unknown person, and no contact is then stored for
  // them.
  const record = contactRecord(call, contact)
  if (!existing) call.world.contacts.push(contact)
  return reply('保存成功', record)
}

routes.post<ContactRecord>('contact/remark-name/save', call =>
  saveContact(call, { remark_name: toTrimmedText(call.body.remark_name) }),
)

// Rounds, then limits to 0 to 5: 3.4 becomes 3, 7.6 becomes 5, -2 and text that is no number
// become 0.
routes.post<ContactRecord>('contact/reliability/save', call =>
  saveContact(call, {
    reliability_score: Math.min(5, Math.max(0, Math.round(Number(call.body.reliability_score) || 0))),
    reliability_remark: String(call.body.reliability_remark ?? ''),
  }),
)

/**
 * Ids start at 1, because the list route takes a `tag_id` of 0 as no filter.
 */
const presetContactTags = presetTags.map((tag_name, index) => ({ tag_id: index + 1, tag_name, color: '#ff6b3a' }))

/** Tags that the app offers to everyone. Those that users created would have `scene` 1. */
routes.get<OfferedTags[]>('contact/tag/list', () => [
  { category_id: 1, category_name: '常用标签', scene: 3, first_tags: presetContactTags },
])

/** A new tag gets an id above 1000: the lower ones are for preset tags. Tags with the same name share it. */
routes.post<ContactRecord>('contact/tag/save', call => {
  const { tag_ids = [], custom_tags = [] } = call.body
  const knownTags = [...presetContactTags, ...call.world.contacts.flatMap(({ tags }) => tags)]
  // The first new tag gets 1001. If 1004 is the highest id in use by any user, the next is 1005.
  let lastId = Math.max(1000, ...knownTags.map(({ tag_id }) => tag_id))
  const selectedTags = tag_ids.map(
    (id: unknown) => knownTags.find(({ tag_id }) => tag_id === Number(id)) ?? refuse('标签不存在'),
  )
  const newTags = custom_tags.map(
    ({ tag_name, color }: Record<string, string>) =>
      knownTags.find(tag => tag.tag_name === tag_name) ?? { tag_id: ++lastId, tag_name: String(tag_name), color },
  )
  // Replaces the contact's whole tag list, so a request must also name the tags that are to stay.
  return saveContact(call, { tags: [...selectedTags, ...newTags] })
})
