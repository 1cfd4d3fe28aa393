import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { FormSectionList } from './FormSectionList'

const makeSections = (...heights: number[]) =>
  heights.map((height, index) => ({
    tabLabel: `节${index}`,
    title: `第${index}节`,
    icon: 'close' as const,
    content: <div style={{ height }} />,
  }))

const showList = (...heights: number[]) => (
  <div style={{ display: 'flex', height: 600 }}>
    <FormSectionList testId="list" sections={makeSections(...heights)} />
  </div>
)

const selectedTab = () => document.querySelector('[aria-current]')?.textContent

const waitForGlide = () => new Promise((resolve) => setTimeout(resolve, 600))

test('tapping a tab scrolls to its section, and scrolling selects the tab of the visible section', async () => {
  const screen = await render(showList(500, 500, 500, 10))
  const list = page.getByTestId('list').element()
  await page.getByTestId('creator-nav-1').click()
  await waitForGlide()
  const card = page.getByText('第1节').element().closest('section')
  expect(card && card.getBoundingClientRect().top - list.getBoundingClientRect().top).toBeCloseTo(60, 0)
  expect(selectedTab()).toBe('2 节1')

  list.scrollTop = list.scrollHeight
  await expect.poll(selectedTab).toBe('4 节3')

  // the selected section is removed, and another one is the last now
  await screen.rerender(showList(500, 500))
  await expect.poll(selectedTab).toBe('2 节1')
})

test('the tab of a short last section stays selected', async () => {
  await render(showList(500, 500, 10, 10))
  await page.getByTestId('creator-nav-3').click()
  await waitForGlide()
  expect(selectedTab()).toBe('4 节3')
})
