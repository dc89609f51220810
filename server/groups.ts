/*
 * Manages groups from creation to disbanding: joining, profile, roles, mutes and the announcement.
 * Routes that need a membership or a role get it from `findJoinedGroup` or its stricter forms
 * `findManagedGroup` and `findOwnedGroup`, which refuse before anything is changed. The routes
 * then change the shared objects in `world.groups` in place, while requests to join are kept
 * beside them in `applications`. Members learn of changes through system messages in the chat or
 * through frames. Frames go to whoever is in `group.members` at that moment, so the order of
 * changing and sending matters.
 */
import type {
  GroupJoinApplication,
  GroupMemberPage,
  GroupMuteStatus,
  GroupNoticeRecord,
  GroupRecord,
  GroupTag,
  IndexGroupRecord,
  JoinIdentity,
  MyGroupRecord,
} from '@/api/groups'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { UserContext, Call, JsonObject } from './routes'
import { sendSystemMessage, sendListUpdate } from './sendMessage'
import type { SendContext } from './sendMessage'
import type { World } from './world'
import { getLastLogId } from './world/chats'
import { newMember, newProfile } from './world/groups'
import type { Group, GroupProfile, Member } from './world/groups'
import { groupRecord, memberRecord, personRecord } from './world/records'
import { seedGroupApplications } from './world/seed/groupApplications'
import { cardPayload, isActive, countTodaysCards, supply } from './world/supply'
import { worldState } from './world/worldState'

export const routes = createRoutes()

/**
 * `of(world)` returns the live list, which joining appends to and an audit changes in place. A
 * `status` of 0 means pending, 1 approved and 2 refused; decided applications stay in the list.
 */
const applications = worldState('group applications', seedGroupApplications)

/** The group whose id or number `target` contains, and the user's membership. Refuses users who are not members. */
export function findJoinedGroup({ world, user }: UserContext, target: JsonObject) {
  // `refuse` doesn't return, so after these two lines both the group and the membership are
  // certain to exist.
  const group = world.findGroup(target) ?? refuse('群聊不存在或已解散')
  const member = group.members.get(user.uid) ?? refuse('你已不在该群聊中')
  return { group, member }
}

/**
 * Membership is checked before the role, so an outsider is told that they aren't in the group, not
 * that they lack a role.
 */
function findGroupWithRole(roles: Member['role'][], refusalText: string, context: UserContext, target: JsonObject) {
  const joined = findJoinedGroup(context, target)
  if (!roles.includes(joined.member.role)) refuse(refusalText)
  return joined
}

/**
 * Also returns the caller's own membership, from which `setMuted` tells an owner from an admin.
 */
export const findManagedGroup = (context: UserContext, target: JsonObject) =>
  findGroupWithRole(['owner', 'admin'], '只有群主和管理员可以操作', context, target)
const findOwnedGroup = (context: UserContext, target: JsonObject) =>
  findGroupWithRole(['owner'], '只有群主可以操作', context, target)

/** Reads a list, or a text with commas. */
const readIds = (ids: unknown) =>
  String(ids ?? '')
    .split(',')
    .map(Number)
    .filter(Boolean)

/** The members in the request. Ignores unknown ids. */
const findMembers = ({ members }: Group, { user_ids, user_id }: JsonObject) =>
  readIds(user_ids ?? user_id).flatMap(uid => members.get(uid) ?? [])

/**
 * Only a `status` of 0 counts as pending, so someone who was refused can apply again.
 */
const hasPendingApplication = (world: World, { profile }: Group, uid: number) =>
  applications
    .of(world)
    .some(application => application.group_id === profile.group_id && application.uid === uid && !application.status)

routes.get<GroupRecord>('chat/group/info', ({ world, user, query }) => {
  // Looks the group up without requiring membership, so that people can see a group, and whether
  // their application is waiting, before they are in it.
  const group = world.findGroup(query) ?? refuse('群聊不存在或已解散')
  return { ...groupRecord(world, group, user.uid), is_applying: hasPendingApplication(world, group, user.uid) ? 1 : 0 }
})

