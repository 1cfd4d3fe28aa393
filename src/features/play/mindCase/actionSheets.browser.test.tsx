/*
 * Checks in a real browser that the sheets for choosing a player and asking a question fit a small
 * phone. Each test opens a sheet on a page stack with one plain route and then measures elements
 * by their test ids. Since sheets open asynchronously, the measurements poll until the elements
 * are there.
 */
import '@/ui/base.css'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import { askInCase, chooseEcho, chooseVote } from './actionSheets'
import { readMindCase } from './mindCase'

const WIDTH = 320
/**
 * Seven characters repeated six times make 42, cut to exactly 40.
 */
const LONGEST_REMARK = '旧书店的守夜人'.repeat(6).slice(0, 40)
const participants = [LONGEST_REMARK, '小满', '陈皮', '季老师'].map((displayName, place) => ({
  id: `seat-${place}`,
  displayName,
  participantType: 'AGENT',
}))
const session = readMindCase({ id: 'case', participants })

beforeEach(async () => {
  // Resets the size before each test, because the keyboard test shrinks the viewport.
  await page.viewport(WIDTH, 568)
  const entry = { pattern: '/', presentation: 'plain', build: () => <p>下面</p> } as const
  stack.setRoutes([entry], entry)
  stack.openAddress('/')
  await render(
    <div style={{ position: 'relative', height: '100vh' }}>
      <PageStack stack={stack} failed={() => null} />
    </div>,
  )
})
afterEach(() => stack.go('/'))

const edgesOf = (testId: string) =>
  page
    .getByTestId(testId)
    .elements()
    .map((element) => element.getBoundingClientRect())

test.each([
  ['vote', chooseVote],
  ['memory', chooseEcho],
])('a player with a long name leaves room for the others: %s', async (_, choose) => {
  // Not awaited: the promise settles when the sheet closes, and the test never chooses anyone.
  void choose(session)
  // Waits for all four seats, so the edges below aren't measured on a half-rendered list.
  await expect.poll(() => edgesOf('case-target').length).toBe(participants.length)
  expect(Math.max(...edgesOf('case-target').map(({ right }) => right))).toBeLessThan(WIDTH)
})

test('the button that sends a question stays visible above the keyboard of a small phone', async () => {
  const height = 270
  await page.viewport(WIDTH, height)
  void askInCase(session, false)
  // Before the sheet is rendered the edge is undefined, which fails the comparison and makes the
  // poll try again.
  await expect.poll(() => edgesOf('case-ask')[0]?.bottom).toBeLessThan(height)
})
