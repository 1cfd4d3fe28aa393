import type { Locator } from 'playwright'
import type { Person } from './person'

/** For what is there only now and then, such as a way to try again: nobody waits for it, but does something else. */
export const tapIfThere = (button: Locator, options: Parameters<Locator['click']>[0] = {}) =>
  button.click({ timeout: 2000, ...options })

/** For a moment the page below is still in sight, with a way back of its own. */
export const tapBack = ({ page }: Person) => page.getByRole('button', { name: '返回', exact: true }).last().click()

/** What came of it is told for a moment only: on a busy machine it may be gone before somebody begins to look. */
export const tapAndHear = (button: Locator, told: Locator, options: Parameters<Locator['click']>[0] = {}) =>
  Promise.all([told.first().waitFor(), button.click(options)])