/**
 * Tells the members' apps to reload the group. Also updates their lists of conversations, which contain the user's
 * role. Adds no message to the chat. The applicant gets it as well, because after a refusal they aren't a member.
 */
function sendGroupUpdate(call: Call, group: Group, applicantId?: number) {
  const frame = { type: 'group_update', data: { group_id: group.profile.group_id } }
  // After an approval the applicant is already among the members. The Set keeps them from getting
  // the frame twice.
  for (const uid of new Set([...group.members.keys(), ...(applicantId ? [applicantId] : [])])) call.send(uid, frame)
  sendListUpdate(call, group)
}

routes.get<MyGroupRecord[]>('chat/group/my/list', ({ world, user }) =>
  [...world.groups.values()]
    .filter(({ members }) => members.has(user.uid))
    .map(group => ({
      ...groupRecord(world, group, user.uid),
      my_group_remark: group.members.get(user.uid)!.group_remark,
    })),
)

/** Smaller groups aren't on the home page. */
const MIN_HOME_PAGE_MEMBERS = 31

/** Groups on the home page. */
routes.public.get<{ groups: IndexGroupRecord[] }>('chat/group/index/list', ({ world, user }) => ({
  groups: [...world.groups.values()]
    .filter(({ profile, members }) => profile.is_show_index && members.size >= MIN_HOME_PAGE_MEMBERS)
    .map(group => {
      // The route is public, so there may be no user to build the record for.
      const record = groupRecord(world, group, user?.uid)
      const todayCardCount = Object.values(countTodaysCards(world, record.group_id)).reduce((sum, count) => sum + count)
      const cards = supply
        .of(world)
        .entries.filter(entry => entry.group_id === record.group_id && isActive(entry, world.now()))
        .map(cardPayload)
      return { ...record, early_member_avatars: record.group_avatar_members, today_card_count: todayCardCount, cards }
    }),
}))

// Joining and leaving

routes.get<JoinIdentity[]>('chat/group/identity/list', ({ user }) => [{ id: user.uid, name: user.nickname }])

function addMembers(call: SendContext, group: Group, uids: number[]) {
  const { world } = call
  // Unknown people and present members drop out before the places are counted, so inviting a
  // member again is no error. The new ones are added together or not at all: with 498 of 500
  // places taken, three new ids are refused and nobody joins.
  const newIds = uids.filter(uid => world.people.has(uid) && !group.members.has(uid))
  if (group.members.size + newIds.length > group.profile.max_members) refuse('该群人数已满')
  for (const uid of newIds) {
    // The read position starts at the group's last message, so newcomers don't begin with the
    // whole history as unread.
    group.members.set(uid, newMember(uid, world.now(), { read_log_id: getLastLogId(group) }))
    // Someone who was removed earlier and comes back must no longer be listed as removed.
    group.removed?.delete(uid)
  }
  if (newIds.length)
    sendSystemMessage(call, group, `${newIds.map(uid => world.people.get(uid)!.nickname).join('、')}加入了群聊`)
}

/** `join_type` in the reply is 1 if the user has joined, and 2 if an admin has to approve. */
routes.post<{ join_type: 1 | 2 }>('chat/group/join', call => {
  const { world, user, body } = call
  const group = world.findGroup(body) ?? refuse('群聊不存在或已解散')
  const { group_id, join_type, max_members } = group.profile
  // Replies with 1 even if the group requires approval, because 1 tells the app that the user is
  // in.
  if (group.members.has(user.uid)) return reply('您已在群聊中', { join_type: 1 })
  // Also keeps people from applying to a full group. `addMembers` checks the places again, since
  // others may join before an application is approved.
  if (group.members.size >= max_members) refuse('该群人数已满')
  const canJoinDirectly = join_type === 1
  if (canJoinDirectly) {
    addMembers(call, group, [user.uid])
    return reply('加入成功', { join_type })
  }
  if (hasPendingApplication(world, group, user.uid)) refuse('您已提交过申请，请等待审核')
  const storedApplications = applications.of(world)
  // The id is the length of the list plus one, so the fifth application gets 5. This stays unique
  // only while ids run on from 1 and no application is taken out of the list.
  storedApplications.push({
    apply_id: storedApplications.length + 1,
    group_id,
    uid: user.uid,
    answer: String(body.answer ?? ''),
    status: 0,
  })
  sendSystemMessage(call, group, `${user.nickname}申请加入群聊`, { system_event: 'group_join_apply' })
  return reply('申请已提交，请等待审核', { join_type })
})

