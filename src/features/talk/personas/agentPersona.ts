import { asJsonObject, readRawText, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { createKeptDrafts } from '@/shared/keptDrafts'
import { type PersonaSex, readPersonaSex, SEX_LABELS } from './persona'

/** Whose persona an agent sees: the one kept for it alone, or the current one of all. */
export type PersonaSource = 'model' | 'global'

/** Who the user is to one agent. It is kept also while the agent sees the current persona of all. */
export interface AgentPersona {
  readonly name: string
  readonly sex: PersonaSex
  readonly background: string
  /** Without it the sex follows the current persona of all. */
  readonly sexOverridden: boolean
  readonly source: PersonaSource
}

export const FIRST_AGENT_PERSONA: AgentPersona = {
  name: '',
  sex: '',
  background: '',
  sexOverridden: false,
  source: 'global',
}

const SOURCES: Readonly<Record<string, PersonaSource>> = { MODEL: 'model', GLOBAL: 'global' }

export function readAgentPersona(data: unknown): AgentPersona {
  const object = asJsonObject(data)
  if (!object || Object.keys(object).length === 0) return FIRST_AGENT_PERSONA
  const [name, background] = [textOf(object.global_name), textOf(object.global_prompt)]
  const sex = readPersonaSex(object.global_sex)
  // Older answers don't tell the source: then whoever wrote something for this agent meant it to be seen.
  const hasContent = Boolean(name.trim() || background.trim() || sex)
  return {
    name,
    // One that only follows the current persona of all would be kept for this agent at the next save.
    sex: object.global_sex_overridden === false ? '' : sex,
    background,
    sexOverridden: object.global_sex_overridden === true,
    source: SOURCES[textOf(object.persona_source).trim().toUpperCase()] ?? (hasContent ? 'model' : 'global'),
  }
}

/** What was typed for an agent and not stored yet. The source is no text: it is changed at once or not at all. */
export type AgentPersonaDraft = Omit<AgentPersona, 'source'>

export const agentPersonaDrafts = perUser(() =>
  createKeptDrafts('agent_persona_drafts_v1', (kept): AgentPersonaDraft => {
    const { name, sex, background, sexOverridden } = asJsonObject(kept) ?? {}
    return {
      name: readRawText(name),
      sex: readPersonaSex(sex),
      background: readRawText(background),
      sexOverridden: sexOverridden === true,
    }
  }),
)

/** Whether both say the same, wherever the agent looks. */
export const hasSameWords = (one: AgentPersonaDraft, other: AgentPersonaDraft): boolean =>
  one.sex === other.sex && one.name.trim() === other.name.trim() && one.background.trim() === other.background.trim()

export const trimAgentPersona = (persona: AgentPersona): AgentPersona => ({
  ...persona,
  name: persona.name.trim(),
  background: persona.background.trim(),
})

export const agentPersonaToJson = (agentId: string, persona: AgentPersona) => ({
  model_id: agentId.trim(),
  global_prompt: persona.background.trim(),
  global_name: persona.name.trim(),
  global_sex: SEX_LABELS[persona.sex],
  persona_source: persona.source.toUpperCase(),
})
