import type { World } from '../world/makeWorld'
import type { Person } from '../world/records'
import type { Scope } from './company'
import { openArchive } from './conversationMemories'
import { oneFor } from './oneFor'

/** A user's persona for one agent. */
export interface AgentPersona {
  global_name: string
  global_sex: string
  global_prompt: string
  /** "MODEL" for a persona that only this agent sees, "GLOBAL" for the user's active one. */
  persona_source: string
  since: number
}

/** By person and agent. */
const personasIn = oneFor<World, Map<string, AgentPersona>>(() => new Map())
const keyOf = (user: Person, agentId: string) => `${user.id} ${agentId}`

export const agentPersonaOf = (world: World, user: Person, agentId: string): AgentPersona | undefined =>
  personasIn(world).get(keyOf(user, agentId))

export function setAgentPersona(world: World, user: Person, agentId: string, persona: AgentPersona): void {
  personasIn(world).set(keyOf(user, agentId), persona)
}

/** Returns who the user says they are to an agent, and since when. In chats, an archive can have its own persona. */
export function personaTo(world: World, user: Person, agentId: string, scope?: Scope) {
  const chat = scope === 'ORDINARY' ? world.findChat(user.id, agentId) : undefined
  const { persona, personaSince = 0 } = (chat && openArchive(chat)) ?? {}
  if (persona?.persona_custom) return { name: persona.persona_name, text: persona.persona_prompt, since: personaSince }
  const own = agentPersonaOf(world, user, agentId)
  if (own?.persona_source === 'MODEL') return { name: own.global_name, text: own.global_prompt, since: own.since }
  const active = user.personas.find(({ is_active }) => is_active)
  const since = Math.max(user.personaSince ?? 0, own?.since ?? 0)
  return { name: active?.persona_name ?? '', text: active?.persona_prompt ?? '', since }
}
