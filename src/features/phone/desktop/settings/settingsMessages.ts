import { isFailureTold } from '@/core/api'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'

/** These messages have their own colors, because the cards below them are as light as the usual ones. */
export const showOutcome = (text: string) => showSnack(text, { seconds: 2, color: '#3a3a3c' })
export const showSettingFailure = (text: string) => showSnack(text, { seconds: 2, error: true, color: '#d9342b' })

interface Words {
  readonly done: string
  readonly failed: string
}

/**
 * Changes a setting and tells the user the outcome. After they have left the page, they are only told if it has failed,
 * because then the setting isn't what they have last seen.
 */
export async function tellChange(page: Pick<Page, 'alive'>, change: () => Promise<unknown>, words: Words) {
  try {
    await change()
    if (page.alive) showOutcome(words.done)
  } catch (error) {
    console.debug(error)
    if (!isFailureTold(error)) showSettingFailure(words.failed)
  }
}

/** Like `tellChange`, but with haptic feedback at the tap. */
export function changeSetting(...change: Parameters<typeof tellChange>) {
  haptic('selection')
  return tellChange(...change)
}
