/*
 * Turns loosely typed JSON about dates into read-only records for a map page, its lobby and its
 * lists. readDateHome and readDateLobby are the entry points; they hand nested objects to the
 * smaller readers, which take camelCase fields through fieldsOf and pass defaults for missing text
 * and numbers. Ids and location codes go through requireId instead, because nothing can stand in
 * for them. The functions at the end turn statuses, weather and times into display text. Nothing
 * here keeps state, so the readers can be called in any order.
 */
import { fieldsOf } from '@/core/fields'
import { type JsonObject, readBool, readInt, readObjectList, readSideList, readText, readTime } from '@/core/json'
import { requireId } from '@/core/requireId'
import { formatClockTime, formatMonthDay } from '@/ui/text/times'
import { readAccent, readPart } from './parts'

export interface DateLocation {
  readonly code: string
  readonly name: string
  readonly subtitle: string
  /** Paid once, when a date there begins. */
  readonly energyCost: number
  /**
   * Normally "#rrggbb". readAccent keeps the last six digits, so "80ff8c78" becomes "#ff8c78". Two
   * defaults are involved: '#ff8c78' goes to readText for a missing value, and '#ff806f' replaces
   * text that isn't hexadecimal.
   */
  readonly accent: string
}

export interface DateFriend {
  readonly id: string
  readonly name: string
  readonly avatarUrl: string
}

/** One date in a list. */
export interface DateSessionSummary {
  readonly id: string
  readonly agentName: string
  readonly agentAvatarUrl: string
  readonly locationCode: string
  readonly locationName: string
  readonly status: string
  readonly memoryTitle: string
  readonly memorySummary: string
  readonly updateTime: Date | undefined
  readonly finishTime: Date | undefined
}

export interface DateMapHome {
  readonly locations: readonly DateLocation[]
  /** The agents that can be invited. */
  readonly friends: readonly DateFriend[]
  /** The date that hasn't ended yet. There can only be one. */
  readonly activeSession: DateSessionSummary | undefined
  readonly recentSessions: readonly DateSessionSummary[]
  readonly memories: readonly DateSessionSummary[]
  /**
   * Falls back to 20, the same default that readDateSession uses for a single date.
   */
  readonly maxTurns: number
}

const readLocation = (object: JsonObject): DateLocation => {
  const of = fieldsOf(object)
  return {
    code: requireId(object.code),
    name: readText(object.name, '未知地点'),
    subtitle: readText(object.subtitle),
    energyCost: readInt(of('energyCost'), 60),
    accent: readAccent(readText(of('accentHex'), '#ff8c78'), '#ff806f'),
  }
}

const readFriend = (object: JsonObject): DateFriend => {
  const of = fieldsOf(object)
  return {
    id: requireId(of('modelId')),
    name: readText(object.name, '未命名智能体'),
    avatarUrl: readText(of('avatarUrl')),
  }
}

/**
 * Shared by the active session, the recent sessions and the memories, so a change here affects all
 * three. The status is kept as plain text, which lets a status unknown to this code through to
 * tripStatusLabel.
 */
function readDateSummary(object: JsonObject): DateSessionSummary {
  const of = fieldsOf(object)
  return {
    id: requireId(object.id),
    agentName: readText(of('agentName'), '智能体'),
    agentAvatarUrl: readText(of('agentAvatarUrl')),
    locationCode: readText(of('locationCode')),
    locationName: readText(of('locationName'), '未知地点'),
    status: readText(object.status),
    memoryTitle: readText(of('memoryTitle')),
    memorySummary: readText(of('memorySummary')),
    updateTime: readTime(of('updateTime')),
    finishTime: readTime(of('finishTime')),
  }
}

/**
 * Locations and friends are read with readObjectList, the rest of the dates with readSideList. The
 * single active session is wrapped in a list of one so that it gets the same treatment; taking [0]
 * then yields undefined if nothing was kept.
 */
