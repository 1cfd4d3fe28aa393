/*
 * Pays authors for chats with their public agents and rewards promotional videos. No timer runs:
 * `settledOf` catches up on past days and `videosOf` accepts waiting videos whenever a request
 * needs them, so code that reads either list must go through these functions. Registration puts
 * invented earlier income into the purses with `remember`; a video accepted later is paid with
 * `book`.
 */
import { chinaDate, chinaDay, writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { addShare, earnsToday, settleShares } from '../../shared/creatorShares'
import { chanceOf } from '../../world/chance'
import { daysBefore } from '../../world/daysBefore'
import { isSample } from '../../world/makeWorld'
import type { Person } from '../../world/records'

const DAY = 86_400_000
/** How long the review of a video takes. */
const REVIEW = 60_000
const VIDEO_REWARD = 30

/**
 * A video starts with type 0 and turns to 1 when it is accepted and paid. Type 2 occurs only in a
 * sample, where `result` tells the user what to submit again.
 */
interface Video {
  id: string
  url: string
  type: 0 | 1 | 2
  result: string
  at: number
}

/** What authors earn with chats, and rewards for videos that promote the app. */
export default function addCreatorMoney({ get, post, state, now }: Service) {
  // Fixed once, because `settledBefore` runs both for the purses and for the list of settlements,
  // and both must count back from the same moment.
  const startedAt = now()
  const publicAgentsOf = (user: Person) => state.publicAgents().filter(({ authorId }) => authorId === user.id)
  /** Earnings from before the stand-in was started, newest first. */
  const settledBefore = (user: Person) =>
    (publicAgentsOf(user).some(isSample) ? [126, 84, 203, 57] : []).map((energy, index) => ({
      energy,
      at: daysBefore(startedAt, index + 1, '结算'),
    }))
  // Only authors of a public sample agent get these lines: 126 for one day ago, back to 57 for
  // four days ago.
  for (const user of state.people.values())
    for (const { energy, at } of settledBefore(user)) user.purse.remember('energy', energy, '创作者聊天收益', at)
  // By user id. `crowdPaidUntil` marks the day from which the invented users' shares are still to
  // be added.
  const settlements = new Map<string, { list: { energy: number; at: number }[]; crowdPaidUntil: number }>()
  /** The earnings of all days before today, newest first. */
  const settledOf = (user: Person) => {
    // Even a first call that comes days later begins at `startedAt`, so no day is skipped. If that
    // was day 100 and today is day 102, the loop below adds shares for days 100 and 101 and leaves
    // today open.
    const known = settlements.get(user.id) ?? { list: settledBefore(user), crowdPaidUntil: startedAt }
    settlements.set(user.id, known)
    // invented users continue to talk with sample agents
    for (; chinaDay(known.crowdPaidUntil) < chinaDay(now()); known.crowdPaidUntil += DAY)
      if (publicAgentsOf(user).some(isSample))
        addShare(state, user.id, chanceOf(`${user.id} ${known.crowdPaidUntil}`).between(50, 210), known.crowdPaidUntil)
    // Runs after the loop, so that the shares just added can be settled as well. The new
    // settlements are reversed before they go to the front, which keeps the list newest first.
    known.list.unshift(...settleShares(state, user, now()).reverse())
    return known.list
  }

  get('/user/creator-rewards', ({ user }) => {
    const settled = settledOf(user)
    // Invented users talk with sample agents daily, so their authors count as active without a
    // look at today's real shares.
    const isTalkedTo = publicAgentsOf(user).some(isSample) || earnsToday(state, user)
    return {
      has_today_activity: isTalkedTo,
      has_unsettled_activity: isTalkedTo,
      total_reward_energy: settled.reduce((sum, { energy }) => sum + energy, 0),
      recent_settlements: settled.map(({ energy, at }) => ({
        settlement_date: chinaDate(at),
        reward_energy: energy,
      })),
    }
  })

  // The id and the address come from `type` alone, so two samples of the same type would share an
  // id.
  const sample = (type: Video['type'], daysAgo: number, result = ''): Video => ({
    id: `v${type}`,
    url: `https://v.douyin.com/sample${type}/`,
    type,
    result,
    at: daysBefore(startedAt, daysAgo, `v${type}`),
  })
  /** Only the first sample account has submitted videos. One of them was rewarded. */
  const videos = new Map([['20001', [sample(1, 2), sample(2, 9, '截图里看不到这条视频，请重新截取主页。')]]])
  const REASON = '推广视频奖励'
  state.people.get('20001')?.purse.remember('energy', VIDEO_REWARD, REASON, daysBefore(startedAt, 1, REASON))
  const videosOf = (user: Person): Video[] => {
    const known = videos.get(user.id) ?? []
    // Stores a new user's empty array too; otherwise a video that the upload route puts into it
    // would be lost.
    videos.set(user.id, known)
    for (const video of known)
      if (video.type === 0 && now() - video.at > REVIEW) {
        // The type changes before the payment, so later calls pass over this video and the reward
        // is booked once.
        video.type = 1
        user.purse.book('energy', VIDEO_REWARD, REASON)
      }
    return known
  }
  // Counts by calendar date in China, not by the last 24 hours, and whatever became of the video.
  const submittedToday = (user: Person) => videosOf(user).filter(({ at }) => chinaDate(at) === chinaDate(now())).length

  get('/user/getVideo', ({ user }) =>
    videosOf(user).map(({ id, url, type, result, at }) => ({
      id,
      video_url: url,
      image: '',
      type,
      result,
      create_time: writeChinaTime(at),
      day_submit: submittedToday(user),
    })),
  )
  post('/user/uploadVideo', { body: { video_url: 'text', image: 'text' } }, ({ user, body }) => {
    // Two videos a day are accepted; the third is refused until the date changes.
    if (submittedToday(user) >= 2) throw refuse(400, '今日提交次数已用完')
    videosOf(user).unshift({ id: `v${state.nextId()}`, url: body.video_url, type: 0, result: '', at: now() })
  })
}
