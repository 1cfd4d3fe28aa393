import { ApiException } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import type { RelationGraph } from './relationGraph'

/** The relations on an agent's page. They are loaded again when the user returns from editing them. */
export function createPageGraph(
  page: Pick<Page, 'alive'>,
  agentId: string,
  load: (agentId: string) => Promise<RelationGraph>,
) {
  const state = stateHolder<RelationGraph | undefined>(undefined)
  const refresh = async () => {
    try {
      state.set(await load(agentId))
    } catch (error) {
      // The page works without relations, and must not show any that may no longer exist.
      if (error instanceof ApiException) state.set(undefined)
    }
  }
  void refresh()
  return {
    state: state as Watchable<RelationGraph | undefined>,
    async edit() {
      await router.push('/agentRelationEditor', agentId)
      if (page.alive) await refresh()
    },
  }
}
