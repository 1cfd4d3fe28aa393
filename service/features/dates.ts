/*
 * Runs dates between a user and an agent as a small state machine: INVITING, ACCEPTED, PREPARING,
 * ACTIVE and FINISHED, with DECLINED, FAILED and ABANDONED as other ends. No timers are involved.
 * An outing carries nextAt, and moveOn takes the step that is due whenever outingsOf reads the
 * user's outings, which begin and find do too. Handlers change the outing, and describe turns it
 * into the answer, holding back the text of moments not yet ready. The outings of a world are
 * shared with dateLines.
 */
import { parseTime } from '@/core/json'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import { answerOnce } from '../shared/answerOnce'
import { describeFriend } from '../shared/describeFriend'
import { lineVoices, VOICE_ORDER } from '../shared/lineVoices'
import type { World } from '../world/makeWorld'
import type { Agent, Person } from '../world/records'
import { DATE_GOODS, DATE_MOMENTS, DATE_PLACES, DATE_WEATHER, type DatePlace } from '../world/sampleDates'

/**
 * One entry of the outing's log. Its lines are fixed when it is added; readyAt alone decides when
 * describeMoment shows them.
 */
interface Moment {
  readonly id: string
  readonly eventType: string
  readonly userContent?: string
  readonly scene?: string
  readonly action?: string
  readonly line: string
  readonly choices: readonly string[]
  /** Until then it is being written. */
  readonly readyAt: number
  /**
   * Set on purchases only; the list of purchases is derived from it.
   */
  readonly item?: (typeof DATE_GOODS)[number]
}

interface Outing {
  readonly id: string
  readonly userId: string
  readonly agent: Agent
  readonly place: DatePlace
  readonly note: string
  readonly isAgents: boolean
  readonly scheduledFor: number | undefined
  status: string
  /** When the service moves it on by itself. */
  nextAt: number
  isCharged: boolean
  turns: number
  readonly moments: Moment[]
  updatedAt: number
  finishedAt?: number
}

/**
 * Keyed by the world, so that addDates and dateLines reach the same array. Change that array in
 * place: addDates holds on to it, and a replacement would leave it with the old one.
 */
const worlds = new WeakMap<World, Outing[]>()
function outingsIn(world: World): Outing[] {
  const outings = worlds.get(world) ?? []
  worlds.set(world, outings)
  return outings
}

/** What somebody has said on their dates. */
export const dateLines = (world: World, userId: string): string[] =>
  outingsIn(world)
    .filter((outing) => outing.userId === userId)
    .flatMap(({ moments }) => moments.map(({ userContent = '' }) => userContent))

const MAX_TURNS = 20
/**
 * Milliseconds until an invitation is answered, the scene is ready, and a line can be read.
 */
const [ANSWER_AFTER, SCENE_AFTER, LINE_AFTER] = [3000, 4000, 2500]
const DAY = 86_400_000
/**
 * States in which an outing occupies the user: begin refuses a second one, and only these can be
 * abandoned.
 */
const LIVE = ['INVITING', 'ACCEPTED', 'PREPARING', 'ACTIVE']
const REASON = '赴约'

