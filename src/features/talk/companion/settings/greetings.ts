/*
 * Turns user input on the morning and night greetings into saves of one field each. State, locking
 * and error text come from createSavedSetting, and the greeting's name serves both as the part
 * being saved and as the prefix of the field sent.
 */
import { saveCompanionSetting } from './api'
import { type CompanionScope, type CompanionSetting, isGreetingTimeAllowed } from './companionSetting'
import { createSavedSetting } from './savedSetting'

export type Greeting = 'morning' | 'night'

export interface GreetingsInput {
  agentId: string
  scope: CompanionScope
  setting: CompanionSetting
  onSaved: (setting: CompanionSetting) => void
}

export function createGreetings({ agentId, scope, setting, onSaved }: GreetingsInput) {
  const { state, save, refuse, close } = createSavedSetting<CompanionSetting, Greeting>(setting, onSaved)
  const change = (greeting: Greeting, changes: Record<string, boolean | string>) =>
    save(greeting, () => saveCompanionSetting(agentId, scope, changes))
  return {
    state,
    close,
    setEnabled: (greeting: Greeting, enabled: boolean) => change(greeting, { [`${greeting}_enabled`]: enabled }),
    /** `time` has the format "HH:mm". Times at night are refused. */
    async setTime(greeting: Greeting, time: string): Promise<void> {
      const { setting: known, saving } = state.get()
      // Checked before the range, so a time picked during a save sets no error text, and picking
      // 22:30 over 22:30 sends nothing.
      if (saving || time === known[`${greeting}Time`]) return
      if (isGreetingTimeAllowed(time)) await change(greeting, { [`${greeting}_time`]: time })
      else refuse('问候时间要在 05:00 到 23:30 之间')
    },
  }
}
