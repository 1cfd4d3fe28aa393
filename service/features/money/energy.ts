/*
 * Shows a user's balances, handles the daily check-in and exchanges copper for energy. `known`
 * holds the check-in days as whole numbers from `chinaDay`, and the current streak is counted from
 * them each time instead of being stored. Registration fills in the people who exist by then;
 * anyone else gets an empty record from `checkInsOf` at first use. Both the profile route and the
 * check-in answer with `describe`.
 */
import { chinaDate, chinaDay } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { daysBefore } from '../../world/daysBefore'
import type { Person } from '../../world/records'

/** The rewards for seven days in a row. Then they begin again. */
const REWARDS = [30, 30, 40, 40, 40, 60, 70]
const DAY = 86_400_000
const REASON = '每日签到'

interface CheckIns {
  /** In the format of `chinaDay`. */
  readonly days: number[]
  /**
   * The energy paid for the latest check-in.
   */
  reward: number
  longest: number
}

/**
 * The user's balances, and the daily check-in. Sample accounts have checked in on three days, the first account also
 * today.
 */
export default function addEnergy(service: Service) {
  const { state, now } = service
  const today = () => chinaDay(now())

  const known = new Map<string, CheckIns>()
  const checkInsOf = (user: Person): CheckIns => {
    const checkIns = known.get(user.id) ?? { days: [], reward: 0, longest: 0 }
    known.set(user.id, checkIns)
    return checkIns
  }
  /** The number of days in a row. If the user hasn't checked in today yet, it ends with yesterday. */
  const streakOf = ({ days }: CheckIns) => {
    // A day that isn't over doesn't break the streak. With days 98 and 99 and today 100, counting
    // starts at 99 and gives 2; after today's check-in it gives 3.
    let day = days.includes(today()) ? today() : today() - 1
    let streak = 0
    while (days.includes(day--)) streak++
    return streak
  }
  // `streak` counts the days already done, so it is also the place of the next reward: 0 gives 30,
  // 6 gives 70, and 7 begins again with 30.
  const rewardAfter = (streak: number) => REWARDS[streak % REWARDS.length] ?? 0

  for (const user of state.people.values()) {
    const missed = user.phone === '13800000001' ? 0 : 1
    const [first = 0, second = 0, third = 0] = REWARDS
    // Oldest first. With `missed` 1, the days are three, two and one day ago, and the streak can
    // still be continued today.
    known.set(user.id, { days: [2, 1, 0].map((ago) => today() - missed - ago), reward: third, longest: 3 })
    // Goes back in time: the third reward belongs to the latest day, so `place` 0 is paired with
    // `third`.
    for (const [place, reward] of [third, second, first].entries()) {
      const ago = missed + place
      // `ago` is 0 only for the account that has checked in today; its line gets the present
      // moment.
      user.purse.remember('energy', reward, REASON, ago ? daysBefore(now(), ago, user.id) : now())
    }
  }

  const describe = (user: Person) => {
    const checkIns = checkInsOf(user)
    const thisMonth = chinaDate(now()).slice(0, 7)
    const [year, month] = thisMonth.split('-').map(Number)
    // The day number is turned into a UTC midnight and printed in UTC, so the date isn't shifted
    // by a time zone again. This relies on `chinaDay` counting from 1 January 1970.
    const dates = checkIns.days.map((day) => new Date(day * DAY).toISOString())
    return {
      energy: user.purse.energy,
      account_balance: user.purse.copper,
      has_get: checkIns.days.includes(today()),
      visit_code: `LT${user.displayId}`,
      has_invite: false,
      user_name: user.name,
      avatar_url: user.avatarUrl,
      currentStreak: streakOf(checkIns),
      longestStreak: checkIns.longest,
      nextReward: rewardAfter(streakOf(checkIns)),
      lastCheckInReward: checkIns.reward,
      calendarYear: year,
      calendarMonth: month,
      signedDays: dates.filter((date) => date.startsWith(thisMonth)).map((date) => Number(date.slice(8, 10))),
      tasks: [],
    }
  }
  /** The finished exchanges, by person and request id, so that a repeat isn't charged again. */
  const exchanges = new Set<string>()
  const exchangeFields = { query: { number: 'int', requestId: 'id' } } as const
  service.post('/user/buyEnergy', exchangeFields, ({ user, query: { number, requestId } }) => {
    const key = `${user.id} ${requestId}`
    // A repeat of a finished exchange ends as a success before anything is charged.
    if (exchanges.has(key)) return
    if (number < 1) throw refuse(40001, '兑换数量无效')
    // Copper is taken first, one coin for one energy. If `pay` throws, no energy is booked and the
    // key isn't recorded, so the same request id can be tried again.
    user.purse.pay('copper', number, '兑换能量')
    user.purse.book('energy', number, '铜币兑换')
    exchanges.add(key)
  })
  service.get('/user/buyEnergy/status', { query: { requestId: 'id' } }, ({ user, query }) => ({
    completed: exchanges.has(`${user.id} ${query.requestId}`),
  }))

  service.get('/user/getDayGet', ({ user }) => describe(user))
  service.post('/user/check-in', ({ user }) => {
    const checkIns = checkInsOf(user)
    if (checkIns.days.includes(today())) throw refuse(400, '今天已经签过到了')
    // Must come before today is added. After two days in a row the streak is 2 and pays 40;
    // counted afterwards, it would be 3 and pick the reward of the next day. `longest`, in
    // contrast, needs today included.
    checkIns.reward = rewardAfter(streakOf(checkIns))
    checkIns.days.push(today())
    checkIns.longest = Math.max(checkIns.longest, streakOf(checkIns))
    user.purse.book('energy', checkIns.reward, REASON)
    return describe(user)
  })
}