routes.get<{ list: GroupJoinApplication[]; count: number }>('chat/group/apply/list', call => {
  const { world, user, query } = call
  const { group } = findManagedGroup(call, query)
  // `filter` copies, so the newest application comes first here without reordering the stored
  // list.
  const groupApplications = applications
    .of(world)
    .filter(({ group_id }) => group_id === group.profile.group_id)
    .reverse()
  return paged(groupApplications, query, application => ({
    ...application,
    user: personRecord(world, user.uid, application.uid),
  }))
})

routes.post('chat/group/apply/audit', call => {
  const application =
    applications.of(call.world).find(({ apply_id }) => apply_id === Number(call.body.apply_id)) ?? refuse('申请不存在')
  // The group comes from the stored application, not from the request, so an admin can only decide
  // on applications to a group they manage.
  const { group } = findManagedGroup(call, application)
  if (application.status) refuse('该申请已处理')
  const isApproved = Number(call.body.status) === 1
  // Has to run before the status is set: if the group is full, `addMembers` refuses and the
  // application stays pending for a later attempt. Any requested status other than 1 counts as a
  // refusal.
  if (isApproved) addMembers(call, group, [application.uid])
  application.status = isApproved ? 1 : 2
  sendGroupUpdate(call, group, application.uid)
  return reply(isApproved ? '已同意' : '已拒绝')
})

// Requires membership but no admin role, and adds people directly, without an application, even
// where `join_type` is 2.
routes.post('chat/group/member/add', call => {
  addMembers(call, findJoinedGroup(call, call.body).group, readIds(call.body.user_ids))
  return reply('邀请成功')
})

/** Removes members. Their apps close the chat, and the other members' apps update their lists. */
function removeMembers({ send }: Call, group: Group, members: Member[], message: string) {
  // The first loop takes members out and sends them the text to show. The second reaches only
  // those who remain, and lists all removed ids in one frame. When a group is disbanded nobody
  // remains, so the second sends nothing.
  for (const { uid } of members) {
    group.members.delete(uid)
    send(uid, { type: 'group_member_removed', data: { group_id: group.profile.group_id, user_id: uid, message } })
  }
  const data = { group_id: group.profile.group_id, user_ids: members.map(({ uid }) => uid) }
  for (const uid of group.members.keys()) send(uid, { type: 'group_member_removed', data })
}

routes.post('chat/group/member/remove', call => {
  const { group } = findManagedGroup(call, call.body)
  const removedMembers = findMembers(group, call.body)
  // Checked for all targets before the first removal, so one forbidden id refuses the whole
  // request.
  if (removedMembers.some(({ role, uid }) => role === 'owner' || uid === call.user.uid)) refuse('不能移出群主或自己')
  // The group's record tells them later that they were removed.
  group.removed = new Map([...(group.removed ?? []), ...removedMembers.map(member => [member.uid, member] as const)])
  removeMembers(call, group, removedMembers, '你已被移出群聊')
  return reply('移除成功')
})

/** For a deleted account, which owns no groups. */
export function leaveGroups(call: Call) {
  // Unlike the leave route, this doesn't check for ownership. It relies on the caller to make sure
  // that the account owns no group, or that group would be left without an owner.
  for (const group of call.world.groups.values()) {
    const member = group.members.get(call.user.uid)
    if (member) removeMembers(call, group, [member], '你已退出群聊')
  }
}

routes.post('chat/group/leave', call => {
  const { group, member } = findJoinedGroup(call, call.body)
  if (member.role === 'owner') refuse('群主需先移交群聊才能退出')
  // Leaving isn't recorded in `group.removed`, which holds only members taken out by an admin or
  // the owner.
  removeMembers(call, group, [member], '你已退出群聊')
  return reply('已退出群聊')
})

