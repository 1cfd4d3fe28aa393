import { isFailureTold } from '@/core/api'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'

/** Cards as light as other messages lie under these. */
export const showOutcome = (text: string) => showSnack(text, { seconds: 2, color: '#3a3a3c' })
export const showSettingFailure = (text: string) => showSnack(text, { seconds: 2, error: true, color: '#d9342b' })

interface Words {
  readonly done: string
  readonly failed: string
}

/** Changes a setting and says what came of it. Whoever has left hears only that it failed: what they saw has gone back. */
export async function tellChange(page: Pick<Page, 'alive'>, change: () => Promise<unknown>, words: Words) {
  try {
    await change()
    if (page.alive) showOutcome(words.done)
  } catch (error) {
    console.debug(error)
    if (!isFailureTold(error)) showSettingFailure(words.failed)
  }
}

/** The same for a control that answers at once. */
export function changeSetting(...change: Parameters<typeof tellChange>) {
  haptic('selection')
  return tellChange(...change)
}
