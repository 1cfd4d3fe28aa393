import { readTruthy, readUnlessNo } from '@/core/fields'
import { isAbsent, type JsonObject, parseWhole, readObjectList, readOptionalCutInt, textOf } from '@/core/json'

export type ServiceStatus = 'SMOOTH' | 'BUSY' | 'UNAVAILABLE'

/** A language model that can write the agent's replies. */
export interface ChatModel {
  readonly id: string
  readonly name: string
  /** Shown beside the name. */
  readonly providerLabel: string
  /** Energy for one reply, unless the model is billed by tokens. */
  readonly costPerMsg: number
  readonly chatPassCovered: boolean
  readonly thinkingSupported: boolean
  readonly enabled: boolean
  readonly serviceStatus: ServiceStatus
  /** Only for some users. `hasAccess` tells whether this user is one of them. */
  readonly exclusive: boolean
  readonly hasAccess: boolean
  readonly billingMode: 'TOKEN' | 'PER_REPLY'
  readonly longMemorySupported: boolean
  readonly inputPricePer1m?: number
  readonly outputPricePer1m?: number
  /** The percentage of requests that are answered. */
  readonly responseRate?: number
}

/** Ids of the models whose thinking can be turned on and off. */
export const THINKING_MODELS = ['1', '4']

function readPrice(object: JsonObject, camel: string, snake: string): number | undefined {
  const perMillion = readOptionalCutInt(object[`${camel}1m`] ?? object[`${snake}1m`])
  if (perMillion !== undefined && perMillion >= 0) return perMillion
  const value = object[`${camel}1k`] ?? object[`${snake}1k`]
  const text = textOf(value).trim()
  const perThousand = text === '' ? Number.NaN : Number(text)
  return Number.isFinite(perThousand) && perThousand >= 0 ? Math.round(perThousand * 1000) : undefined
}

function readStatus(object: JsonObject): ServiceStatus {
  if (!('serviceStatus' in object || 'service_status' in object)) return 'SMOOTH'
  const status = textOf(object.serviceStatus ?? object.service_status)
    .trim()
    .toUpperCase()
  return status === 'SMOOTH' || status === 'BUSY' ? status : 'UNAVAILABLE'
}

function readThinking(object: JsonObject): boolean {
  if (!THINKING_MODELS.includes(textOf(object.id))) return false
  const value = object.thinkingSupported ?? object.thinking_supported
  if (isAbsent(value)) return true
  return typeof value === 'string' ? ['true', '1'].includes(value.trim().toLowerCase()) : readTruthy(value)
}

export function parseChatModel(object: JsonObject): ChatModel {
  const enabledKey = ['enabled', 'isEnabled', 'is_enabled'].find((key) => key in object)
  const rate = readOptionalCutInt(object.responseRate ?? object.response_rate)
  return {
    id: textOf(object.id),
    name: textOf(object.name ?? object.title),
    // "dcription" is how the service spells it.
    providerLabel: textOf(object.provider ?? object.tag ?? object.dcription),
    costPerMsg: readOptionalCutInt(object.cost_per_msg ?? object.price) ?? 1,
    chatPassCovered: readUnlessNo(object.chatPassCovered ?? object.chat_pass_covered),
    thinkingSupported: readThinking(object),
    enabled: enabledKey === undefined || readTruthy(object[enabledKey]),
    serviceStatus: readStatus(object),
    exclusive:
      textOf(object.accessScope ?? object.access_scope)
        .trim()
        .toUpperCase() === 'EXCLUSIVE',
    hasAccess: readUnlessNo(object.hasAccess ?? object.has_access),
    billingMode: textOf(object.billingMode ?? object.billing_mode).toUpperCase() === 'TOKEN' ? 'TOKEN' : 'PER_REPLY',
    longMemorySupported: (object.longMemorySupported ?? object.long_memory_supported) === true,
    inputPricePer1m: readPrice(object, 'inputPricePer', 'input_price_per_'),
    outputPricePer1m: readPrice(object, 'outputPricePer', 'output_price_per_'),
    responseRate: rate !== undefined && rate >= 0 && rate <= 100 ? rate : undefined,
  }
}

export const isModelAvailable = ({ enabled, serviceStatus }: ChatModel): boolean =>
  enabled && serviceStatus !== 'UNAVAILABLE'

const isModelUsable = (model: ChatModel): boolean => isModelAvailable(model) && model.hasAccess

/** The models that can answer now, in the service's order. */
export function parseChatModelList(data: unknown): readonly ChatModel[] {
  if (!Array.isArray(data)) throw new Error('模型列表格式错误')
  const listed = readObjectList(data, parseChatModel)
  if (data.length > 0 && listed.length === 0) throw new Error('模型列表内容格式错误')
  const models = new Map<string, ChatModel>()
  // Requests need the id as a number.
  for (const model of listed)
    if (parseWhole(model.id) !== undefined && isModelAvailable(model) && !models.has(model.id))
      models.set(model.id, model)
  return [...models.values()]
}

/** Returns the selected id if that model can be used, or else the first usable one. Empty if there is none. */
export function chooseModel(models: readonly ChatModel[], selectedId: string): string {
  const usable = models.filter(isModelUsable)
  return (usable.find(({ id }) => id === selectedId) ?? usable[0])?.id ?? ''
}
