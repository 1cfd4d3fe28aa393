import { expect } from 'vitest'
import { liveRoomOf, tellRoom } from '#service/shared/liveRooms'
import type { Agent } from '#service/world/records'
import { openApp, test } from './kit'

test('the user enters a live room anonymously, comments, sends a gift and joins a lucky bag', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/searchPage' })
  await page.getByTestId('search-input').fill('深夜小馆')
  await page.getByTestId('search-input').press('Enter')
  await page.getByTestId('search-agent-10039').click()
  await page.getByTestId('live-identity-anonymous').click()
  const input = page.getByTestId('live-room-input')
  await input.fill('今晚有面吗')
  await page.getByTestId('live-room-send').click()
  await page.getByTestId('live-comments').getByText('匿名观众（我）：').waitFor()
  expect(await input.inputValue()).toBe('')

  await page.getByTestId('live-room-gift').click()
  await page.getByTestId('live-gift-send').click()
  await page.getByText('送出成功，剩余 250 铜币').waitFor()

  const room = liveRoomOf(service.state, service.state.agents.get('10039') as Agent)
  const bag = { id: '7', coins: 60, places: 3, condition: 'ANY', conditionText: '' }
  room.bag = { ...bag, source: 'AI', drawAt: Date.now() + 60_000, joined: new Set() }
  tellRoom(room, () => ({ type: 'live_lucky_bag_open', bag: { id: '7', total_coins: 60, seconds_left: 60 } }))
  await page.getByTestId('lucky-bag').click()
  await page.getByTestId('lucky-bag-join').click()
  await page.getByTestId('lucky-bag').getByText('已参与').waitFor()
  expect(room.bag.joined.size).toBe(1)
})
