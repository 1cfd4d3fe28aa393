import type { Locator } from 'playwright'

/** For what is there only now and then, such as a way to try again: nobody waits for it, but does something else. */
export const tapIfThere = (button: Locator, options: Parameters<Locator['click']>[0] = {}) =>
  button.click({ timeout: 2000, ...options })
