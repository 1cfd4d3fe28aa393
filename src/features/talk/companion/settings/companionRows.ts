/*
 * Keeps both settings of an agent for a chat's drawer: loads them together, saves the real-time
 * switch and takes in what a sheet has saved. One holder carries the values and the two busy
 * flags, and each step patches just the fields it changes. `setRealTime` does nothing until a
 * companion setting has arrived.
 */
import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { tellFailure } from '@/ui/feedback'
import { fetchCompanionSetting, fetchProactiveSetting, saveCompanionSetting } from './api'
import type { CompanionSetting } from './companionSetting'
import type { ProactiveSetting } from './proactiveSetting'

export interface CompanionRowsState {
  readonly companion?: CompanionSetting
  readonly proactive?: ProactiveSetting
  readonly loading: boolean
  /** The row with a switch is being saved. */
  readonly saving: boolean
  readonly loadError?: string
}

export interface CompanionRowsHolder {
  readonly state: Watchable<CompanionRowsState>
  load(): Promise<void>
  setRealTime(knowsTime: boolean): Promise<void>
  /** Call this when a sheet has saved one of the settings. */
  take(saved: Partial<Pick<CompanionRowsState, 'companion' | 'proactive'>>): void
}

/** The settings in the section "陪伴" of a chat's drawer. */
export function createCompanionRows(agentId: string): CompanionRowsHolder {
  const state = stateHolder<CompanionRowsState>({ loading: false, saving: false })
  return {
    state,
    async load() {
      if (state.get().loading) return
      state.patch({ loading: true, loadError: undefined })
      try {
        // Both requests run at once and are stored together. If one fails, the other's answer is
        // dropped and values from an earlier load stay.
        const [companion, proactive] = await Promise.all([
          fetchCompanionSetting(agentId, 'ORDINARY'),
          fetchProactiveSetting(agentId),
        ])
        state.patch({ companion, proactive, loading: false })
      } catch (error) {
        state.patch({ loading: false, loadError: apiErrorTextOr(error, '暂时读不到') })
      }
    },
    async setRealTime(knowsTime) {
      const { companion, saving } = state.get()
      // No await separates this check from the patch below, so of two quick calls the second
      // returns here and is dropped, not queued.
      if (!companion || saving) return
      state.patch({ saving: true })
      try {
        state.patch({ companion: await saveCompanionSetting(agentId, 'ORDINARY', { real_time: knowsTime }) })
      } catch (error) {
        tellFailure(error, '保存失败，请稍后再试')
      }
      // Reached after a failure too, because the catch doesn't rethrow; otherwise the switch would
      // stay locked.
      state.patch({ saving: false })
    },
    take: state.patch,
  }
}
