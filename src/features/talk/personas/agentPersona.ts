import { asJsonObject, type JsonObject, readRawText, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { createKeptDrafts } from '@/shared/keptDrafts'
import { type PersonaSex, readPersonaSex, SEX_LABELS } from './persona'

/** Which persona the agent sees: the one for this agent, or the user's current one. */
export type PersonaSource = 'model' | 'global'

/** The user's persona for one agent. It is also kept while the agent sees the current one. */
export interface AgentPersona {
  readonly name: string
  readonly sex: PersonaSex
  readonly background: string
  /** If false, the sex of the user's current persona applies. */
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
  // Older answers have no source. Then this persona is used if it has any content.
  const hasContent = Boolean(name.trim() || background.trim() || sex)
  return {
    name,
    // this sex comes from the user's current persona, and must not be saved for this agent
    sex: object.global_sex_overridden === false ? '' : sex,
    background,
    sexOverridden: object.global_sex_overridden === true,
    source: SOURCES[textOf(object.persona_source).trim().toUpperCase()] ?? (hasContent ? 'model' : 'global'),
  }
}

/** Unsaved text for an agent. The source isn't part of it, because each change of it is saved at once. */
export type AgentPersonaDraft = Omit<AgentPersona, 'source'>

interface KeptAgentPersona extends AgentPersonaDraft {
  /** The persona as it was when the user changed it. Another device may save it meanwhile. */
  readonly base?: AgentPersonaDraft | undefined
}

const readDraft = ({ name, sex, background, sexOverridden }: JsonObject): AgentPersonaDraft => ({
  name: readRawText(name),
  sex: readPersonaSex(sex),
  background: readRawText(background),
  sexOverridden: sexOverridden === true,
})

export const agentPersonaDrafts = perUser(() =>
  createKeptDrafts('agent_persona_drafts_v1', (kept): KeptAgentPersona => {
    const object = asJsonObject(kept) ?? {}
    const base = asJsonObject(object.base)
    return { ...readDraft(object), base: base && readDraft(base) }
  }),
)

/** Whether both have the same content. The source may differ. */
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