export function readDateHome(object: JsonObject): DateMapHome {
  const of = fieldsOf(object)
  return {
    locations: readObjectList(object.locations, readLocation),
    friends: readObjectList(object.friends, readFriend),
    // the map also works without these
    activeSession: readSideList([of('activeSession')], readDateSummary)[0],
    recentSessions: readSideList(of('recentSessions'), readDateSummary),
    memories: readSideList(object.memories, readDateSummary),
    maxTurns: readInt(of('maxTurns'), 20),
  }
}

export interface DateWeather {
  readonly name: string
  readonly temperature: number
  readonly description: string
  readonly iconKey: string
}

/**
 * Used by each reader here that has a weather part when that part isn't an object. It is one
 * shared object, so it must not be changed in place. weatherText turns it into "天气 0°".
 */
export const NO_WEATHER: DateWeather = { name: '天气', temperature: 0, description: '', iconKey: '' }

export const readWeather = (object: JsonObject): DateWeather => ({
  name: readText(object.name, '天气'),
  temperature: readInt(object.temperature),
  description: readText(object.description),
  iconKey: readText(fieldsOf(object)('iconKey')),
})

/**
 * Leaves out the description and the icon: a name of "晴" and a temperature of 21 give "晴 21°".
 */
export const weatherText = ({ name, temperature }: DateWeather) => `${name} ${temperature}°`

/** An agent's invitation that the user hasn't answered yet. */
export interface DateOffer {
  readonly id: string
  readonly agentName: string
  readonly agentAvatarUrl: string
  readonly locationName: string
  readonly invitationNote: string
  readonly weather: DateWeather
  readonly scheduledTime: Date | undefined
}

export interface DateSettings {
  /** True if agents may invite the user. */
  readonly isProactive: boolean
}

export const readDateSettings = (object: JsonObject): DateSettings => ({
  isProactive: readBool(fieldsOf(object)('proactiveEnabled'), 'strict'),
})

/** Loaded separately, because the map also works without it. */
export interface DateLobby {
  readonly weather: DateWeather
  readonly settings: DateSettings
  readonly pendingOffer: DateOffer | undefined
}

/**
 * An offer carries its own weather, read separately from that of the lobby around it. Unlike a
 * summary, it gets no placeholder for a missing place name.
 */
function readOffer(object: JsonObject): DateOffer {
  const of = fieldsOf(object)
  return {
    id: requireId(object.id),
    agentName: readText(of('agentName'), '智能体'),
    agentAvatarUrl: readText(of('agentAvatarUrl')),
    locationName: readText(of('locationName')),
    invitationNote: readText(of('invitationNote')),
    weather: readPart(object.weather, readWeather, NO_WEATHER),
    scheduledTime: readTime(of('scheduledTime')),
  }
}

/**
 * The incoming key is "setting", while the record says "settings". If that part is missing,
 * isProactive is false, so invitations count as not allowed.
 */
export const readDateLobby = (object: JsonObject): DateLobby => ({
  weather: readPart(object.weather, readWeather, NO_WEATHER),
  settings: readPart(object.setting, readDateSettings, { isProactive: false }),
  pendingOffer: readSideList([fieldsOf(object)('pendingOffer')], readOffer)[0],
})

const STATUS_LABELS: Readonly<Record<string, string>> = {
  INVITING: '等待回应',
  ACCEPTED: '等待出发',
  PREPARING: '准备场景',
  ACTIVE: '行程中',
  FINISHED: '已完成',
  DECLINED: '未赴约',
  ABANDONED: '已取消',
  FAILED: '未完成',
}

/**
 * A status without an entry in the table gets the neutral label '行程记录', so new statuses don't
 * break a list.
 */
export const tripStatusLabel = (status: string): string => STATUS_LABELS[status] ?? '行程记录'

/**
 * These four statuses and the four in isTerminalDate don't overlap. A status in neither list is
 * neither live nor terminal, so one check can't be replaced by negating the other.
 */
export const isLiveTripStatus = (status: string) => ['INVITING', 'ACCEPTED', 'PREPARING', 'ACTIVE'].includes(status)

/**
 * Gives an empty string if there is no time, so callers can use the result without checking first.
 */
export const formatTripTime = (time: Date | undefined): string =>
  time ? `${formatMonthDay(time)} ${formatClockTime(time)}` : ''
