import { readTruthy } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, readInt, readText } from '@/core/json'
import { type LiveRoomSettings, readLiveRoomSettings } from '@/features/making/agentCards'
import { type LuckyBag, readLuckyBag } from './luckyBag'
import { type LiveMessage, readLatestMessages } from './messages'

/** What the service says about a live room. */
export interface LiveRoomInfo extends LiveRoomSettings {
  readonly name: string
  readonly avatarUrl: string
  readonly backgroundUrl: string
  readonly authorId: string
  readonly topic: string
  readonly introduction: string
  readonly motto: string
  readonly openingRemarks: string
  /** The energy that a comment costs if the streamer answers it. */
  readonly replyEnergyCost: number
  /** The streamer may send lucky bags by itself, with up to `luckyBagMax` coins each. */
  readonly allowsLuckyBags: boolean
  readonly luckyBagMax: number
}

export const readLiveRoom = (data: JsonObject): LiveRoomInfo => ({
  ...readLiveRoomSettings(data),
  name: readText(data.name),
  avatarUrl: readText(data.avatar_url),
  backgroundUrl: readText(data.background_url) || readText(data.avatar_url),
  authorId: readText(data.author_id),
  topic: readText(data.live_topic),
  introduction: readText(data.introduction),
  motto: readText(data.motto),
  openingRemarks: readText(data.opening_remarks),
  replyEnergyCost: readInt(data.reply_energy_cost),
  allowsLuckyBags: data.allow_ai_lucky_bag === true,
  luckyBagMax: readInt(data.lucky_bag_max_coins),
})

export const NO_ROOM = readLiveRoom({})

/** What the service returns when the user enters a room. */
export interface LiveEntry {
  readonly room: LiveRoomInfo
  readonly onlineCount: number
  readonly likeTotal: number
  /** Whether the service can keep this visit anonymous. */
  readonly keepsAnonymous: boolean
  readonly messages: readonly LiveMessage[]
  readonly bag: LuckyBag | undefined
}

/** Services that know one of these settings also support anonymous visits, even if they don't say so. */
const NEWER_KEYS = ['auto_warmup', 'like_reply', 'accept_gifts', 'segment_energy_cost']

function readKeepsAnonymous(answer: JsonObject, room: JsonObject): boolean {
  const said = [
    answer.anonymous,
    room.anonymous,
    room.viewer_anonymous,
    asJsonObject(answer.me)?.anonymous,
    asJsonObject(answer.viewer)?.anonymous,
  ].find((value) => !isAbsent(value))
  return said === undefined ? NEWER_KEYS.some((key) => key in room) : readTruthy(said)
}

export function readLiveEntry(answer: JsonObject): LiveEntry {
  const room = asJsonObject(answer.room) ?? {}
  return {
    room: readLiveRoom(room),
    onlineCount: readInt(room.online_count),
    likeTotal: readInt(room.like_total),
    keepsAnonymous: readKeepsAnonymous(answer, room),
    messages: readLatestMessages(answer.barrages),
    bag: readLuckyBag(answer.lucky_bag),
  }
}