routes.post('chat/group/disband', call => {
  const { group } = findOwnedGroup(call, call.body)
  // Passes a copy of the members, who must be told while the group still has them. Only then is
  // the group deleted.
  removeMembers(call, group, [...group.members.values()], '该群聊已解散')
  call.world.groups.delete(group.profile.group_id)
  // Supply entries live in a list outside the group and would outlast it, so they are closed here.
  for (const entry of supply.of(call.world).entries)
    if (entry.group_id === group.profile.group_id) entry.isClosed = true
  return reply('群聊已解散')
})

// The group's profile

function readProfile({ world, body }: Call): Partial<GroupProfile> {
  const { group_name, group_intro, tag_ids, join_type, is_show_index, admin_can_at_all } = body
  if (group_name !== undefined && !String(group_name).trim()) refuse('请输入群名称')
  // Fields missing from the request are left out altogether, not set to undefined, because the
  // update route copies this result over the existing profile. The two flags are compared with
  // undefined since 0 is a real value for them. An empty array of `tag_ids` clears the tags, and
  // ids of unknown tags are ignored.
  return {
    ...(group_name !== undefined && { group_name: String(group_name).trim() }),
    ...(group_intro !== undefined && { group_intro: String(group_intro).trim() }),
    ...(tag_ids && { tags: world.groupTags.filter(({ tag_id }) => readIds(tag_ids).includes(tag_id)) }),
    ...(join_type && { join_type: Number(join_type) === 2 ? 2 : 1 }),
    ...(is_show_index !== undefined && { is_show_index: Number(is_show_index) ? 1 : 0 }),
    ...(admin_can_at_all !== undefined && { admin_can_at_all: Number(admin_can_at_all) ? 1 : 0 }),
  }
}

routes.post<GroupRecord>('chat/group/create', call => {
  const { world, user } = call
  // The default is evaluated only if the name is missing, which makes it required here while an
  // update may omit it.
  const { group_name = refuse('请输入群名称'), ...profile } = readProfile(call)
  const group_id = world.createId()
  const members = new Map([[user.uid, newMember(user.uid, world.now(), { role: 'owner' })]])
  // The number derives from the id: group 57 gets "100057". The spread `profile` can't replace the
  // id, number or name, as `readProfile` returns no id or number and the name was taken out above.
  const group: Group = {
    profile: newProfile(members, { group_id, group_number: String(100_000 + group_id), group_name, ...profile }),
    members,
    messages: [],
  }
  world.groups.set(group_id, group)
  sendListUpdate(call, group)
  return reply('创建成功', groupRecord(world, group, user.uid))
})

routes.post('chat/group/update', call => {
  const { group } = findOwnedGroup(call, call.body)
  // Read before the assignment, which changes the profile in place; afterwards the old name would
  // be lost and a rename couldn't be noticed.
  const { group_name } = group.profile
  Object.assign(group.profile, readProfile(call))
  if (group.profile.group_name !== group_name)
    sendSystemMessage(call, group, `群名称已改为“${group.profile.group_name}”`)
  sendGroupUpdate(call, group)
  return reply('保存成功')
})

routes.get<GroupTag[]>('chat/group/tag/list', ({ world }) => world.groupTags)

routes.post<GroupTag>('chat/group/tag/create', ({ world, body }) => {
  const tag_name = toTrimmedText(body.tag_name) || refuse('请输入标签')
  // An existing tag with exactly the same name is returned instead of a second one, so creating a
  // tag twice gives the same id.
  const existing = world.groupTags.find(tag => tag.tag_name === tag_name)
  if (existing) return existing
  // Type 2: created by a user.
  const tag = { tag_id: world.groupTags.length + 1, tag_name, tag_type: 2 as const, color: String(body.color ?? '') }
  world.groupTags.push(tag)
  return tag
})

// Members

