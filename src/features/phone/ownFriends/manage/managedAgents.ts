import { asyncHolder, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { ownAgents } from '@/shared/agents'
import { forgetWork } from '@/shared/keptWork'
import { changeSurely, isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { deleteAgent, fetchManagedAgents, releaseAgent } from '../api'
import type { ManagedAgent } from './managedAgent'

/** What was changed of an agent and not saved yet lies under this name on the device. */
export const editName = (agentId: string) => `friend-edit:${agentId}`

/** Outlives its page, so that an agent that goes is gone whoever looks. */
export const managedAgents = perUser(() => asyncHolder(fetchManagedAgents))

/** After one was made, changed or given up: whatever lists the user's agents loads again. */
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

/** Which agents are going, and how. It goes on when the page is left, and says how it ended. */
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
          // it went the last time, when nobody heard of it, or from another device
          if (!isRefusal(error) || !(await isGone(agentId).catch(() => false))) throw error
        })
        // the next user neither hears of it nor has this list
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
