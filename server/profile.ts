import type { UserInfo } from '@/session/store'
import type { FollowPage, PublicUserProfile } from '@/api/profile'
import { createRoutes, paged, refuse, reply } from './routes'
import type { Person, World } from './world'
import { personRecord } from './world/records'
import { rewardsRecord } from './world/rewards'
import { formatTime } from './world/time'
import { isOnProfile, listingsOf } from './world/trade'
import type { TradeKind } from './world/trade'
import { walletRecord } from './world/wallet'

export const routes = createRoutes()

/** Questions of the profile form besides avatar, nickname and introduction. */
const questions = [
  { field: 'real_name', title: '真实姓名', type: 'input', msg: '请填写真实姓名', is_require: 1 },
  { field: 'company', title: '公司', type: 'input', msg: '请填写公司全称', is_require: 0 },
  { field: 'email', title: '邮箱', type: 'email', msg: '用于接收合同和发票', is_require: 0 },
  { field: 'birthday', title: '生日', type: 'date', msg: '请选择日期', is_require: 0 },
  { field: 'role', title: '身份', type: 'radio', msg: '', is_require: 0, content: ['采购', '供货', '维修'] },
]

const findFollow = ({ follows }: World, follower: number, followed: number) =>
  follows.find(follow => follow.follower_id === follower && follow.followed_id === followed)

routes.get<UserInfo>('user/info', ({ world, user }) => ({
  ...user,
  ...walletRecord(world, user.uid),
  ...rewardsRecord(world, user),
  followed_count: world.follows.filter(follow => follow.follower_id === user.uid).length,
  follower_count: world.follows.filter(follow => follow.followed_id === user.uid).length,
  extend_info: questions.map(question => ({ ...question, value: user.details[question.field] ?? '' })),
}))

routes.post('user/info/edit', ({ world, user, body }) => {
  const { avatar, nickname, user_desc, extend_info } = body
  const isLocked = user.is_profile_complete && !Number(world.config.open_update_info)
  if (isLocked && (avatar ?? nickname) !== undefined) refuse('暂不支持修改头像和昵称')
  if (nickname !== undefined && !String(nickname).trim()) refuse('昵称不能为空')
  if (avatar) user.avatar = String(avatar)
  if (nickname) user.nickname = String(nickname).trim()
  if (user_desc !== undefined) user.user_desc = String(user_desc).slice(0, 85) // the form's limit
  for (const { field, value } of extend_info ?? []) {
    if (questions.some(question => question.field === field)) user.details[field] = String(value)
  }
  if (user.avatar && user.nickname) user.is_profile_complete = 1
  return reply('修改成功')
})

routes.public.get<PublicUserProfile>('user/profile/:uid', ({ world, user, params }) => {
  const { uid, user_desc, like_count, tags } = world.people.get(Number(params.uid)) ?? refuse('用户不存在')
  const countListings = (kind: TradeKind) =>
    listingsOf(world).filter(
      listing => listing.kind === kind && listing.uid === uid && isOnProfile(listing, world.now(), user?.uid),
    ).length
  return {
    ...personRecord(world, user?.uid ?? 0, uid)!,
    user_desc,
    like_count,
    follower_count: world.follows.filter(follow => follow.followed_id === uid).length,
    followed_count: world.follows.filter(follow => follow.follower_id === uid).length,
    secondhand_want_count: countListings('wanttobuy'),
    secondhand_goods_count: countListings('product'),
    owned_groups: [...world.groups.values()]
      .filter(({ members }) => members.get(uid)?.role === 'owner')
      .map(({ profile, members }) => ({
        group_id: profile.group_id,
        group_number: profile.group_number,
        group_name: profile.group_name,
        member_count: profile.member_count,
        is_joined: members.has(user?.uid ?? 0) ? 1 : 0,
      })),
    contact_tags: world.contacts.find(contact => contact.uid === user?.uid && contact.contact_uid === uid)?.tags ?? [],
    profile_tags: tags,
  }
})

/** `action` 0: users that the user follows, 1: followers, 2: new followers, which are the same list here. */
routes.get<FollowPage>('user/follow/lst', ({ world, user, query }) => {
  const showsFollowed = query.action === '0' // otherwise followers
  const getOtherUser = (row: (typeof world.follows)[number]) =>
    world.people.get(showsFollowed ? row.followed_id : row.follower_id) as Person
  const isMutual = (row: (typeof world.follows)[number]) =>
    findFollow(world, row.followed_id, row.follower_id) !== undefined
  // Only given when the user invites people to a group, who have to be mutual followers.
  const group = world.findGroup(query)
  const rows = world.follows
    .filter(
      row =>
        user.uid === (showsFollowed ? row.follower_id : row.followed_id) &&
        getOtherUser(row).nickname.includes(query.search ?? '') &&
        (!group || isMutual(row)),
    )
    .reverse()
  const page = paged(rows, query)
  const followPage: FollowPage = {
    count: page.count,
    notice_count: rows.filter(row => !row.is_read).length,
    notice_last_date: rows[0] ? formatTime(rows[0].created_at) : '',
    list: page.list.map(row => ({
      ...row,
      created_at: formatTime(row.created_at),
      [showsFollowed ? 'followed' : 'follower']: {
        ...personRecord(world, user.uid, getOtherUser(row).uid),
        user_desc: getOtherUser(row).user_desc,
      },
      is_mutual_follow: isMutual(row) ? 1 : 0,
      is_in_group: group?.members.has(getOtherUser(row).uid) ?? false,
    })),
  }
  if (query.is_read === '1') for (const row of page.list) row.is_read = 1
  return followPage
})

routes.post<{ is_follow: boolean }>('user/follow/check/:uid', ({ world, user, params }) => ({
  is_follow: Boolean(findFollow(world, user.uid, Number(params.uid))),
}))

/** `action` 0: follow, 1: unfollow. */
routes.post('user/follow/:uid', ({ world, user, params, body }) => {
  const followed = world.people.get(Number(params.uid)) ?? refuse('用户不存在')
  if (followed === user) refuse('不能关注自己')
  const follow = findFollow(world, user.uid, followed.uid)
  if (Number(body.action)) {
    if (follow) world.follows.splice(world.follows.indexOf(follow), 1)
    return reply('已取消关注')
  }
  if (!follow) {
    const id = (world.follows.at(-1)?.id ?? 0) + 1
    world.follows.push({ id, follower_id: user.uid, followed_id: followed.uid, created_at: world.now(), is_read: 0 })
  }
  return reply('关注成功')
})
