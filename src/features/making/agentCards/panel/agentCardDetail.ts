import {
  asJsonObject,
  isAbsent,
  type JsonObject,
  readBool,
  readInt,
  readObjectList,
  readOptionalInt,
  readText,
} from '@/core/json'
import { normalizeCardType } from '@/shared/records/kinds'

export interface CardCastMember {
  readonly agentId: string
  readonly name: string
  readonly sex: string
  readonly avatarUrl: string
  readonly introduction: string
}

/** The rules of a game, as far as players may know them. */
export interface CardGameConfig {
  readonly stats: readonly { name: string; initial: number; failAtMin: boolean }[]
  readonly maxRounds: number
  readonly unlimitedRounds: boolean
  /** What one round is called: "回合", "天" … */
  readonly roundUnit: string
  readonly eventRate: string
  readonly endings: readonly { kind: string; title: string }[]
  readonly hiddenEndingCount: number
}

/** The details that are shown on a card's page, with the user's progress. */
export interface AgentCardDetail {
  readonly cardType: 'GROUP' | 'GAME' | 'LIVE'
  /** The role that the user plays. */
  readonly playerRole: string
  readonly cast: readonly CardCastMember[]
  readonly game: CardGameConfig | undefined
  readonly hasSave: boolean
  /** The round that the last game has reached, if the service sends it. */
  readonly round: number | undefined
  readonly ended: boolean
  readonly endingTitle: string
}

const readCastMember = (object: JsonObject): CardCastMember => ({
  agentId: readText(object.model_id),
  name: readText(object.name),
  sex: readText(object.sex),
  avatarUrl: readText(object.avatar_url),
  introduction: readText(object.introduction),
})

const readGame = (game: JsonObject): CardGameConfig => ({
  stats: readObjectList(game.stats, (stat) => ({
    name: readText(stat.name),
    initial: readInt(stat.initial),
    failAtMin: readBool(stat.fail_at_min),
  })),
  maxRounds: readInt(game.max_rounds, 1),
  unlimitedRounds: readBool(game.unlimited_rounds) || isAbsent(game.max_rounds),
  roundUnit: readText(game.round_unit, '回合'),
  eventRate: readText(game.event_rate),
  endings: readObjectList(game.endings, ({ kind, title }) => ({ kind: readText(kind), title: readText(title) })),
  hiddenEndingCount: readInt(game.hidden_ending_count),
})

export function readAgentCardDetail(data: JsonObject): AgentCardDetail {
  const game = asJsonObject(data.game) ?? {}
  const progress = asJsonObject(data.progress)
  return {
    cardType: normalizeCardType(data.card_type) ?? 'GROUP',
    playerRole: readText(data.player_role),
    cast: readObjectList(data.cast, readCastMember),
    game: Object.keys(game).length > 0 ? readGame(game) : undefined,
    hasSave: readBool(data.has_save),
    round: readOptionalInt(progress?.round),
    ended: readBool(progress?.ended),
    endingTitle: readText(progress?.ending_title),
  }
}

const ENDING_KINDS: Record<string, string> = { GOOD: '好结局', BAD: '坏结局', HIDDEN: '隐藏结局' }
const EVENT_RATES: Record<string, string> = { LOW: '偶尔', HIGH: '频繁' }

/** For example "共 12 回合 · 随机事件适中". */
export function describeRounds({ unlimitedRounds, maxRounds, roundUnit, eventRate }: CardGameConfig): string {
  const rounds = unlimitedRounds ? `不限${roundUnit}数` : `共 ${maxRounds} ${roundUnit}`
  return `${rounds} · 随机事件${EVENT_RATES[eventRate] ?? '适中'}`
}

export function describeEndings({ endings, hiddenEndingCount }: CardGameConfig): string {
  const known = endings.map(({ kind, title }) => `${title}（${ENDING_KINDS[kind] ?? '普通结局'}）`).join('、')
  return `结局：${known}${hiddenEndingCount > 0 ? `，还有 ${hiddenEndingCount} 个隐藏结局` : ''}`
}

/** Describes how far the last game has got. Undefined if there is none. */
export function describeProgress(card: AgentCardDetail): string | undefined {
  const { hasSave, ended, endingTitle, round, game } = card
  if (!hasSave) return undefined
  if (ended) return `上一局已经结束：${endingTitle || '已结算'}，可以再来一局`
  if (round === undefined) return '你有一局正在进行，可以接着聊'
  return `你上次玩到第 ${round} ${game?.roundUnit ?? '回合'}，可以接着玩`
}
