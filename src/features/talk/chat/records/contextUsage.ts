import { type JsonObject, readBool, readObjectList, readOptionalCutInt, readOptionalRawText, textOf } from '@/core/json'

/** A part of the context that is sent to the model, such as the agent's setting or the chat history. */
export interface ContextSection {
  readonly key: string
  readonly tokens: number
}

/** The service's estimate of the context and the cost of the next reply. */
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
  /** The chat is billed by tokens, but the selected model has no price for them. */
  readonly modelUnsupported: boolean
  /** The next reply is free because of a pass or a limited-time offer. */
  readonly costWaived: boolean
  readonly estimatedInputTokens?: number
  readonly estimatedOutputTokensMin?: number
  readonly estimatedOutputTokensMax?: number
  readonly nextCostMin?: number
  readonly nextCostMax?: number
  /** Energy for a million tokens. */
  readonly inputPricePer1m?: number
  readonly outputPricePer1m?: number
  readonly minCostPerReply?: number
  readonly contextWindowTokens?: number
  readonly historyComplete: boolean
  /** The user has limited the number of rounds that are sent. */
  readonly roundsLimited: boolean
  readonly maxRoundsFit?: number
  /** The cost by tokens is below the minimum cost of a reply. */
  readonly floorApplied: boolean
}

/** Newer answers of the service count tokens, older ones characters. */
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