routes.get<GroupMemberPage>('chat/group/member/list', call => {
  const { world, user, query } = call
  const { group } = findJoinedGroup(call, query)
  // Kept in full because `muted_count` covers the whole group, while `list` holds only the
  // requested page.
  const members = [...group.members.values()]
  const { list, count } = paged(members, query)
  return {
    list: list.map(member => memberRecord(world, group, user.uid, member)),
    count,
    muted_count: members.filter(({ is_muted }) => is_muted).length,
    is_all_muted: group.profile.is_all_muted,
  }
})

routes.post('chat/group/member/nickname', call => {
  findJoinedGroup(call, call.body).member.nickname = toTrimmedText(call.body.nickname)
  return reply('保存成功')
})

routes.post('chat/group/member/remark', call => {
  // Stored on the caller's membership, not in the group's profile, so other members' remarks stay
  // as they are. The chat search matches it for this user.
  findJoinedGroup(call, call.body).member.group_remark = toTrimmedText(call.body.remark)
  return reply('保存成功')
})

function setRole(call: Call, role: 'admin' | 'member') {
  const { group } = findOwnedGroup(call, call.body)
  // Leaving the owner out keeps both routes from turning the owner into an admin or a plain
  // member.
  const members = findMembers(group, call.body).filter(member => member.role !== 'owner')
  // One admin for every 50 places, and at least one: 500 places allow 10, and 30 places allow 1.
  const maxAdmins = Math.max(1, Math.floor(group.profile.max_members / 50))
  // A Set, so that naming a present admin again doesn't count twice. With 9 admins, a request for
  // one of them and one new member gives 10. The limit is checked before any role changes.
  const admins = new Set(
    [...group.members.values()].filter(member => member.role === 'admin').concat(role === 'admin' ? members : []),
  )
  if (role === 'admin' && admins.size > maxAdmins) refuse(`最多可设置${maxAdmins}个管理员`)
  for (const member of members) member.role = role
  sendGroupUpdate(call, group)
  return reply('设置成功')
}

routes.post('chat/group/admin/set', call => setRole(call, 'admin'))
routes.post('chat/group/admin/cancel', call => setRole(call, 'member'))

routes.post('chat/group/owner/transfer', call => {
  const { group, member } = findOwnedGroup(call, call.body)
  // Only the first id that belongs to a member is used; if there is none, the default refuses.
  const [newOwner = refuse('该成员不在群聊中')] = findMembers(group, call.body)
  // The old owner has to be demoted first. If owners name themselves, both variables are the same
  // object, and the reverse order would leave the group without an owner.
  member.role = 'member'
  newOwner.role = 'owner'
  sendSystemMessage(call, group, `${call.world.people.get(newOwner.uid)!.nickname}已成为新群主`)
  return reply('移交成功')
})

// Mutes

export function getMuteReason({ profile }: Group, { role, is_muted }: Member) {
  // The member's own mute is tested first, so its text wins when the whole group is muted too.
  // Undefined means that the member may write.
  if (is_muted) return '您已被管理员禁言'
  if (profile.is_all_muted && role === 'member') return '该群已开启全员禁言'
}

/** Like `findJoinedGroup`, but also refuses muted members. */
export function findWritableGroup(context: UserContext, target: JsonObject) {
  const { group, member } = findJoinedGroup(context, target)
  const muteReason = getMuteReason(group, member)
  return muteReason ? refuse(muteReason) : group
}

/** A mute of the whole group doesn't apply to its owner and admins. A mute of a single member does, also to admins. */
routes.get<GroupMuteStatus>('chat/group/mute/status', call => {
  const { group, member } = findJoinedGroup(call, call.query)
  return {
    group_mute: { is_all_muted: member.role === 'member' ? group.profile.is_all_muted : 0 },
    member_mute: { is_muted: member.is_muted },
  }
})

routes.get<Pick<GroupMemberPage, 'list' | 'count'>>('chat/group/mute/list', call => {
  const { group } = findManagedGroup(call, call.query)
  return paged(
    [...group.members.values()].filter(({ is_muted }) => is_muted),
    call.query,
    member => memberRecord(call.world, group, call.user.uid, member),
  )
})

