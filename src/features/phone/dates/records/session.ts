/*
 * Reads a single date with its events, and separately its surroundings, and answers questions
 * about its state. readDateSession and readDateExperience build the records from JSON; the small
 * predicates then derive everything else from statuses, counts and events, without storing any
 * result. The pages combine them: for example, isDateMoving joins the pending events with the
 * statuses in which the user waits. Statuses and phases stay plain strings, so each lookup needs
 * an answer for unknown values.
 */
import { UnclearAnswerError } from '@/core/api'
import { fieldsOf } from '@/core/fields'
import {
  isAbsent,
  type JsonObject,
  readBool,
  readInt,
  readObjectList,
  readSideList,
  readText,
  readTextList,
  readTime,
} from '@/core/json'
import { requireId } from '@/core/requireId'
import { type DateWeather, NO_WEATHER, readWeather } from './home'
import { readAccent, readPart } from './parts'

/** One turn of a date: what the user says, what happens in the scene, and what the agent does and says. */
export interface DateEvent {
  /**
   * Other records refer to an event by this id: a purchase through eventId, and an outbox entry
   * through details.last.
   */
  readonly id: string
  readonly type: string
  readonly userContent: string
  readonly dialogue: string
  readonly actionText: string
  readonly sceneText: string
  /** Suggested answers for the user. */
  readonly choices: readonly string[]
  readonly status: string
}

export interface DateSession {
  readonly id: string
  readonly agentName: string
  readonly agentAvatarUrl: string
  readonly userName: string
  readonly userAvatarUrl: string
  readonly locationCode: string
  readonly locationName: string
  /**
   * Decides which view the page shows. An unknown value ends up in the event list, the default
   * case of DateBody.
   */
  readonly status: string
  readonly phase: string
  readonly invitationNote: string
  readonly invitationReply: string
  readonly energyCost: number
  /**
   * The header shows the mood meter only if this is true.
   */
  readonly isCharged: boolean
  readonly turnCount: number
  /** Below 1 there is no limit. */
  readonly maxTurns: number
  /**
   * Not limited to a range here. The meter in the header clamps it to 0 to 100 before showing it.
   */
  readonly moodScore: number
  readonly memoryTitle: string
  readonly memorySummary: string
  readonly highlight: string
  /** Oldest first. */
  readonly events: readonly DateEvent[]
}

/**
 * The Set drops repeated choices and keeps the order of first appearance. The input bar uses the
 * choice text as its React key, so duplicates would clash there.
 */
const readEvent = (object: JsonObject): DateEvent => {
  const of = fieldsOf(object)
  return {
    id: requireId(object.id),
    type: readText(of('eventType')),
    userContent: readText(of('userContent')),
    dialogue: readText(object.dialogue),
    actionText: readText(of('actionText')),
    sceneText: readText(of('sceneText')),
    choices: [...new Set(readTextList(object.choices))],
    status: readText(object.status),
  }
}

/**
 * Throws UnclearAnswerError if events are present but not an array, before any field is read.
 * Absent events are accepted, so a date without any can still be opened.
 */
export function readDateSession(object: JsonObject): DateSession {
  const of = fieldsOf(object)
  // with a malformed list, the conversation would look empty
  if (!isAbsent(object.events) && !Array.isArray(object.events))
    throw new UnclearAnswerError('数据格式异常，请稍后重试')
  return {
    id: requireId(object.id),
    agentName: readText(of('agentName'), '智能体'),
    agentAvatarUrl: readText(of('agentAvatarUrl')),
    userName: readText(of('userName'), '我'),
    userAvatarUrl: readText(of('userAvatarUrl')),
    locationCode: readText(of('locationCode')),
    locationName: readText(of('locationName'), '未知地点'),
    status: readText(object.status),
    phase: readText(object.phase),
    invitationNote: readText(of('invitationNote')),
    invitationReply: readText(of('invitationReply')),
    energyCost: readInt(of('energyCost')),
    isCharged: readBool(object.charged, 'strict'),
    turnCount: readInt(of('turnCount')),
    maxTurns: readInt(of('maxTurns'), 20),
    moodScore: readInt(of('moodScore'), 60),
    memoryTitle: readText(of('memoryTitle')),
    memorySummary: readText(of('memorySummary')),
    highlight: readText(object.highlight),
    events: readObjectList(object.events, readEvent),
  }
}

