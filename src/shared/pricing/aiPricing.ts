/*
 * Turns an untyped price list into a complete `AiPricing` and computes the price of speech from
 * it. The parser reads the fields one by one, so a bad value affects little more than itself, and
 * then enforces the relations between fields. The fallback comes from the same parser with an
 * empty object, so the defaults are written down only once. Changing the free turns makes a copy
 * and leaves the given prices as they were.
 */
import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, readPositiveInt, textOf } from '@/core/json'

/** The prices of AI features, in energy, and which of them are available. */
export interface AiPricing {
  /** The price of a set of suggestions, and its price before the discount. */
  readonly generationCost: number
  /**
   * Never below `generationCost`: 5 and 3 are read as 5 and 5, so a discount can't look like a
   * surcharge.
   */
  readonly generationOriginalCost: number
  readonly generationDiscountEnabled: boolean
  readonly generationDisplayModel: string
  readonly regenerationDisplayModel: string
  readonly inspirationDisplayModel: string
  /** The price of a reply is multiplied by this if the model thinks first. */
  readonly thinkingMultiplier: number
  readonly phoneInspectionEnabled: boolean
  /**
   * Unlike `phoneInspectionEnabled`, this is false if the source doesn't mention it.
   */
  readonly phoneInspectionFreeAvailable: boolean
  readonly phoneInspectionCost: number
  readonly impressionEnabled: boolean
  readonly impressionFreeAvailable: boolean
  readonly impressionCost: number
  readonly diaryEnabled: boolean
  readonly diaryFreeAvailable: boolean
  readonly diaryCost: number
  readonly conversationStoryEnabled: boolean
  readonly conversationStoryFreeAvailable: boolean
  readonly conversationStoryCost: number
  readonly simSingleTurnCost: number
  readonly simGroupReplyCost: number
  readonly imageGenerationCost: number
  /** Speech costs `ttsBaseCost`, and 1 more for each `ttsBillingUnitCharacters` characters. */
  readonly ttsBaseCost: number
  /**
   * Must not be 0, because `speechPrice` divides by it.
   */
  readonly ttsBillingUnitCharacters: number
  readonly longMemoryMinRounds: number
  readonly longMemoryMaxRounds: number
  /**
   * Lies between the minimum and the maximum after parsing, both included.
   */
  readonly longMemoryDefaultRounds: number
  /**
   * Entries whose `catalogModelId` isn't above 0 are left out.
   */
  readonly longMemoryModels: readonly LongMemoryModel[]
}

export interface LongMemoryModel {
  readonly catalogModelId: number
  readonly minCostPerReply: number
  /**
   * This and `staticMaxRounds` are 0 if the source leaves them out.
   */
  readonly contextWindowTokens: number
  readonly staticMaxRounds: number
}

const GENERATION_MODEL = '灵感 / 重说模型'

/** Returns the default for an unusual name, because the name is shown beside a price. */
function readDisplayModelName(value: unknown, fallback: string): string {
  const name = textOf(value).trim()
  // Measured after trimming: 64 characters pass, 65 give the fallback.
  if (name.length > 64) return fallback
  // The pattern allows only ASCII characters, so the Chinese name needs its own comparison. An
  // empty name fails both and gives the fallback.
  return /^[A-Za-z0-9._+ /-]+$/.test(name) || name === GENERATION_MODEL ? name : fallback
}

/**
 * If the limits contradict each other, `least` wins: 5 between 10 and 3 gives 10.
 */
export const clampNumber = (value: number, least: number, most: number): number =>
  Math.min(Math.max(value, least), Math.max(least, most))

function parseLongMemoryModel(object: JsonObject): LongMemoryModel {
  return {
    catalogModelId: readInt(object.catalogModelId),
    minCostPerReply: readPositiveInt(object.minCostPerReply, 1),
    contextWindowTokens: readInt(object.contextWindowTokens),
    staticMaxRounds: readInt(object.staticMaxRounds),
  }
}

