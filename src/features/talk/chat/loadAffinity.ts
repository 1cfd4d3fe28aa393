import { fetchAffinity } from './api'
import type { ChatStore } from './chatStore'

/** Replies contain the new affinity. It must only be loaded after other changes of the timeline. */
export async function loadAffinity({ agentId, affinity, page }: ChatStore): Promise<void> {
  const before = affinity.get()
  try {
    const loaded = await fetchAffinity(agentId)
    // a reply may have brought a newer one meanwhile
    if (page.alive && affinity.get() === before) affinity.set(loaded ?? before ?? loaded)
  } catch (error) {
    console.debug('拉取好感度失败:', error)
  }
}
