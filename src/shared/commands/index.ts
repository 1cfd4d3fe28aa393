import { type JsonObject, parseWhole, readObjectList, textOf } from '@/core/json'

/** A button that an agent's author has added to its chat. Tapping it runs the prompt. */
export interface AgentCommand {
  /** Begins with "temp_" or "market_" until the service has assigned an id. */
  readonly id: string
  readonly name: string
  /** For the user. */
  readonly description: string
  /** For the model. */
  readonly prompt: string
  readonly energyCost: number
  readonly enabled: boolean
  /** The position among the buttons. */
  readonly order: number
}

const parseAgentCommand = (object: JsonObject): AgentCommand => ({
  id: textOf(object.id),
  name: textOf(object.name),
  description: textOf(object.description),
  prompt: textOf(object.prompt),
  energyCost: parseWhole(textOf(object.energy_cost)) ?? 0,
  enabled: object.is_enabled === true || object.is_enabled === 1,
  order: parseWhole(textOf(object.order)) ?? 0,
})

export const parseAgentCommands = (value: unknown): AgentCommand[] => readObjectList(value, parseAgentCommand)

export const commandToJson = ({ id, name, description, prompt, energyCost, enabled, order }: AgentCommand) => ({
  id,
  name,
  description,
  prompt,
  energy_cost: energyCost,
  is_enabled: enabled,
  order,
})
