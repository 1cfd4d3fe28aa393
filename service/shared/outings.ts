import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Occasion } from '../words/answers'
import { dropActs } from '../words/sentences'
import { speakerOf } from '../words/speaker'
import { readOccasion } from '../words/understand'
import { growCloser } from '../world/intimacy'
import type { World } from '../world/makeWorld'
import type { Agent, Person } from '../world/records'
import {
  ANSWERS,
  ANSWERS_TO_GREETING,
  ANSWERS_TO_QUESTION,
  DATE_ACTS,
  type DATE_GOODS,
  DATE_PLACES,
  DATE_SCENES,
  type DatePlace,
  PARTING_ACTS,
} from '../world/sampleDates'
import { agentWords } from './agentWords'
import { rememberDeed } from './deeds'
import { oneFor } from './oneFor'
import { dropNarration } from './replyStyles'

interface Moment {
  readonly id: string
  readonly eventType: string
  readonly userContent?: string
  readonly scene?: string
  readonly action?: string
  readonly line: string
  readonly choices: readonly string[]
  /** Until then the text is still being written. */
  readonly readyAt: number
  readonly item?: (typeof DATE_GOODS)[number]
}

export interface Outing {
  readonly id: string
  readonly userId: string
  readonly agent: Agent
  readonly place: DatePlace
  readonly note: string
  readonly isAgents: boolean
  readonly scheduledFor: number | undefined
  status: string
  /** When the service changes the status by itself. */
  nextAt: number
  isCharged: boolean
  turns: number
  readonly moments: Moment[]
  updatedAt: number
  finishedAt?: number
}

export const MAX_TURNS = 20
const [ANSWER_AFTER, SCENE_AFTER, LINE_AFTER] = [3000, 4000, 2500]
export const LIVE = ['INVITING', 'ACCEPTED', 'PREPARING', 'ACTIVE']
/** The reason in the ledger. */
export const REASON = '赴约'

/** During a date, agents answer these topics differently: they aren't at work, and already out with the user. */
const OUT_HERE: Partial<Record<Occasion, Occasion>> = { doing: 'strolls', outing: 'joins' }

/** "这是哪里？" asks about the place of the date. */
const ASKS_WHERE = /^(?:我们?(?:现在)?在|这[里儿]?是)(?:哪|什么地方)/

/** Summaries that fit every date, however short it was. */
const MEMORIES = [
  '说了几句话，重要的那一句留到了下次。',
  '待了一会儿，回去的路上还在想刚才说的话。',
  '没有做什么特别的事，这样就很好。',
]

/**
 * Returns the last thing that the agent has told about its life during the date. Its other lines may be evasive
 * answers, which aren't worth remembering.
 */
function findTold({ agent, moments }: Outing): string | undefined {
  const { life } = speakerOf(agent)
  return moments.flatMap(({ line }) => life.map(dropActs).filter((told) => told && line.includes(told))).at(-1)
}

const replyTo = ({ status, scheduledFor }: Outing): string | null => {
  if (status === 'INVITING') return null
  if (status === 'DECLINED') return '这次走不开，改天好吗？'
  return scheduledFor === undefined ? '好，这就出门。' : '好，到时候见。'
}

const outingsIn = oneFor<World, Outing[]>(() => [])

/** What a user has said on all dates. */
export const dateLines = (world: World, userId: string): string[] =>
  outingsIn(world)
    .filter((outing) => outing.userId === userId)
    .flatMap(({ moments }) => moments.map(({ userContent = '' }) => userContent))

/** The date that the two have agreed on, if it hasn't begun yet. */
export const dateAhead = (world: World, userId: string, agentId: string): Outing | undefined =>
  outingsIn(world).find(
    ({ status, ...one }) => status === 'ACCEPTED' && one.userId === userId && one.agent.id === agentId,
  )

export const timeText = (time: number | undefined) => (time === undefined ? null : writeChinaTime(time))

