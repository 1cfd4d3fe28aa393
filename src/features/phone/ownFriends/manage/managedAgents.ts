import { asyncHolder, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { ownAgents } from '@/shared/agents'
import { forgetWork } from '@/shared/keptWork'
import { changeSurely, isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { deleteAgent, fetchManagedAgents, releaseAgent } from '../api'
import type { ManagedAgent } from './managedAgent'

/** The name under which unsaved changes to an agent are stored on the device. */
export const editName = (agentId: string) => `friend-edit:${agentId}`

/** Outlives the page, so that an agent that is deleted after the user has left it disappears, too. */
export const managedAgents = perUser(() => asyncHolder(fetchManagedAgents))

/** Call this after an agent was created or changed, so that all lists of the user's agents load again. */
export function announceChange() {
  void managedAgents.refresh()
  void ownAgents.refresh()
}

export type Removal = 'delete' | 'release'

const WORK = {
  delete: { send: deleteAgent, failure: '删除智能体失败' },
  release: { send: releaseAgent, failure: '释放智能体失败' },
}

const isGone = async (agentId: string): Promise<boolean> =>
  !(await fetchManagedAgents()).some((agent) => agent.agentId === agentId)

/**
 * The agents that are being deleted or released. This continues if the page is closed, and tells the user the outcome.
 */
export const removals = perUser(() => {
  const state = stateHolder<Readonly<Record<string, Removal | undefined>>>({})
  return {
    state,
    async start({ agentId, name, isPrivate }: ManagedAgent, removal: Removal) {
      if (state.get()[agentId]) return
      state.patch({ [agentId]: removal })
      const user = session.generation()
      const { send, failure } = WORK[removal]
      try {
        await changeSurely(
          () => send(agentId),
          () => isGone(agentId),
        ).catch(async (error) => {
          // an earlier try may have worked although its answer got lost, or the agent was removed on another device
          if (!isRefusal(error) || !(await isGone(agentId).catch(() => false))) throw error
        })
        // another user has signed in meanwhile
        if (user !== session.generation()) return
        managedAgents.set((all = []) => all.filter((agent) => agent.agentId !== agentId))
        showToast(`${removal === 'delete' || isPrivate ? '已删除' : '已释放'} ${name}`)
        void forgetWork(editName(agentId))
        void ownAgents.refresh()
      } catch (error) {
        if (user === session.generation()) tellFailure(error, failure, showToast)
      } finally {
        state.patch({ [agentId]: undefined })
      }
    },
  }
})
