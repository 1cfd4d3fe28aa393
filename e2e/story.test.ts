import type { Page } from 'playwright'
import { expect } from 'vitest'
import { openApp, test } from './kit'

const isQuiet = (page: Page) => page.locator('[role=log][aria-busy=false]').waitFor()

test('the user finds and plays a story, branches off a save, and opens the old save from the history', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/stories' })
  await page.getByLabel('搜索故事、介绍或作者').fill('当铺')
  await page.getByRole('button', { name: '长街第七号当铺' }).click()
  await page.getByTestId('story-player-name').fill('阿青')
  await page.getByTestId('story-enter').click()

  // the opening appears letter by letter until the user taps
  await page.getByTestId('story-messages').getByText('开场').waitFor()
  await page.getByTestId('story-messages').click({ position: { x: 60, y: 60 } })
  await page.getByTestId('story-input').fill('（推开门）我来了。')
  await page.getByTestId('story-send').click()
  // not the loading state, because the reply may be there at once
  await page.getByTestId('story-messages').getByText('（推开门）我来了。').waitFor()
  await isQuiet(page)
  await page.getByTestId('story-suggestion-0').click()
  await page.getByText('我什么都不记得了。').waitFor()
  await isQuiet(page)
  const [save] = service.state.storySaves.values()
  await expect.poll(() => save?.progress.length).toBe(3)

  await page.getByTestId('story-open-saves').click()
  await page.getByTestId('story-save-fork').click()
  await page.getByTestId('story-save-tag').getByText('的分支').waitFor()
  expect(service.state.storySaves.size).toBe(2)
  // the address has changed, so a reload opens the new branch
  await page.waitForURL(`**/stories/chat/${[...service.state.storySaves.keys()].at(-1)}`)

  await page.goBack()
  await page.getByTestId('story-manage-saves').getByText('2 个存档').waitFor()
  await page.goBack()
  await page.getByTestId('story_history_shortcut').click()
  await page.getByTestId(`story-history-${save?.id}`).click()
  await page.getByText('（推开门）我来了。').waitFor()

  // after a reload and in a new branch, the chosen model still writes the story
  await page.getByTestId('story-model-cost').click()
  await page.getByRole('dialog').getByRole('button', { name: '萤火' }).click()
  await page.getByTestId('story-model-cost').getByText('萤火').waitFor()
  await page.reload()
  await page.getByTestId('story-model-cost').getByText('萤火').waitFor()
  await page.getByTestId('story-open-saves').click()
  await page.getByTestId('story-save-fork').click()
  await page.getByTestId('story-save-tag').getByText('的分支').waitFor()
  await page.getByTestId('story-model-cost').getByText('萤火').waitFor()
})

test('a failed round of a card game can be dismissed, and a finished game can be played again', async ({
  page,
  service,
}) => {
  const card = [...service.state.agents.values()].find(({ kind }) => kind === 'GAME')
  await openApp({ page, service }, { location: '/home' })
  const notice = { type: 'chat_message', model_id: card?.id, sender_name: card?.name, content: '开局吧' }
  await expect.poll(() => service.push('20001', notice)).toBeTruthy()
  await page.getByRole('button', { name: '开局吧' }).click()
  await page.getByTestId('card-game-stats').waitFor()
  await page.getByTestId('story-messages').click({ position: { x: 60, y: 60 } })
  await page.getByTestId('story-input').fill('#失败')
  await page.getByTestId('story-send').click()
  await page.getByText('这一幕没有生成出来，能量已退还').waitFor()
  await page.getByTestId('story-dismiss-turn').click()
  await page.getByTestId('story-input').fill('#结局')
  await page.getByTestId('story-send').click()
  await page.getByTestId('card-ending-close').click()
  await page.getByTestId('card-play-again').click()
  await expect.poll(() => service.state.storySaves.size).toBe(2)
  await page.getByTestId('card-game-option-0').waitFor()
})