/** Manages dates. Their status changes as time passes, from the invitation to the memory. */
export function openOutings({ state, now }: Pick<Service, 'state' | 'now'>) {
  const outings = outingsIn(state)
  const speech = agentWords({ state, now })

  const placeOf = (code: string): DatePlace => {
    const place = DATE_PLACES.find((one) => one.code === code)
    if (!place) throw refuse(404, '地图上没有这个地方')
    return place
  }

  /** What the agent says: an answer to the user, a greeting or a farewell. */
  function answer({ userId, agent, place, moments }: Outing, { userContent, eventType }: Partial<Moment>): string {
    if (userContent && ASKS_WHERE.test(userContent)) return `${place.name}。`
    const user = state.people.get(userId)
    const talk = moments.flatMap(({ userContent: text = '', line }) => [
      { from: 'user', text },
      { from: agent.id, text: line },
    ])
    const met = eventType === 'ARRIVAL' ? 'meets' : eventType === 'FAREWELL' ? 'parts' : undefined
    const occasion = met ?? OUT_HERE[readOccasion(userContent ?? '') ?? 'nod']
    return user ? dropNarration(speech.say(user, agent, talk, { heard: userContent, occasion })) : ''
  }

  function addMoment(outing: Outing, fields: Partial<Moment> = {}) {
    const { moments, agent, place, userId } = outing
    const { length } = moments
    const line = fields.line ?? answer(outing, fields)
    if (fields.userContent) state.phone.noteSpoken(userId, agent.id, fields.userContent)
    const acts = fields.eventType === 'FAREWELL' ? PARTING_ACTS : DATE_ACTS
    moments.push({
      id: state.nextId(),
      eventType: 'MOMENT',
      scene: DATE_SCENES[place.code]?.[length],
      // dates with different friends shouldn't look alike
      action: acts[(length + Number(agent.id) + userId.length) % acts.length],
      choices:
        fields.eventType === 'ARRIVAL'
          ? ANSWERS_TO_GREETING
          : line.endsWith('？')
            ? ANSWERS_TO_QUESTION
            : (ANSWERS[length % ANSWERS.length] ?? []),
      readyAt: now() + LINE_AFTER,
      ...fields,
      line,
    })
    outing.updatedAt = now()
  }

  /** Changes the status if it is time for that. */
  function moveOn(outing: Outing, user: Person): Outing {
    if (now() < outing.nextAt) return outing
    outing.nextAt = Number.POSITIVE_INFINITY
    if (outing.status === 'INVITING') outing.status = outing.note.includes('#拒绝') ? 'DECLINED' : 'ACCEPTED'
    else if (outing.status === 'PREPARING' && outing.note.includes('#失败')) outing.status = 'FAILED'
    else if (outing.status === 'PREPARING') {
      const { energyCost, name } = outing.place
      // the user has spent the energy elsewhere while the scene was being made
      if (user.purse.energy < energyCost) outing.status = 'FAILED'
      else {
        outing.status = 'ACTIVE'
        outing.isCharged = true
        user.purse.pay('energy', energyCost, `${REASON}「${name}」`)
        // noted now, because the user may talk about the date in the messenger before it ends
        rememberDeed(state, user.id, outing.agent.id, { kind: 'date', name, at: now() })
        addMoment(outing, { eventType: 'ARRIVAL', readyAt: now() })
      }
    } else if (outing.status === 'ACTIVE') {
      outing.status = 'FINISHED'
      outing.finishedAt = now()
      const friend = state.phone.friendsOf(user.id).find(({ agent }) => agent === outing.agent)
      if (friend) growCloser(friend, '赴约', 60, now())
    }
    outing.updatedAt = now()
    return outing
  }
  const outingsOf = (user: Person) =>
    outings.filter(({ userId }) => userId === user.id).map((outing) => moveOn(outing, user))
  function find(user: Person, id: string | undefined): Outing {
    const outing = outingsOf(user).find((one) => one.id === id)
    if (!outing) throw refuse(404, '行程不存在')
    return outing
  }

  const describeAgent = (agent: Agent, userId: string) => ({
    modelId: agent.id,
    agentName: state.phone.nameFor(userId, agent),
    agentAvatarUrl: agent.avatarUrl,
  })
  /** Consecutive dates get different summaries. */
  const summaryOf = (outing: Outing) =>
    `和${state.phone.nameFor(outing.userId, outing.agent)}${MEMORIES[(outings.length - outings.indexOf(outing)) % MEMORIES.length]}`
  const memoryOf = (outing: Outing) =>
    outing.status === 'FINISHED'
      ? { memoryTitle: `去${outing.place.name}的那天`, memorySummary: summaryOf(outing) }
      : { memoryTitle: null, memorySummary: null }

  const summarize = (outing: Outing) => ({
    id: outing.id,
    ...describeAgent(outing.agent, outing.userId),
    locationCode: outing.place.code,
    locationName: outing.place.name,
    status: outing.status,
    ...memoryOf(outing),
    updateTime: timeText(outing.updatedAt),
    finishTime: timeText(outing.finishedAt),
  })

  function describeMoment(moment: Moment) {
    const { id, eventType, userContent, scene, action, line, choices, readyAt } = moment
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

  const PHASES: Record<string, string> = {
    ACCEPTED: 'READY',
    PREPARING: 'READY',
    FINISHED: 'MEMORY',
    DECLINED: 'ENDED',
    ABANDONED: 'ENDED',
    FAILED: 'ENDED',
  }
  const phaseOf = ({ status, turns, isCharged }: Outing) =>
    PHASES[status] ??
    (!isCharged ? 'INVITATION' : turns === 0 ? 'ARRIVAL' : turns < 4 ? 'ACTIVITY' : turns < 12 ? 'MOMENT' : 'LATE_DATE')

  const describe = (outing: Outing, user: Person) => ({
    ...summarize(outing),
    userName: user.name,
    userAvatarUrl: user.avatarUrl,
    phase: phaseOf(outing),
    invitationNote: outing.note || null,
    invitationReply: replyTo(outing),
    energyCost: outing.place.energyCost,
    charged: outing.isCharged,
    turnCount: outing.turns,
    maxTurns: MAX_TURNS,
    moodScore: 60 + outing.turns * 3,
    highlight: outing.status === 'FINISHED' ? (findTold(outing) ?? null) : null,
    events: outing.moments.map(describeMoment),
  })

  function begin(user: Person, agent: Agent, place: DatePlace, fields: Partial<Outing> = {}): Outing {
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
    outings.unshift(outing)
    return outing
  }

  return {
    placeOf,
    outingsOf,
    find,
    begin,
    addMoment,
    describeAgent,
    summarize,
    describe,
    /** Begins to make the scene. The user pays when it is ready. */
    prepare: (outing: Outing) =>
      void Object.assign(outing, { status: 'PREPARING', nextAt: now() + SCENE_AFTER, updatedAt: now() }),
    /** Ends the date after the agent's last words. */
    finish(outing: Outing) {
      addMoment(outing, { eventType: 'FAREWELL', choices: [] })
      outing.nextAt = now() + LINE_AFTER
    },
  }
}