const STAGES: Readonly<Record<string, string>> = {
  INVITATION: '邀请已送达',
  READY: '等待出发',
  ARRIVAL: '刚刚抵达',
  ACTIVITY: '一起做点什么',
  MOMENT: '行程正好',
  LATE_DATE: '夜色渐深',
  FAREWELL: '准备告别',
  MEMORY: '留在回忆册',
}

/**
 * The default parameter covers a date that isn't loaded yet, when the header passes undefined.
 * Both that and an unknown phase give the general text.
 */
export const stageLabel = (phase = ''): string => STAGES[phase] ?? '城市中的一段行程'

/**
 * The header hides the actions button for these statuses. An unknown status counts as not ended,
 * so the button stays.
 */
export const isTerminalDate = ({ status }: DateSession) =>
  ['FINISHED', 'DECLINED', 'ABANDONED', 'FAILED'].includes(status)

/** All events except the invitation, which is shown elsewhere. */
export const momentsOf = ({ events }: DateSession) => events.filter(({ type }) => type !== 'INVITATION')

export const isEventPending = ({ status }: DateEvent) => ['PENDING', 'PROCESSING'].includes(status)
/**
 * Looks at all events, including the invitation that momentsOf leaves out. A pending invitation
 * event therefore also blocks the input and keeps isDateMoving true.
 */
export const hasPendingEvent = ({ events }: DateSession) => events.some(isEventPending)

/** Whether the user waits for the agent's answer to the invitation, or for the scene. */
export const isDateAwaited = ({ status }: Pick<DateSession, 'status'>) => ['INVITING', 'PREPARING'].includes(status)

/** True while the service is about to change the date by itself. Then it must be loaded again and again. */
export const isDateMoving = (date: DateSession) => hasPendingEvent(date) || isDateAwaited(date)

/**
 * With a limit of 20, 19 turns give false and 20 give true. A limit of 0 gives false for any
 * count, which is why maxTurns is tested first.
 */
export const hasUsedTurns = ({ turnCount, maxTurns }: DateSession) => maxTurns > 0 && turnCount >= maxTurns

/** The newest suggested answers. */
export const latestChoices = ({ events }: DateSession): readonly string[] =>
  events.findLast(({ status, choices }) => status === 'READY' && choices.length > 0)?.choices ?? []

export interface DateShopItem {
  readonly code: string
  readonly name: string
  readonly description: string
  /** In virtual coins. */
  readonly price: number
  readonly accent: string
}

export interface DatePurchase {
  readonly id: string
  /** The event that the purchase has caused. */
  readonly eventId: string
  readonly itemCode: string
  readonly itemName: string
  readonly itemDescription: string
  readonly price: number
}

/** The surroundings of a date: its time, weather and shop. */
export interface DateExperience {
  /** True if the agent has suggested the date. */
  readonly isAgents: boolean
  /**
   * Undefined if the date has no readable time.
   */
  readonly scheduledTime: Date | undefined
  readonly weather: DateWeather
  readonly walletBalance: number
  readonly shopItems: readonly DateShopItem[]
  readonly purchases: readonly DatePurchase[]
}

/**
 * The code is required because the shop uses it as the key of the item and to choose its icon. The
 * price comes from priceCoins.
 */
const readShopItem = (object: JsonObject): DateShopItem => {
  const of = fieldsOf(object)
  return {
    code: requireId(object.code),
    name: readText(object.name),
    description: readText(object.description),
    price: readInt(of('priceCoins')),
    accent: readAccent(of('accentHex'), '#f1c86c'),
  }
}

/**
 * Only the purchase's own id is required. A purchase whose eventId matches no event is kept in the
 * record, but the event list won't show it.
 */
const readPurchase = (object: JsonObject): DatePurchase => {
  const of = fieldsOf(object)
  return {
    id: requireId(object.id),
    eventId: readText(of('eventId')),
    itemCode: readText(of('itemCode')),
    itemName: readText(of('itemName')),
    itemDescription: readText(of('itemDescription')),
    price: readInt(of('priceCoins')),
  }
}

/**
 * Only the exact source 'AGENT' makes isAgents true; a missing or different source gives false.
 * The shop and the purchases are read as side lists, and missing weather becomes NO_WEATHER.
 */
export function readDateExperience(object: JsonObject): DateExperience {
  const of = fieldsOf(object)
  return {
    isAgents: readText(object.source) === 'AGENT',
    scheduledTime: readTime(of('scheduledTime')),
    weather: readPart(object.weather, readWeather, NO_WEATHER),
    walletBalance: readInt(of('walletBalance')),
    shopItems: readSideList(of('shopItems'), readShopItem),
    purchases: readSideList(object.purchases, readPurchase),
  }
}
