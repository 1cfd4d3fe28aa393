import { asJsonObject, isAbsent, type JsonObject, readObjectList, readText, textOf } from '@/core/json'

/** How agents write in the messenger. */
export interface ReplyStyle {
  /** Agents add their actions and thoughts in brackets. */
  readonly bracketNarrationEnabled: boolean
  /** Agents can send voice messages. */
  readonly agentVoiceEnabled: boolean
}

/** True unless the value clearly says no. */
function readFlag(value: unknown): boolean {
  if (isAbsent(value)) return true
  return typeof value === 'number' ? value !== 0 : textOf(value).trim().toLowerCase() !== 'false'
}

export function readReplyStyle(data: unknown): ReplyStyle {
  const style = asJsonObject(data)
  return {
    bracketNarrationEnabled: readFlag(style?.bracketNarrationEnabled),
    agentVoiceEnabled: readFlag(style?.agentVoiceEnabled),
  }
}

/** The models that can write the agents' replies. */
export const replyModels = {
  DEEPSEEK_V4: { name: '小D', description: '稳定、快速，适合日常聊天' },
  GEMINI: { name: '双子星', description: '细腻表达与复杂语境理解' },
}
export type ReplyModel = keyof typeof replyModels

export interface ModelSettings {
  readonly models: readonly ReplyModel[]
  /** `selected` is the user's choice, `effective` is the model that answers at the moment. */
  readonly selected: string
  readonly effective: string
}

const isKnown = (id: string): id is ReplyModel => Object.hasOwn(replyModels, id)

export function readModelSettings(data: JsonObject): ModelSettings {
  const selected = readText(data.selectedModel ?? data.selected_model, 'DEEPSEEK_V4')
  return {
    models: readObjectList(data.availableModels ?? data.available_models, ({ id }) => readText(id)).filter(isKnown),
    selected,
    effective: readText(data.effectiveModel ?? data.effective_model, selected),
  }
}
