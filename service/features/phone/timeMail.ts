/*
 * Sends letters that are delivered at a chosen time and answered by an agent some seconds later.
 * Delivery and reply are not events: their status is computed from the clock and the times in the
 * letter each time it is asked for. The text of a reply is written when a ready letter is first
 * described, and then stays with the letter. Timers only serve to notify the user. All letters are
 * in one shared list with the newest at the front, which the folders and pages rely on.
 */
import { parseTime, writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { describeFriend } from '../../shared/describeFriend'
import { type MailedLetter, timeMailbag } from '../../shared/timeMailbag'
import { daysBefore } from '../../world/daysBefore'
import { growCloser } from '../../world/intimacy'
import type { Person } from '../../world/records'
import { PAPER_PRICES, SAMPLE_LETTERS, STAMP_PRICES } from '../../world/sampleLetters'

const POSTAGE = 50
const LONGEST = 2000
const MAX_DAYS = 365
const DAY = 86_400_000
/** When the agent begins to write the reply, and when it is finished, in milliseconds. */
const [TAKEN_UP, WRITTEN] = [2000, 8000]
/**
 * Added to the time at which the reply is finished, to give an open app the chance to load it
 * first.
 */
const NOTICE_AFTER = 5000
/**
 * The longest delay `setTimeout` can handle, about 24.8 days. A larger number would make it fire
 * almost at once.
 */
const LONGEST_TIMER = 2 ** 31 - 1

/**
 * Letters to friends on the simulated phone, which are answered after a while. "#失败" in a letter makes the first reply
 * fail.
 */
export default function addTimeMail({ get, post, state, now, push }: Service) {
  const once = answerOnce()
  const speech = agentWords({ state, now })
  const letters = timeMailbag(state)
  /** Bought stationery, by person and code. */
  const owned = new Set<string>()

  /** Users buy stationery only once, but a stamp for each letter. */
  const priceOf = (userId: string, { stationeryCode, stampCode }: Pick<MailedLetter, 'stationeryCode' | 'stampCode'>) =>
    POSTAGE +
    (owned.has(`${userId} ${stationeryCode}`) ? 0 : (PAPER_PRICES[stationeryCode]?.[1] ?? 0)) +
    (STAMP_PRICES[stampCode]?.[1] ?? 0)

  // Free or unknown paper isn't recorded, as it adds nothing to the price anyway. Call this after
  // `priceOf`, otherwise the paper would be free the first time.
  const keepPaper = (userId: string, code: string) => {
    if (PAPER_PRICES[code]?.[1]) owned.add(`${userId} ${code}`)
  }

  // Nothing is stored when the status changes. With `replyFrom` at delivery, a letter is `PENDING`
  // for 2 seconds, `PROCESSING` until 8 seconds have passed, and then `READY` or `FAILED`. Before
  // delivery, after a cancellation or without a wish for a reply it is `NONE`.
  const replyStatusOf = (letter: MailedLetter): string => {
    const { isCancelled, scheduledAt, replyRequested, replyFrom, willFail } = letter
    if (!replyRequested || isCancelled || now() < scheduledAt) return 'NONE'
    const passed = now() - replyFrom
    if (passed < TAKEN_UP) return 'PENDING'
    if (passed < WRITTEN) return 'PROCESSING'
    return willFail ? 'FAILED' : 'READY'
  }
  // Written once and kept in the letter, so the reply doesn't change between requests. `place` is
  // the number of older letters from this user to the same agent: 0 for the first, 2 for the
  // third.
  const replyTo = (letter: MailedLetter, user: Person) => {
    const { agent, body, createdAt } = letter
    const earlier = lettersOf(user.id).filter((one) => one.agent === agent && one.createdAt < createdAt)
    letter.reply ??= speech.answerLetter(user, agent, { body, place: earlier.length })
    return letter.reply
  }
  const isAnswered = (letter: MailedLetter) => replyStatusOf(letter) === 'READY'
  const repliedAtOf = ({ replyFrom }: MailedLetter) => replyFrom + WRITTEN
  const lettersOf = (userId: string) => letters.filter((letter) => letter.userId === userId)
  // The inbox has no letters of its own. It shows the user's sent letters whose reply is ready,
  // sorted by the time of the reply rather than of the letter.
  const inboxOf = (userId: string) =>
    lettersOf(userId)
      .filter(isAnswered)
      .toSorted((one, other) => repliedAtOf(other) - repliedAtOf(one))

  const timeText = (time: number | undefined) => (time === undefined ? null : writeChinaTime(time))

  function describe(letter: MailedLetter, user: Person) {
    const { id, agent, subject, body, stationeryCode, stampCode, scheduledAt, isCancelled, createdAt } = letter
    // The scheduled moment itself already counts as delivered, in line with `replyStatusOf` and
    // the cancel route.
    const isDelivered = !isCancelled && now() >= scheduledAt
    const replyStatus = replyStatusOf(letter)
    return {
      id,
      modelId: agent.id,
      agentName: state.phone.nameFor(user.id, agent),
      agentAvatarUrl: agent.avatarUrl,
      userName: user.name,
      subject,
      body,
      stationeryCode,
      stampCode,
      deliveryStatus: isCancelled ? 'CANCELLED' : isDelivered ? 'DELIVERED' : 'SCHEDULED',
      scheduledAt: timeText(scheduledAt),
      deliveredAt: isDelivered ? timeText(scheduledAt) : null,
      replyRequested: letter.replyRequested,
      replyStatus,
      replyContent: replyStatus === 'READY' ? replyTo(letter, user) : null,
      energyCost: letter.energyCost,
      failureReason: null,
      repliedAt: replyStatus === 'READY' ? timeText(repliedAtOf(letter)) : null,
      unread: replyStatus === 'READY' && !letter.isRead,
      createTime: timeText(createdAt),
    }
  }

  // Used for both paper and stamps. `keepPaper` only records paper, since each stamp is paid for
  // again.
  const describeItems = (prices: Record<string, [name: string, price: number, description?: string]>, userId: string) =>
    Object.entries(prices).map(([code, [name, energyCost, description = '']]) => ({
      code,
      name,
      description,
      energyCost,
      owned: owned.has(`${userId} ${code}`),
    }))

  const NOTICES: Record<string, string> = { READY: 'sim_time_mail_reply', FAILED: 'sim_time_mail_failed' }
  /** Notifies users who have left the letter. If it is still open, the app loads the reply before `NOTICE_AFTER`. */
  function tellReply(letter: MailedLetter) {
    const { id, userId, agent, subject, isRead } = letter
    // Looked up when the timer fires, so a letter that was cancelled in the meantime has no
    // matching notice and nothing is pushed.
    const type = NOTICES[replyStatusOf(letter)]
    const sender = { agentName: state.phone.nameFor(userId, agent), agentAvatarUrl: agent.avatarUrl }
    if (type && !isRead) push(userId, { type, letterId: id, subject, ...sender })
  }
  // For a letter delivered right away the notice is due after 8 + 5 = 13 seconds. `unref` keeps a
  // waiting timer from holding the process open.
  const awaitReply = (letter: MailedLetter) => {
    const left = repliedAtOf(letter) + NOTICE_AFTER - now()
    setTimeout(() => tellReply(letter), Math.min(left, LONGEST_TIMER)).unref()
  }

  // Someone else's letter gives the same 404 as one that doesn't exist.
  function find(user: Person, id: string | undefined): MailedLetter {
    const letter = letters.find((one) => one.id === id && one.userId === user.id)
    if (!letter) throw refuse(404, '这封信不存在')
    return letter
  }

  // Fills the mailbag of user `20001` with the sample letters whose agent is a friend. No timers
  // are started for them.
  for (const { name, daysAgo, isRead, ...sketch } of SAMPLE_LETTERS) {
    const friend = state.phone.friendsOf('20001').find(({ agent }) => agent.name === name)
    if (!friend) continue
    const createdAt = daysBefore(now(), daysAgo, sketch.subject)
    // The price is taken before the paper is recorded. The first sample on a certain paper thus
    // includes its price and later ones don't, so the order of the samples affects their costs.
    const energyCost = priceOf('20001', sketch)
    keepPaper('20001', sketch.stationeryCode)
    state.people.get('20001')?.purse.remember('energy', -energyCost, '时光来信', createdAt)
    letters.unshift({
      ...sketch,
      id: state.nextId(),
      userId: '20001',
      agent: friend.agent,
      scheduledAt: createdAt + sketch.inDays * DAY,
      energyCost,
      createdAt,
      isCancelled: false,
      isRead,
      replyFrom: createdAt + sketch.inDays * DAY,
      willFail: false,
    })
  }

  get('/deziv/time-mail/home', ({ user }) => {
    // Counted over all ready replies, not only those in the short list of sent letters.
    const inbox = inboxOf(user.id)
    const sent = lettersOf(user.id)
    return {
      friends: state.phone.friendsOf(user.id).map(describeFriend),
      recentSent: sent.slice(0, 5).map((letter) => describe(letter, user)),
      stationeries: describeItems(PAPER_PRICES, user.id),
      stamps: describeItems(STAMP_PRICES, user.id),
      unreadCount: inbox.filter(({ isRead }) => !isRead).length,
      inboxCount: inbox.length,
      sentCount: sent.length,
      replyEnergyCost: POSTAGE,
      maxScheduleDays: MAX_DAYS,
    }
  })

  const paging = { folder: 'text', page: 'int', size: 'int' } as const
  // Pages start at 1. Page 2 with size 10 takes entries 10 to 19 counted from 0, and with 25
  // letters there are more, as 25 > 20. Every folder name except `INBOX` means the sent letters.
  get('/deziv/time-mail/letters', { query: paging }, ({ user, query: { folder, page, size } }) => {
    const all = folder === 'INBOX' ? inboxOf(user.id) : lettersOf(user.id)
    const items = all.slice((page - 1) * size, page * size).map((letter) => describe(letter, user))
    return { items, page, pageSize: size, total: all.length, hasMore: all.length > page * size }
  })

  const fields = {
    modelId: 'id',
    subject: 'text?',
    body: 'text',
    stationeryCode: 'text',
    stampCode: 'text',
    scheduledAt: 'text',
    replyRequested: 'bool',
    maxAcceptedCost: 'int',
    stationeryPricingVersion: 'int',
    stampPricingVersion: 'int',
    requestId: 'text',
  } as const
  // All checks come before the payment, so a refused letter costs nothing, keeps no paper and
  // leaves the friendship unchanged. Passing the request id to `once` ties the answer to the
  // request, as sending has lasting effects.
  post('/deziv/time-mail/letters', { body: fields }, ({ user, body }) =>
    once(user, body.requestId, () => {
      const friend = state.phone.friendOf(user.id, body.modelId)
      const { agent } = friend
      if (!body.body.trim() || [...body.body].length > LONGEST * 2) throw refuse(400, '一封信最多写2000字')
      // A time that can't be parsed counts as now.
      const moment = parseTime(body.scheduledAt)?.getTime() ?? now()
      // Written as a negation so that NaN is refused too, for which every comparison is false. One
      // day more than `MAX_DAYS` is accepted.
      if (!(moment < now() + (MAX_DAYS + 1) * DAY)) throw refuse(400, '投递时间不对')
      const energyCost = priceOf(user.id, body)
      // The price may have changed since the app showed it, for example if the paper counts as
      // new. The user must then confirm again instead of paying more than expected.
      if (energyCost > body.maxAcceptedCost) throw refuse(409, '邮资有变化，请重新确认')
      user.purse.pay('energy', energyCost, '时光来信')
      // `energyCost` is already fixed at this point. If paper costs 30 and a stamp 10, this letter
      // costs 50 + 30 + 10 = 90, and the next one with the same choice 60.
      keepPaper(user.id, body.stationeryCode)
      growCloser(friend, '信件', 25, now())
      // A moment in the past becomes now, so the letter is delivered at once and the reply isn't
      // dated before the letter.
      const scheduledAt = Math.max(moment, now())
      const letter: MailedLetter = {
        id: state.nextId(),
        userId: user.id,
        agent,
        subject: body.subject || '未命名的信',
        body: body.body,
        stationeryCode: body.stationeryCode,
        stampCode: body.stampCode,
        scheduledAt,
        replyRequested: body.replyRequested,
        energyCost,
        createdAt: now(),
        isCancelled: false,
        isRead: false,
        replyFrom: scheduledAt,
        willFail: body.body.includes('#失败'),
      }
      // Added at the front, because the list of recent letters and the sent folder take the newest
      // from there without sorting.
      letters.unshift(letter)
      awaitReply(letter)
      return describe(letter, user)
    }),
  )

  get('/deziv/time-mail/letters/:id', ({ user, params }) => describe(find(user, params.id), user))
  post('/deziv/time-mail/letters/:id/read', ({ user, params }) => {
    const letter = find(user, params.id)
    // Removes the unread mark and also stops a notice whose timer is still running.
    letter.isRead = true
    return describe(letter, user)
  })
  post('/deziv/time-mail/letters/:id/cancel', ({ user, params }) => {
    const letter = find(user, params.id)
    // Only possible until delivery. Cancelling a cancelled letter again is accepted and changes
    // nothing.
    if (!letter.isCancelled && now() >= letter.scheduledAt) throw refuse(409, '信已经送达，不能撤回了')
    letter.isCancelled = true
    return describe(letter, user)
  })
  const retry = { maxAcceptedCost: 'int', requestId: 'text' } as const
  post('/deziv/time-mail/letters/:id/reply/retry', { body: retry }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const letter = find(user, params.id)
      // Only a failed reply can be requested again; while one is being written, or once it is
      // there, this is a conflict.
      if (replyStatusOf(letter) !== 'FAILED') throw refuse(409, '回信已经在路上了')
      letter.willFail = false
      // Restarts the reply's clock, so the status runs through `PENDING` and `PROCESSING` again
      // and reaches `READY` after 8 seconds. `scheduledAt` stays, as the letter itself was
      // delivered long before. The new timer must be set after this change, because it is computed
      // from `replyFrom`.
      letter.replyFrom = now()
      awaitReply(letter)
      return describe(letter, user)
    }),
  )
}
