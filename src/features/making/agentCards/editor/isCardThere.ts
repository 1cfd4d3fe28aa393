import { fetchMyAgents } from '@/shared/agents'
import { writeChanges } from '@/shared/formChanges'
import type { CardFace } from './cardFace'

/** Whether the user has one that says the same: the service tells of no request what became of it. */
export async function isCardThere<C extends CardFace>(
  card: C,
  fetch: (agentId: string) => Promise<C>,
): Promise<boolean> {
  const namesakes = (await fetchMyAgents()).filter(({ modelName }) => modelName === card.name.trim())
  for (const { agentId } of namesakes) {
    // an agent of another kind may have the same name
    const made = await fetch(agentId).catch(() => undefined)
    if (made && writeChanges(card, made) === undefined) return true
  }
  return false
}
