import type { Locator } from 'playwright'
import type { Person } from './person'

/** Taps a button that isn't always there, without waiting long for it. */
export const tapIfThere = (button: Locator, options: Parameters<Locator['click']>[0] = {}) =>
  button.click({ timeout: 2000, ...options })

/** Taps the back button of the top page. While it opens, that of the page below is visible, too. */
export const tapBack = ({ page }: Person) => page.getByRole('button', { name: '返回', exact: true }).last().click()
