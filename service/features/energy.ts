import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Person } from '../world/records'

/** For the seven days of a streak, which then begin anew. */
const REWARDS = [30, 30, 40, 40, 40, 60, 70]
const DAY = 86_400_000

interface CheckIns {
  /** Days since 1970, each in the zone of the service. */
  readonly days: number[]
  reward: number
}

/** What a person owns, and the daily check-in. The first sample account has done today's. */
export default function addEnergy(service: Service) {
  const { now } = service
  const today = () => Math.floor(now() / DAY)

  const known = new Map<string, CheckIns>()
  const checkInsOf = (user: Person): CheckIns => {
    const last = user.phone === '13800000001' ? today() : today() - 1
    const checkIns = known.get(user.id) ?? { days: [last - 2, last - 1, last], reward: 0 }
    known.set(user.id, checkIns)
    return checkIns
  }
  /** Days in a row up to today; a day that isn't over breaks nothing. */
  const streakOf = ({ days }: CheckIns) => {
    let day = days.includes(today()) ? today() : today() - 1
    let streak = 0
    while (days.includes(day--)) streak++
    return streak
  }
  const rewardAfter = (streak: number) => REWARDS[streak % REWARDS.length] ?? 0

  const describe = (user: Person) => {
    const checkIns = checkInsOf(user)
    const date = new Date(now())
    const monthOf = (day: number) => new Date(day * DAY).toISOString().slice(0, 7)
    return {
      energy: user.purse.energy,
      account_balance: user.purse.copper,
      has_get: checkIns.days.includes(today()),
      visit_code: `LT${user.displayId}`,
      has_invite: false,
      user_name: user.name,
      avatar_url: user.avatarUrl,
      currentStreak: streakOf(checkIns),
      longestStreak: Math.max(streakOf(checkIns), 3),
      nextReward: rewardAfter(streakOf(checkIns)),
      lastCheckInReward: checkIns.reward,
      calendarYear: date.getUTCFullYear(),
      calendarMonth: date.getUTCMonth() + 1,
      signedDays: checkIns.days
        .filter((day) => monthOf(day) === monthOf(today()))
        .map((day) => new Date(day * DAY).getUTCDate()),
      tasks: [],
    }
  }
  /** What was exchanged, by person and request id: a repeat answers as the first time did. */
  const exchanges = new Set<string>()
  const exchangeFields = { query: { number: 'int', requestId: 'id' } } as const
  service.post('/user/buyEnergy', exchangeFields, ({ user, query: { number, requestId } }) => {
    const key = `${user.id} ${requestId}`
    if (exchanges.has(key)) return
    if (number < 1) throw refuse(40001, '兑换数量无效')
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
    checkIns.reward = rewardAfter(streakOf(checkIns))
    checkIns.days.push(today())
    user.purse.book('energy', checkIns.reward, '每日签到')
    return describe(user)
  })
}
