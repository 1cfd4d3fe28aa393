import type { Locator } from 'playwright'

/** For what is there only now and then, such as a way to try again: nobody waits for it, but does something else. */
export const tapIfThere = (button: Locator, options: Parameters<Locator['click']>[0] = {}) =>
  button.click({ timeout: 2000, ...options })

/** What came of it is told for a moment only: on a busy machine it may be gone before somebody begins to look. */
export const tapAndHear = (button: Locator, told: Locator, options: Parameters<Locator['click']>[0] = {}) =>
  Promise.all([told.first().waitFor(), button.click(options)])
