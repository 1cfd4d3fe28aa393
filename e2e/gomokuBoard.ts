import type { Page } from 'playwright'

/** Plays a stone at a row and column, counted from 0 at the upper left. */
export async function playStone(page: Page, row: number, column: number, taps = 1) {
  const board = page.getByTestId('gomoku-board')
  const { width = 0 } = (await board.boundingBox()) ?? {}
  const at = (line: number) => width * (0.09 + (0.82 / 14) * line)
  await board.click({ position: { x: at(column), y: at(row) }, timeout: 5000 })
  // behind it the button of an earlier choice may still be fading out
  await page.getByTestId('gomoku-move-confirm').first().click({ clickCount: taps, timeout: 5000 })
}
