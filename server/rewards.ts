/*
 * Serves the daily check-in and the member level of the signed-in user. Nothing is cached: each
 * request reads the user's check-ins, growth entries or wallet from the world and derives streaks,
 * months, level and progress from them. Days are handled as text from `formatDay`, which starts
 * with year and month, so they serve as lookup keys and sort by date. The one route that changes
 * data is the check-in itself, which leaves the work to `checkInToday`.
 */
import type { GrowthRecord, MemberGrade, CheckInState, SignRecordMonth } from '@/api/rewards'
import { createRoutes, paged, reply } from './routes'
import { growthByTask, growthOf, hasCheckedInToday, memberLevels, checkInsOf, checkInToday } from './world/rewards'
import { CHECK_IN_TITLE, getCheckInReward } from './world/seed/rewards'
import { formatDay, addMonths, parseTime, formatTime } from './world/time'
import { walletOf } from './world/wallet'

export const routes = createRoutes()

const DAY_SECONDS = 86400

routes.get<CheckInState>('user/sign/info', ({ world, user }) => {
  const now = world.now()
  const checkIns = checkInsOf(world, user.uid)
  const firstDay = parseTime(`${formatDay(now).slice(0, 7)}-01 12:00`) // any time of the day would do
  const is_signed = hasCheckedInToday(world, user.uid)
  // Consecutive days with a check-in, up to today or yesterday.
  const lastDay = is_signed ? now : now - DAY_SECONDS
  let sign_num = 0
  // With check-ins today and yesterday but none the day before, this stops at 2. A user who hasn't
  // checked in today keeps the streak that ended yesterday; if yesterday is missing too, it is 0.
  while (checkIns.has(formatDay(lastDay - sign_num * DAY_SECONDS))) sign_num += 1
  return {
    is_signed,
    sign_num,
    integral: walletOf(world, user.uid).points,
    today: formatDay(now),
    days: Array.from({ length: Math.round((addMonths(firstDay, 1) - firstDay) / DAY_SECONDS) }, (_, index) => {
      const time = firstDay + index * DAY_SECONDS
      return { day: formatDay(time), reward: getCheckInReward(time), is_signed: checkIns.has(formatDay(time)) }
    }),
  }
})

routes.post<{ number: number }>('user/sign', ({ world, user }) =>
  reply('签到成功', { number: checkInToday(world, user) }),
)

routes.get<{ list: SignRecordMonth[] }>('user/sign/month', ({ world, user, query }) => {
  // Newest day first. The months below inherit this order, because a Set keeps the order of
  // insertion.
  const days = [...checkInsOf(world, user.uid)].sort(([one], [other]) => other.localeCompare(one))
  const months = [...new Set(days.map(([day]) => day.slice(0, 7)))]
  // Paging counts months, not check-ins, so a month is never split across pages.
  return {
    list: paged(months, query).list.map(month => ({
      month: `${month.replace('-', '年')}月`,
      list: days
        .filter(([day]) => day.startsWith(month))
        .map(([day, number]) => ({ title: CHECK_IN_TITLE, create_time: day, number })),
    })),
  }
})

const privileges = [
  { pic: '/art/right-price.svg', name: '会员价', info: '自营商品享 98 折', minLevel: 2 },
  { pic: '/art/right-postage.svg', name: '免邮券', info: '每月 2 张', minLevel: 3 },
  { pic: '/art/right-gift.svg', name: '生日礼包', info: '钻石会员解锁', minLevel: 4 },
  { pic: '/art/right-service.svg', name: '专属客服', info: '钻石会员解锁', minLevel: 4 },
]

routes.get<MemberGrade>('user/member/info', ({ world, user }) => {
  const entries = growthOf(world, user.uid)
  /** `since` is a date. Without one, sums up all entries. */
  const sumSince = (since = '') =>
    entries.reduce((total, { amount, created_at }) => total + (formatDay(created_at) >= since ? amount : 0), 0)
  const member_value = sumSince()
  // Needs `memberLevels` in ascending order of their thresholds, with a first threshold that every
  // total reaches; otherwise `level` is undefined and the next line throws. With thresholds 0, 100
  // and 500, a total of 250 gives the second level.
  const level = memberLevels.findLast(({ brokerage_rule }) => brokerage_rule!.value! <= member_value)!
  const next_level = memberLevels[level.brokerage_level] // levels count from 1, so this is the index of the next one
  // `percent` is measured from zero, not from the current level's threshold: 250 of 500 gives 50.
  // Rounding down keeps it below 100 until the next level is reached.
  return {
    level,
    next_level,
    member_value,
    today_value: sumSince(formatDay(world.now())),
    percent: next_level ? Math.floor((member_value / next_level.brokerage_rule!.value!) * 100) : 100,
    interests: privileges.map(({ minLevel, ...interest }) => ({
      ...interest,
      status: level.brokerage_level >= minLevel ? 1 : 0,
    })),
    values: growthByTask,
  }
})

// Splits the signed amount into a direction and a size: -5 becomes `pm` 0 and `number` 5.
routes.get<{ list: GrowthRecord[] }>('user/member/log', ({ world, user, query }) => ({
  list: paged(growthOf(world, user.uid), query).list.map(({ id, title, amount, created_at }) => ({
    id,
    title,
    create_time: formatTime(created_at),
    pm: amount > 0 ? 1 : 0,
    number: Math.abs(amount),
  })),
}))