/** Never throws. A price that can't be read gets its default. */
export function parseAiPricing(source: unknown): AiPricing {
  // A source that isn't an object counts as an empty one, which gives the default for every field.
  const object = asJsonObject(source) ?? {}
  const cost = (key: string, usual: number) => readPositiveInt(object[key], usual)
  // "TRUE " with its trailing space is read as true, but "yes" as false.
  const flag = (key: string) => readBool(object[key], 'trimmed')
  // Looks for the key, not the value: a feature that the source doesn't mention is open, while one
  // that is null is closed.
  const isOpen = (key: string) => !(key in object) || flag(key)
  const generationCost = cost('generationCost', 1)
  const least = cost('longMemoryMinRounds', 25)
  // Raised to `least` before the default is clamped, so that the range is never empty.
  const most = Math.max(cost('longMemoryMaxRounds', 100), least)
  return {
    generationCost,
    generationOriginalCost: Math.max(cost('generationOriginalCost', 2), generationCost),
    generationDiscountEnabled: flag('generationDiscountEnabled'),
    generationDisplayModel: readDisplayModelName(object.generationDisplayModel, GENERATION_MODEL),
    regenerationDisplayModel: readDisplayModelName(object.regenerationDisplayModel, '重说模型'),
    inspirationDisplayModel: readDisplayModelName(object.inspirationDisplayModel, '灵感模型'),
    thinkingMultiplier: Math.max(cost('thinkingMultiplier', 2), 2),
    phoneInspectionEnabled: isOpen('phoneInspectionEnabled'),
    phoneInspectionFreeAvailable: flag('phoneInspectionFreeAvailable'),
    phoneInspectionCost: cost('phoneInspectionCost', 100),
    impressionEnabled: isOpen('impressionEnabled'),
    impressionFreeAvailable: flag('impressionFreeAvailable'),
    impressionCost: cost('impressionCost', 100),
    diaryEnabled: isOpen('diaryEnabled'),
    diaryFreeAvailable: flag('diaryFreeAvailable'),
    diaryCost: cost('diaryCost', 100),
    conversationStoryEnabled: isOpen('conversationStoryEnabled'),
    conversationStoryFreeAvailable: flag('conversationStoryFreeAvailable'),
    conversationStoryCost: cost('conversationStoryCost', 100),
    simSingleTurnCost: cost('simSingleTurnCost', 2),
    simGroupReplyCost: cost('simGroupReplyCost', 1),
    imageGenerationCost: cost('imageGenerationCost', 20),
    ttsBaseCost: cost('ttsBaseCost', 1),
    ttsBillingUnitCharacters: cost('ttsBillingUnitCharacters', 5),
    longMemoryMinRounds: least,
    longMemoryMaxRounds: most,
    longMemoryDefaultRounds: clampNumber(cost('longMemoryDefaultRounds', 50), least, most),
    longMemoryModels: readObjectList(object.longMemoryModels, parseLongMemoryModel).filter(
      ({ catalogModelId }) => catalogModelId > 0,
    ),
  }
}

/**
 * Counts code points of the trimmed text, so an emoji made of a surrogate pair counts once. Only
 * full units cost extra: with a base of 1 and a unit of 5, 4 characters cost 1 and 12 cost 3.
 */
export const speechPrice = ({ ttsBaseCost, ttsBillingUnitCharacters }: AiPricing, text: string): number =>
  ttsBaseCost + Math.floor([...text.trim()].length / ttsBillingUnitCharacters)

/** Used until the prices have been loaded. */
export const fallbackPricing: AiPricing = { ...parseAiPricing({}), generationDiscountEnabled: true }

/**
 * Lets the type checker reject a call of `copyPricingWith` that tries to change a price.
 */
type FreeTurns = Pick<
  AiPricing,
  'phoneInspectionFreeAvailable' | 'impressionFreeAvailable' | 'diaryFreeAvailable' | 'conversationStoryFreeAvailable'
>

/** Changes the free turns, for example to give one back after its task has failed. */
export const copyPricingWith = (pricing: AiPricing, freeTurns: Partial<FreeTurns>): AiPricing => ({
  ...pricing,
  ...freeTurns,
})
