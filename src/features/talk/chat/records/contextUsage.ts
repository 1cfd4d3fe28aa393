import { type JsonObject, readBool, readObjectList, readOptionalCutInt, readOptionalRawText, textOf } from '@/core/json'

/** One part of what the model reads before it answers, such as the agent's setting or what has been said. */
export interface ContextSection {
  readonly key: string
  readonly tokens: number
}

/** What the next reply will be made from, and what it will cost: the service's estimate. */
export interface ContextUsage {
  readonly sections: readonly ContextSection[]
  readonly catalogModelId?: number
  readonly totalTokens: number
  readonly historyRounds: number
  readonly historyRoundsLimit: number
  readonly longMemory: boolean
  readonly longMemoryRounds?: number
  readonly tokenBilled: boolean
  readonly billingReason?: string
  readonly agentForced: boolean
  /** Tokens are to be counted, yet the chosen model has no price for them. */
  readonly modelUnsupported: boolean
  /** The next reply is covered by a pass or a free time. */
  readonly costWaived: boolean
  readonly estimatedInputTokens?: number
  readonly estimatedOutputTokensMin?: number
  readonly estimatedOutputTokensMax?: number
  readonly nextCostMin?: number
  readonly nextCostMax?: number
  /** In thousandths of an energy for a thousand tokens. */
  readonly inputPricePer1m?: number
  readonly outputPricePer1m?: number
  readonly minCostPerReply?: number
  readonly contextWindowTokens?: number
  readonly historyComplete: boolean
  /** The user has set how many rounds are sent. */
  readonly roundsLimited: boolean
  readonly maxRoundsFit?: number
  /** By tokens it would cost less than the least price of a reply. */
  readonly floorApplied: boolean
}

/** The service's newer answers count tokens, its older ones characters. */
const readTokens = (tokens: unknown, characters: unknown): number => readOptionalCutInt(tokens ?? characters) ?? 0

function readPrice(perMillion: unknown, perThousand: unknown): number | undefined {
  const text = textOf(perThousand).trim()
  const price = text === '' ? Number.NaN : Number(text)
  return readOptionalCutInt(perMillion) ?? (Number.isFinite(price) && price >= 0 ? Math.round(price * 1000) : undefined)
}

export function parseContextUsage(object: JsonObject): ContextUsage {
  const int = (key: string) => readOptionalCutInt(object[key]) ?? 0
  const optionalInt = (key: string) => readOptionalCutInt(object[key])
  const flag = (key: string) => readBool(object[key])
  return {
    sections: readObjectList(object.sections, (section) => ({
      key: textOf(section.key),
      tokens: readTokens(section.tokens, section.characters),
    })),
    catalogModelId: optionalInt('catalogModelId'),
    totalTokens: readTokens(object.totalTokens, object.totalCharacters),
    historyRounds: int('historyRounds'),
    historyRoundsLimit: int('historyRoundsLimit'),
    longMemory: flag('longMemory'),
    longMemoryRounds: optionalInt('longMemoryRounds'),
    tokenBilled: flag('tokenBilled'),
    billingReason: readOptionalRawText(object.billingReason),
    agentForced: flag('agentForced'),
    modelUnsupported: flag('modelUnsupported'),
    costWaived: flag('costWaived'),
    estimatedInputTokens: optionalInt('estimatedInputTokens'),
    estimatedOutputTokensMin: optionalInt('estimatedOutputTokensMin'),
    estimatedOutputTokensMax: optionalInt('estimatedOutputTokensMax'),
    nextCostMin: optionalInt('nextCostMin'),
    nextCostMax: optionalInt('nextCostMax'),
    inputPricePer1m: readPrice(object.inputPricePer1m, object.inputPricePer1k),
    outputPricePer1m: readPrice(object.outputPricePer1m, object.outputPricePer1k),
    minCostPerReply: optionalInt('minCostPerReply'),
    contextWindowTokens: optionalInt('contextWindowTokens'),
    historyComplete: flag('historyComplete'),
    roundsLimited: flag('roundsLimited'),
    maxRoundsFit: optionalInt('maxRoundsFit'),
    floorApplied: flag('floorApplied'),
  }
}
