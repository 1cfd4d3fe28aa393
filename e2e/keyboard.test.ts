import type { Locator } from 'playwright'
import { expect } from 'vitest'
import { openApp, test } from './kit'

const PHONE = { width: 320, height: 568 }
const OVER_KEYBOARD = { width: 320, height: 268 }

/** Taps each field, which opens the keyboard, and returns the names of those that aren't completely visible then. */
async function findHiddenFields(room: Locator): Promise<string[]> {
  const page = room.page()
  const hidden: string[] = []
  const fields = room.locator('input, textarea')
  await fields.first().waitFor()
  for (const field of await fields.all()) {
    await field.tap()
    await page.setViewportSize(OVER_KEYBOARD)
    const isSeen = () =>
      field.evaluate((element) => {
        const { left, top, bottom } = element.getBoundingClientRect()
        return [top + 3, bottom - 3].every((y) => document.elementFromPoint(left + 20, y) === element)
      })
    await expect
      .poll(isSeen, { timeout: 1500 })
      .toBe(true)
      .catch(async () => {
        hidden.push(String(await field.getAttribute('data-testid')))
      })
    await page.setViewportSize(PHONE)
  }
  return hidden
}

test('on a small phone, buttons and the keyboard do not cover the field that the user fills in', async ({
  page,
  service,
}) => {
  const room = [...service.state.agents.values()].find(({ name }) => name === '深夜小馆')
  if (room) room.authorId = '20001'
  await page.setViewportSize(PHONE)
  await openApp({ page, service }, { location: '/searchPage' })
  await page.getByTestId('search-input').fill('深夜小馆')
  await page.getByTestId('search-input').press('Enter')
  await page.getByTestId(`search-agent-${room?.id}`).click()
  await page.getByTestId('live-room-send-bag').click()
  await page.getByRole('button', { name: '口令' }).click()
  expect(await findHiddenFields(page.getByRole('dialog').last())).toEqual([])

  await page.goto('/recharge')
  await page.getByTestId('recharge-pay').waitFor()
  expect(await findHiddenFields(page.getByRole('main'))).toEqual([])
})
