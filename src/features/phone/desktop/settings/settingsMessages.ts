import { isFailureTold } from '@/core/api'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'

interface Words {
  readonly done: string
  readonly failed: string
}

/**
 * Does what a control of the settings is there for, and says what came of it. Whoever has left hears only that it
 * failed, as the switch they saw moving has gone back.
 */
export async function changeSetting(page: Pick<Page, 'alive'>, change: () => Promise<unknown>, words: Words) {
  haptic('selection')
  try {
    await change()
    if (page.alive) showSnack(words.done, { seconds: 2 })
  } catch (error) {
    console.debug(error)
    if (!isFailureTold(error)) showSnack(words.failed, { seconds: 2, error: true })
  }
}
