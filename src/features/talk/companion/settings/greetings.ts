import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { tellFailure } from '@/ui/feedback'
import { saveCompanionSetting } from './api'
import { type CompanionScope, type CompanionSetting, isGreetingTimeAllowed } from './companionSetting'

export type Greeting = 'morning' | 'night'

export interface GreetingsState {
  readonly setting: CompanionSetting
  /** The greeting that is being saved: nothing else can be changed meanwhile. */
  readonly savingRow?: Greeting
  readonly errorText?: string
}

export interface GreetingsHolder {
  readonly state: Watchable<GreetingsState>
  /** The sheet is gone: a failure is told over the page from now on. */
  close(): void
  setEnabled(greeting: Greeting, enabled: boolean): Promise<void>
  /** A time as "HH:mm"; one at which nobody should be woken is refused. */
  setTime(greeting: Greeting, time: string): Promise<void>
}

export interface GreetingsInput {
  agentId: string
  scope: CompanionScope
  setting: CompanionSetting
  /** Also called when the sheet is long closed. */
  onSaved: (setting: CompanionSetting) => void
}

const SAVE_FAILED = '保存失败，请稍后再试'

export function createGreetings({ agentId, scope, setting, onSaved }: GreetingsInput): GreetingsHolder {
  const state = stateHolder<GreetingsState>({ setting })
  let isClosed = false

  async function save(greeting: Greeting, changes: Record<string, boolean | string>) {
    if (state.get().savingRow) return
    state.patch({ savingRow: greeting, errorText: undefined })
    try {
      const saved = await saveCompanionSetting(agentId, scope, changes)
      state.patch({ setting: saved })
      onSaved(saved)
    } catch (error) {
      if (isClosed) tellFailure(error, SAVE_FAILED)
      state.patch({ errorText: apiErrorTextOr(error, SAVE_FAILED) })
    }
    state.patch({ savingRow: undefined })
  }

  return {
    state,
    close() {
      isClosed = true
    },
    setEnabled: (greeting, enabled) => save(greeting, { [`${greeting}_enabled`]: enabled }),
    async setTime(greeting, time) {
      const { setting: known, savingRow } = state.get()
      if (savingRow || time === known[`${greeting}Time`]) return
      if (isGreetingTimeAllowed(time)) await save(greeting, { [`${greeting}_time`]: time })
      else state.patch({ errorText: '问候时间要在 05:00 到 23:30 之间' })
    },
  }
}