routes.post('chat/group/mute/all', call => {
  const { group } = findManagedGroup(call, call.body)
  const is_all_muted = Number(call.body.is_muted) ? 1 : 0
  // Repeating the current setting succeeds but posts no further message in the chat.
  if (is_all_muted !== group.profile.is_all_muted) {
    group.profile.is_all_muted = is_all_muted
    sendSystemMessage(call, group, is_all_muted ? '管理员已开启全员禁言' : '管理员已解除全员禁言')
  }
  return reply('操作成功')
})

function setMuted(call: Call, is_muted: 0 | 1) {
  const { group, member } = findManagedGroup(call, call.body)
  const members = findMembers(group, call.body)
  // `member` is the caller and the parameter is the target. Only the owner can mute or unmute an
  // admin, so muted admins can't lift their own mute. One protected target refuses the whole
  // request before anyone is changed.
  const isProtected = ({ role }: Member) => {
    if (role === 'owner') return is_muted === 1 // can be unmuted: a muted member may have become the owner
    return role === 'admin' && member.role !== 'owner'
  }
  if (members.some(isProtected)) refuse('不能禁言群主或管理员')
  for (const target of members) {
    // Members already in the wanted state get no tip.
    if (target.is_muted === is_muted) continue
    target.is_muted = is_muted
    call.send(target.uid, {
      type: 'err_tip',
      data: { message: is_muted ? '您已被管理员禁言' : '您的禁言已解除', group_id: group.profile.group_id },
    })
  }
  sendGroupUpdate(call, group)
  return reply('操作成功')
}

routes.post('chat/group/mute/member', call => setMuted(call, 1))
routes.post('chat/group/mute/remove', call => setMuted(call, 0))

// The announcement

function announcementRecord({ world, user }: UserContext, { announcement }: Group) {
  // Undefined if the group has no announcement, which `sendAnnouncement` relies on after a
  // deletion.
  return announcement && { ...announcement, publisher: personRecord(world, user.uid, announcement.uid) }
}

routes.get<GroupNoticeRecord | undefined>('chat/group/notice/latest', call =>
  announcementRecord(call, findJoinedGroup(call, call.query).group),
)

function publishAnnouncement(call: Call, group: Group) {
  const content = toTrimmedText(call.body.content) || refuse('请输入群公告')
  // A group keeps the id of its announcement when it is replaced. A first announcement gets the
  // highest id of all groups plus one: 8 after 3 and 7, or 1 if there are none. Ids must be unique
  // across groups because `findGroupByAnnouncement` searches by id alone.
  const notice_id =
    group.announcement?.notice_id ??
    Math.max(0, ...[...call.world.groups.values()].map(other => other.announcement?.notice_id ?? 0)) + 1
  group.announcement = { notice_id, uid: call.user.uid, content, publish_time: call.world.now() }
  sendAnnouncement(call, group)
  return reply('发布成功', { notice_id })
}

/**
 * Reads the current state of the group, so it has to be called after the change. Without an
 * announcement, the frame carries the action `delete`.
 */
function sendAnnouncement(call: Call, group: Group) {
  const data = {
    group_id: group.profile.group_id,
    notice: announcementRecord(call, group),
    ...(!group.announcement && { action: 'delete' }),
  }
  for (const uid of group.members.keys()) call.send(uid, { type: 'group_notice', data })
}

/** The group whose announcement is in the request. Refuses members who aren't admins. */
function findGroupByAnnouncement(call: Call) {
  const group = [...call.world.groups.values()].find(
    ({ announcement }) => announcement?.notice_id === Number(call.body.notice_id),
  )
  // The found profile serves as the target of the lookup, so the role is checked in the group that
  // owns the announcement, whatever group the request names.
  return findManagedGroup(call, group?.profile ?? refuse('公告不存在')).group
}

routes.post('chat/group/notice/create', call => publishAnnouncement(call, findManagedGroup(call, call.body).group))
routes.post('chat/group/notice/update', call => publishAnnouncement(call, findGroupByAnnouncement(call)))

routes.post('chat/group/notice/delete', call => {
  const group = findGroupByAnnouncement(call)
  // Must come before sending, or the frame would present the old announcement again instead of its
  // deletion.
  delete group.announcement
  sendAnnouncement(call, group)
  return reply('已删除')
})
