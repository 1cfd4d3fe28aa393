import { fetchAffinity } from './api'
import type { ChatStore } from './chatStore'

/** A reply that the page hears itself brings it along; whatever else has come into the timeline may have moved it, too. */
export async function loadAffinity({ agentId, affinity, page }: ChatStore): Promise<void> {
  const before = affinity.get()
  try {
    const loaded = await fetchAffinity(agentId)
    // a reply may have brought something newer meanwhile
    if (page.alive && affinity.get() === before) affinity.set(loaded ?? before ?? loaded)
  } catch (error) {
    console.debug('拉取好感度失败:', error)
  }
}
