import { fieldsOf } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, parseWhole, readObjectList, textOf } from '@/core/json'
import { type DisplayRule, parseDisplayRules } from '@/shared/displayRules'

/** A shared command: a button in an agent's chat that sends a prompt. */
export interface MarketCommand {
  readonly id: string
  readonly authorId: string
  readonly title: string
  readonly description: string
  readonly commandName: string
  readonly commandDesc: string
  /** Empty if the service withholds it. */
  readonly commandPrompt: string
  /** In energy; 0 is free. */
  readonly price: number
  readonly salesCount: number
  readonly authorName: string
  readonly authorAvatar: string
  readonly owned: boolean
  readonly review: 'waiting' | 'approved' | 'rejected'
  readonly reviewNote: string
  readonly displayRules: readonly DisplayRule[]
  /** Visible to everybody on the market. */
  readonly listed: boolean
  /** The prompt is only shown to users who have the command. */
  readonly promptLocked: boolean
}

/** The limits for an agent's commands, in UTF-16 units. */
export const COMMAND_LIMITS = { name: 10, description: 50, prompt: 2000 } as const

const pick = (object: JsonObject, name: string): unknown => fieldsOf(object)(name)

const readWholeNumber = (value: unknown, fallback: number) =>
  isAbsent(value) ? fallback : (parseWhole(textOf(value)) ?? 0)

/** The rules come as a list or as its JSON text. */
function readRules(value: unknown): DisplayRule[] {
  try {
    return parseDisplayRules(typeof value === 'string' ? JSON.parse(value) : value)
  } catch {
    return []
  }
}

export function parseMarketCommand(data: unknown): MarketCommand {
  const object = asJsonObject(data) ?? {}
  const text = (name: string) => textOf(pick(object, name))
  const review = readWholeNumber(pick(object, 'reviewStatus'), 1)
  return {
    id: text('id'),
    authorId: text('authorId'),
    title: text('title'),
    description: text('description'),
    commandName: text('commandName'),
    commandDesc: text('commandDesc'),
    commandPrompt: text('commandPrompt'),
    price: readWholeNumber(object.price, 0),
    salesCount: readWholeNumber(pick(object, 'salesCount'), 0),
    authorName: text('authorName'),
    authorAvatar: text('authorAvatar'),
    owned: object.owned === true || object.owned === 1,
    review: review === 1 ? 'approved' : review === 0 ? 'waiting' : 'rejected',
    reviewNote: text('reviewNote'),
    displayRules: readRules(pick(object, 'displayRegex')),
    listed: readWholeNumber(object.status, 1) === 1,
    promptLocked: object.promptLocked === true || object.prompt_locked === true,
  }
}

export const parseMarketCommands = (data: unknown): MarketCommand[] => readObjectList(data, parseMarketCommand)

/** Trims a text and cuts it to `limit` UTF-16 units, but never through the middle of a character. */
export function truncateToUnits(text: string, limit: number): string {
  const trimmed = text.trim()
  if (trimmed.length <= limit) return trimmed
  const isSplit = /[\ud800-\udbff]/.test(trimmed[limit - 1] ?? '') && /[\udc00-\udfff]/.test(trimmed[limit] ?? '')
  return trimmed.slice(0, isSplit ? limit - 1 : limit)
}

/** Fits a shared command into the limits for an agent's commands. */
export function buildImportDraft({ commandName, commandDesc, commandPrompt }: MarketCommand) {
  const name = truncateToUnits(commandName, COMMAND_LIMITS.name)
  const description = truncateToUnits(commandDesc, COMMAND_LIMITS.description)
  return {
    name,
    description,
    prompt: truncateToUnits(commandPrompt, COMMAND_LIMITS.prompt),
    nameWasCut: name !== commandName.trim(),
    descWasCut: description !== commandDesc.trim(),
  }
}
