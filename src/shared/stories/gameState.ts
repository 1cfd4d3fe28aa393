import {
  asJsonObject,
  isAbsent,
  type JsonObject,
  readBool,
  readInt,
  readObjectList,
  readOptionalText,
  readText,
} from '@/core/json'

/** A number that a game counts, such as health. */
export interface GameStat {
  readonly key: string
  readonly name: string
  readonly value: number
  readonly min: number
  readonly max: number
  readonly description: string
  /** The game is lost when the value reaches `min`. */
  readonly failAtMin: boolean
}

export interface GameStatChange {
  readonly key: string
  readonly name: string
  readonly delta: number
  readonly reason: string
}

/** A random event in a round, unlike the events of a stream. */
export interface GameEvent {
  readonly title: string
  readonly text: string
}

/** The current state of a game. */
export interface StoryGameState {
  /** The number of rounds played. */
  readonly round: number
  readonly maxRounds: number
  readonly unlimitedRounds: boolean
  readonly roundUnit: string
  readonly stats: readonly GameStat[]
  readonly statChanges: readonly GameStatChange[]
  readonly event: GameEvent | undefined
  /** The game is over, but the user hasn't opened the ending yet. */
  readonly finaleDue: boolean
  readonly finaleReason: string | undefined
  readonly canFinishEarly: boolean
  readonly ended: boolean
}

const MOST_ROUNDS = 1000

const isYes = (value: unknown) => readBool(typeof value === 'string' ? value.trim() : value)

const readStat = (object: JsonObject): GameStat => ({
  key: readText(object.key),
  name: readText(object.name),
  value: readInt(object.value),
  min: readInt(object.min),
  max: readInt(object.max, 100),
  description: readText(object.desc),
  failAtMin: isYes(object.fail_at_min),
})

const readStatChange = (object: JsonObject): GameStatChange => ({
  key: readText(object.key),
  name: readText(object.name),
  delta: readInt(object.delta),
  reason: readText(object.reason),
})

function readGameEvent(value: unknown): GameEvent | undefined {
  const title = readText(asJsonObject(value)?.title)
  return title ? { title, text: readText(asJsonObject(value)?.text) } : undefined
}

/** Returns undefined if the save isn't a game. */
export function readStoryGameState(value: unknown): StoryGameState | undefined {
  const game = asJsonObject(value)
  if (!game || !Array.isArray(game.stats)) return undefined
  return {
    round: readInt(game.round),
    maxRounds: Math.min(Math.max(readInt(game.max_rounds, 1), 1), MOST_ROUNDS),
    unlimitedRounds: isYes(game.unlimited_rounds) || isAbsent(game.max_rounds),
    roundUnit: readText(game.round_unit, '回合'),
    stats: readObjectList(game.stats, readStat),
    statChanges: readObjectList(game.stat_changes, readStatChange),
    event: readGameEvent(game.event),
    finaleDue: isYes(game.finale_due),
    finaleReason: readOptionalText(game.finale_reason),
    canFinishEarly: isYes(game.can_finish_early),
    ended: isYes(game.ended),
  }
}
