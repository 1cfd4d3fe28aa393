import { parseTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { rememberDeed } from '../../shared/deeds'
import { describeFriend } from '../../shared/describeFriend'
import { LIVE, MAX_TURNS, type Outing, openOutings, REASON, timeText } from '../../shared/outings'
import { lineVoices, VOICE_ORDER } from '../../shared/phone/lineVoices'
import { daysBefore } from '../../world/daysBefore'
import type { Friend } from '../../world/phone'
import type { Person } from '../../world/records'
import { CITY_WEATHER, DATE_GOODS, DATE_PLACES, weatherAt } from '../../world/sampleDates'

/** How long before a date a friend proposes it. */
const OFFER_AHEAD = 10 * 60_000

/** Dates with friends of the simulated phone. A note with "#拒绝" is declined. With "#失败", the scene can't be made. */
export default function addDates(service: Service) {
  const { get, post, put, state, now } = service
  const once = answerOnce()
  const voices = lineVoices()
  const { placeOf, outingsOf, find, begin, addMoment, describeAgent, summarize, describe, prepare, finish } =
    openOutings(service)
  /** Users who want no proposals, and those who have answered the current one. */
  const silent = new Set<string>()
  const answered = new Set<string>()

  const sample = state.people.get('20001')
  const [friend, other] = state.phone.friendsOf('20001')
  if (sample && friend && other) {
    const finishedAt = daysBefore(now(), 3, '旧书店')
    const past = { status: 'FINISHED', isCharged: true, nextAt: Number.POSITIVE_INFINITY, turns: 3, finishedAt }
    const older = begin(sample, friend.agent, placeOf('BOOKSTORE'), past)
    addMoment(older, { eventType: 'ARRIVAL', readyAt: 0 })
    addMoment(older, { userContent: '这本你读过吗？', readyAt: 0 })
    older.updatedAt = finishedAt
    rememberDeed(state, sample.id, friend.agent.id, { kind: 'date', name: older.place.name, at: older.updatedAt })
    sample.purse.remember('energy', -older.place.energyCost, `${REASON}「${older.place.name}」`, older.updatedAt)
    const declined = { status: 'DECLINED', nextAt: Number.POSITIVE_INFINITY, updatedAt: daysBefore(now(), 1, '夜市') }
    begin(sample, other.agent, placeOf('NIGHT_MARKET'), declined)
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

  const offers = new Map<string, { id: string; scheduledFor: number; inviter: Friend }>()
  /** The user's third friend proposes a date. If its time passes without an answer, the friend asks again. */
  const offerOf = (user: Person) => {
    const friends = state.phone.friendsOf(user.id)
    const made = offers.get(user.id)
    if (silent.has(user.id) || answered.has(user.id)) return undefined
    if (made && now() < made.scheduledFor && friends.includes(made.inviter)) return made
    const [, , inviter] = friends
    if (!inviter) return undefined
    const scheduledFor = now() + OFFER_AHEAD
    const offer = { id: `offer-${user.id}-${scheduledFor}`, scheduledFor, inviter }
    offers.set(user.id, offer)
    return offer
  }
  get('/deziv/dates/phase2/home', ({ user }) => {
    const offer = offerOf(user)
    return {
      weather: CITY_WEATHER,
      setting: { proactiveEnabled: !silent.has(user.id), nextOfferTime: null },
      pendingOffer: offer
        ? {
            id: offer.id,
            ...describeAgent(offer.inviter.agent, user.id),
            locationName: placeOf('PARK').name,
            invitationNote: '河边的灯今天修好了，要不要一起去看看？',
            weather: weatherAt(placeOf('PARK')),
            scheduledTime: timeText(offer.scheduledFor),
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
      const accepted = { isAgents: true, status: 'ACCEPTED', nextAt: Number.POSITIVE_INFINITY }
      const outing = begin(user, offer.inviter.agent, placeOf('PARK'), {
        ...accepted,
        scheduledFor: offer.scheduledFor,
      })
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
      return describe(begin(user, agent, placeOf(body.locationCode), fields), user)
    }),
  )
  get('/deziv/dates/sessions/:id', ({ user, params }) => describe(find(user, params.id), user))
  get('/deziv/dates/sessions/:id/experience', ({ user, params }) => {
    const outing = find(user, params.id)
    return {
      source: outing.isAgents ? 'AGENT' : 'LEGACY',
      scheduledTime: timeText(outing.scheduledFor),
      weather: weatherAt(outing.place),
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
      if (outing.place.energyCost > body.maxAcceptedCost) throw refuse(409, '价格有变化，请重新确认')
      user.purse.mustHold('energy', outing.place.energyCost)
      prepare(outing)
      return describe(outing, user)
    }),
  )

  /** Refuses the request if the user can't act now, and counts the turn otherwise. */
  function takeTurn(outing: Outing) {
    if (outing.status !== 'ACTIVE') throw refuse(409, '行程已经结束')
    if (outing.moments.some(({ readyAt }) => now() < readyAt)) throw refuse(409, '等这一刻结束再继续')
    if (outing.turns >= MAX_TURNS) throw refuse(409, '互动轮次已用完，请结束行程生成回忆')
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
      call.user.purse.mustHold('virtual', item.priceCoins)
      takeTurn(outing)
      call.user.purse.pay('virtual', item.priceCoins, `${REASON}小店「${item.name}」`)
      const action = '接过去，低头看了好一会儿。'
      const line = `${item.name}？给我的？谢谢你，我很喜欢。`
      addMoment(outing, { eventType: 'PURCHASE', item, scene: '', action, line })
      rememberDeed(state, call.user.id, outing.agent.id, { kind: 'gift', name: item.name, at: now() })
      return describe(outing, call.user)
    }),
  )
  post('/deziv/dates/sessions/:id/finish', requested, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const outing = find(user, params.id)
      if (outing.status !== 'ACTIVE') throw refuse(409, '行程已经结束')
      finish(outing)
      return describe(outing, user)
    }),
  )
  post('/deziv/dates/sessions/:id/abandon', ({ user, params }) => {
    const outing = find(user, params.id)
    if (LIVE.includes(outing.status))
      Object.assign(outing, { status: 'ABANDONED', nextAt: Number.POSITIVE_INFINITY, updatedAt: now() })
    return describe(outing, user)
  })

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
