import { expect } from 'vitest'
import { playStone } from './gomokuBoard'
import { openApp, test } from './kit'

test('a match is begun, left halfway, and gone on with; a slow double tap pays nothing', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simGomokuCenter' })
  await page.getByLabel('进入五子棋').click()
  await page.getByTestId('play-10001').click()
  await page.getByTestId('gomoku-line').waitFor()
  await playStone(page, 7, 7)
  await page.getByText('2 手', { exact: true }).waitFor()
  await page.getByTestId('gomoku-undo').click()
  await page.getByText('0 手', { exact: true }).waitFor()
  await playStone(page, 7, 7)
  await page.getByText('2 手', { exact: true }).waitFor()
  const energy = service.state.people.get('20001')?.purse.energy
  // the second one costs something, and is asked for first
  await page.getByTestId('gomoku-undo').click()
  await page.getByText('再想想').click()
  await page.goBack()
  await page.getByText('第 2 手 · 继续对局').click()
  await page.getByText('轮到你落子').waitFor()
  expect(service.state.people.get('20001')?.purse.energy).toBe(energy)
})