/** Dates with friends of the phone. A note with "#拒绝" in it is declined; with "#失败" the scene never comes. */
export default function addDates({ get, post, put, state, now }: Service) {
  const once = answerOnce()
  const voices = lineVoices()
  const outings = outingsIn(state)
  const silent = new Set<string>()
  const answered = new Set<string>()

  const timeText = (time: number | undefined) => (time === undefined ? null : new Date(time).toISOString())
  const placeOf = (code: string): DatePlace => {
    const place = DATE_PLACES.find((one) => one.code === code)
    if (!place) throw refuse(404, '地图上没有这个地方')
    return place
  }

  function addMoment(outing: Outing, fields: Partial<Moment> = {}) {
    // Samples are taken in turn by the number of moments so far, so the first moment gets the
    // first sample and the list starts over at its end. Values in fields override the sample.
    const sample = DATE_MOMENTS[outing.moments.length % DATE_MOMENTS.length]
    outing.moments.push({
      id: state.nextId(),
      eventType: 'MOMENT',
      scene: sample?.scene,
      action: sample?.action,
      line: sample?.line ?? '',
      choices: sample?.choices ?? [],
      readyAt: now() + LINE_AFTER,
      ...fields,
    })
    outing.updatedAt = now()
  }

  /** Whatever should have happened by now. */
  function moveOn(outing: Outing, user: Person): Outing {
    // Nothing happens before nextAt. After a start at t the outing stays PREPARING through t +
    // 3999 ms; the first read from t + 4000 on moves it.
    if (now() < outing.nextAt) return outing
    // Cleared before the step, so each deadline is acted on once. An ACCEPTED outing then waits
    // for the start request and an ACTIVE one for the finish request, which set a new time.
    outing.nextAt = Number.POSITIVE_INFINITY
    if (outing.status === 'INVITING') outing.status = outing.note.includes('#拒绝') ? 'DECLINED' : 'ACCEPTED'
    else if (outing.status === 'PREPARING' && outing.note.includes('#失败')) outing.status = 'FAILED'
    else if (outing.status === 'PREPARING') {
      outing.status = 'ACTIVE'
      outing.isCharged = true
      // The energy is taken on arrival, so an outing that is declined, fails or is abandoned
      // before that costs nothing.
      user.purse.pay('energy', outing.place.energyCost, `${REASON}「${outing.place.name}」`)
      // The arrival can be read at once, so the user's first turn need not wait.
      addMoment(outing, { eventType: 'ARRIVAL', readyAt: now() })
    } else if (outing.status === 'ACTIVE') {
      outing.status = 'FINISHED'
      outing.finishedAt = now()
    }
    outing.updatedAt = now()
    return outing
  }
  const outingsOf = (user: Person) =>
    outings.filter(({ userId }) => userId === user.id).map((outing) => moveOn(outing, user))
  function find(user: Person, id: string | undefined): Outing {
    // Searches the user's own outings, so someone else's id gets the same 404 as an unknown one.
    const outing = outingsOf(user).find((one) => one.id === id)
    if (!outing) throw refuse(404, '行程不存在')
    return outing
  }

  const describeAgent = (agent: Agent) => ({
    modelId: agent.id,
    agentName: agent.name,
    agentAvatarUrl: agent.avatarUrl,
  })
  const memoryOf = ({ status, agent, place }: Outing) =>
    status === 'FINISHED'
      ? { memoryTitle: `${place.name}的晚上`, memorySummary: `和${agent.name}一起待到很晚。谁都没有先说要走。` }
      : { memoryTitle: null, memorySummary: null }

  const summarize = (outing: Outing) => ({
    id: outing.id,
    ...describeAgent(outing.agent),
    locationCode: outing.place.code,
    locationName: outing.place.name,
    status: outing.status,
    ...memoryOf(outing),
    updateTime: timeText(outing.updatedAt),
    finishTime: timeText(outing.finishedAt),
  })

  function describeMoment(moment: Moment) {
    const { id, eventType, userContent, scene, action, line, choices, readyAt } = moment
    // Until readyAt the user's own words show, but dialogue, action, scene and choices are
    // withheld and the status is PROCESSING.
    const isReady = now() >= readyAt
    return {
      id,
      eventType,
      userContent: userContent ?? null,
      dialogue: isReady ? line : null,
      actionText: isReady ? action : null,
      sceneText: isReady ? scene : null,
      choices: isReady ? choices : [],
      status: isReady ? 'READY' : 'PROCESSING',
    }
  }

  const PHASES: Record<string, string> = { INVITING: 'INVITATION', ACCEPTED: 'READY', FINISHED: 'MEMORY' }
  // States without an entry in PHASES go by turns: 0 is ARRIVAL, 1 to 3 ACTIVITY, 4 to 11 MOMENT,
  // 12 and more LATE_DATE. A PREPARING outing is therefore in ARRIVAL too.
  const phaseOf = ({ status, turns }: Outing) =>
    PHASES[status] ?? (turns === 0 ? 'ARRIVAL' : turns < 4 ? 'ACTIVITY' : turns < 12 ? 'MOMENT' : 'LATE_DATE')

  const describe = (outing: Outing, user: Person) => ({
    ...summarize(outing),
    userName: user.name,
    userAvatarUrl: user.avatarUrl,
    phase: phaseOf(outing),
    invitationNote: outing.note || null,
    invitationReply:
      outing.status === 'DECLINED'
        ? '今晚走不开，改天好吗？'
        : outing.status === 'INVITING'
          ? null
          : '好，等我换件外套。',
    energyCost: outing.place.energyCost,
    charged: outing.isCharged,
    turnCount: outing.turns,
    maxTurns: MAX_TURNS,
    moodScore: 60 + outing.turns * 3,
    highlight: outing.status === 'FINISHED' ? '再坐一会儿吧，最后一班车还早。' : null,
    events: outing.moments.map(describeMoment),
  })

  function begin(user: Person, agent: Agent, place: DatePlace, fields: Partial<Outing> = {}): Outing {
    // outingsOf first applies what is due, so an invitation declined in the meantime does not
    // block a new one.
    if (outingsOf(user).some(({ status }) => LIVE.includes(status))) throw refuse(409, '还有一段行程没有结束')
    const outing: Outing = {
      id: state.nextId(),
      userId: user.id,
      agent,
      place,
      note: '',
      isAgents: false,
      scheduledFor: undefined,
      status: 'INVITING',
      nextAt: now() + ANSWER_AFTER,
      isCharged: false,
      turns: 0,
      moments: [],
      updatedAt: now(),
      ...fields,
    }
    // Newest first, the order in which the home page lists them.
    outings.unshift(outing)
    return outing
  }

  const sample = state.people.get('20001')
  const [friend, other] = state.phone.friendsOf('20001')
  // Both sample outings begin in an ended state with an infinite nextAt, so begin accepts the
  // second and moveOn leaves them as they are.
  if (sample && friend && other) {
    const past = { status: 'FINISHED', isCharged: true, nextAt: Number.POSITIVE_INFINITY, turns: 3 }
    const older = begin(sample, friend.agent, placeOf('BOOKSTORE'), { ...past, finishedAt: now() - 3 * DAY })
    addMoment(older, { eventType: 'ARRIVAL', readyAt: 0 })
    addMoment(older, { userContent: '这本你读过吗？', readyAt: 0 })
    // addMoment sets updatedAt to the present, so the old date has to be written after it.
    older.updatedAt = now() - 3 * DAY
    begin(sample, other.agent, placeOf('NIGHT_MARKET'), { status: 'DECLINED', nextAt: Number.POSITIVE_INFINITY })
  }

  get('/deziv/dates/home', ({ user }) => {
    const all = outingsOf(user)
    const active = all.find(({ status }) => LIVE.includes(status))
    return {
      locations: DATE_PLACES,
      friends: state.phone.friendsOf(user.id).map(describeFriend),
      activeSession: active ? summarize(active) : null,
      recentSessions: all.filter((outing) => outing !== active).map(summarize),
      memories: all.filter(({ status }) => status === 'FINISHED').map(summarize),
      maxTurns: MAX_TURNS,
    }
  })

  /** The third friend would like to go out tonight, and asks once. */
  const offerOf = (user: Person) => {
    // With fewer than three friends there is no inviter and no offer. The id depends only on the
    // user, so accept can compare it without offers being stored.
    const inviter = state.phone.friendsOf(user.id)[2]
    return inviter && !silent.has(user.id) && !answered.has(user.id) ? { id: `offer-${user.id}`, inviter } : undefined
  }
  get('/deziv/dates/phase2/home', ({ user }) => {
    const offer = offerOf(user)
    return {
      weather: DATE_WEATHER,
      setting: { proactiveEnabled: !silent.has(user.id), nextOfferTime: null },
      pendingOffer: offer
        ? {
            id: offer.id,
            ...describeAgent(offer.inviter.agent),
            locationName: placeOf('PARK').name,
            invitationNote: '河边的灯今天修好了，要不要一起去看看？',
            weather: DATE_WEATHER,
            scheduledTime: timeText(now() + 5 * 60_000),
          }
        : null,
      walletBalance: user.purse.virtual,
    }
  })
  put('/deziv/dates/settings', { body: { proactiveEnabled: 'bool' } }, ({ user, body }) => {
    if (body.proactiveEnabled) silent.delete(user.id)
    else silent.add(user.id)
    return { proactiveEnabled: body.proactiveEnabled, nextOfferTime: null }
  })

  const requested = { body: { requestId: 'text' } } as const
  post('/deziv/dates/offers/:id/accept', requested, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const offer = offerOf(user)
      if (!offer || offer.id !== params.id) throw refuse(404, '这份邀约已经过期')
      // The agent has asked, so INVITING is skipped and the outing waits for the start request.
      // The scheduledFor given below is only reported; moveOn does not look at it.
      const accepted = { isAgents: true, status: 'ACCEPTED', nextAt: Number.POSITIVE_INFINITY }
      const outing = begin(user, offer.inviter.agent, placeOf('PARK'), {
        ...accepted,
        scheduledFor: now() + 5 * 60_000,
      })
      // Marked after begin, so a refusal because of another live outing leaves the offer open.
      answered.add(user.id)
      return describe(outing, user)
    }),
  )
  post('/deziv/dates/offers/:id/decline', requested, ({ user }) => void answered.add(user.id))

  const invitation = {
    modelId: 'id',
    locationCode: 'text',
    invitationNote: 'text?',
    requestId: 'text',
    scheduledFor: 'text?',
  } as const
  post('/deziv/dates/sessions', { body: invitation }, ({ user, body }) =>
    once(user, body.requestId, () => {
      const { agent } = state.phone.friendOf(user.id, body.modelId)
      const scheduledFor = body.scheduledFor ? parseTime(body.scheduledFor)?.getTime() : undefined
      const fields = { note: body.invitationNote ?? '', scheduledFor }
      // placeOf runs before begin, so an unknown place is refused without an outing being stored.
      return describe(begin(user, agent, placeOf(body.locationCode), fields), user)
    }),
  )
  get('/deziv/dates/sessions/:id', ({ user, params }) => describe(find(user, params.id), user))
  get('/deziv/dates/sessions/:id/experience', ({ user, params }) => {
    const outing = find(user, params.id)
    return {
      source: outing.isAgents ? 'AGENT' : 'LEGACY',
      scheduledTime: timeText(outing.scheduledFor),
      weather: DATE_WEATHER,
      walletBalance: user.purse.virtual,
      shopItems: DATE_GOODS,
      purchases: outing.moments.flatMap(({ id, item }) =>
        item
          ? {
              id: `bought-${id}`,
              eventId: id,
              itemCode: item.code,
              itemName: item.name,
              itemDescription: item.description,
              priceCoins: item.priceCoins,
            }
          : [],
      ),
    }
  })

  const starting = { body: { requestId: 'text', maxAcceptedCost: 'int' } } as const
  post('/deziv/dates/sessions/:id/start', starting, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const outing = find(user, params.id)
      if (outing.status !== 'ACCEPTED') throw refuse(409, '这段行程已经出发了')
      // Guards against a price that changed since the user saw it: a cost of 30 with
      // maxAcceptedCost 20 is refused.
      if (outing.place.energyCost > body.maxAcceptedCost) throw refuse(409, '价格有变化，请重新确认')
      // The payment itself comes later, in moveOn on arrival.
      user.purse.mustHold('energy', outing.place.energyCost)
      Object.assign(outing, { status: 'PREPARING', nextAt: now() + SCENE_AFTER, updatedAt: now() })
      return describe(outing, user)
    }),
  )

  /** Refuses unless it is the user's turn. */
  function takeTurn(outing: Outing) {
    if (outing.status !== 'ACTIVE') throw refuse(409, '行程已经结束')
    // The previous line must be readable first, so turns are at least LINE_AFTER apart.
    if (outing.moments.some(({ readyAt }) => now() < readyAt)) throw refuse(409, '等这一刻结束再继续')
    if (outing.turns >= MAX_TURNS) throw refuse(409, '互动轮次已用完，请结束行程生成回忆')
    // Counted after all the checks, so a refused turn is not used up.
    outing.turns++
  }
  const line = { body: { content: 'text', requestId: 'text' } } as const
  post('/deziv/dates/sessions/:id/messages', line, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const outing = find(user, params.id)
      takeTurn(outing)
      addMoment(outing, { userContent: body.content })
      return describe(outing, user)
    }),
  )
  post('/deziv/dates/sessions/:id/purchases', { body: { itemCode: 'text', requestId: 'text' } }, (call) =>
    once(call.user, call.body.requestId, () => {
      const outing = find(call.user, call.params.id)
      const item = DATE_GOODS.find(({ code }) => code === call.body.itemCode)
      if (!item) throw refuse(404, '这里没有卖这个')
      // The purse is asked before the turn is counted and charged after it: a refusal by mustHold
      // uses up no turn, and a refusal by takeTurn costs no coins.
      call.user.purse.mustHold('virtual', item.priceCoins)
      takeTurn(outing)
      call.user.purse.pay('virtual', item.priceCoins, `${REASON}小店「${item.name}」`)
      addMoment(outing, { eventType: 'PURCHASE', item, line: `${item.name}？给我的？那我可要好好收着。` })
      return describe(outing, call.user)
    }),
  )
  post('/deziv/dates/sessions/:id/finish', requested, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const outing = find(user, params.id)
      if (outing.status !== 'ACTIVE') throw refuse(409, '行程已经结束')
      addMoment(outing, { eventType: 'FAREWELL', line: '到家说一声。下次换我来接你。', choices: [] })
      // This falls no earlier than the farewell's readyAt, so the last line is readable by the
      // time the outing turns FINISHED.
      outing.nextAt = now() + LINE_AFTER
      return describe(outing, user)
    }),
  )
  post('/deziv/dates/sessions/:id/abandon', ({ user, params }) => {
    const outing = find(user, params.id)
    // An outing that has already ended is returned unchanged. The infinite nextAt keeps moveOn
    // from touching the abandoned one later.
    if (LIVE.includes(outing.status))
      Object.assign(outing, { status: 'ABANDONED', nextAt: Number.POSITIVE_INFINITY, updatedAt: now() })
    return describe(outing, user)
  })

  // Goes through find, so quoting and making a voice work only for the user's own outings.
  const findLine = (user: Person, id: string | undefined, momentId: string | undefined) => {
    const moment = find(user, id).moments.find((one) => one.id === momentId)
    if (!moment) throw refuse(404, '这句话不存在')
    return moment
  }
  get('/deziv/dates/sessions/:id/events/:event/voice', ({ user, params }) => {
    const moment = findLine(user, params.id, params.event)
    return voices.quote(moment.id, moment.line)
  })
  post('/deziv/dates/sessions/:id/events/:event/voice', { body: VOICE_ORDER }, ({ user, params, body }) => {
    const moment = findLine(user, params.id, params.event)
    return voices.make(user, moment.id, moment.line, body)
  })
}
