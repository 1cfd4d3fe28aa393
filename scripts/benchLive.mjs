import { findPlace } from './benchPhone.mjs'
import { timeFrames } from './processorTime.mjs'

const ROOM = '10039'
const [COMMENTS, HEARTS] = [16, 24]

/** Frames of a live room at its busiest: a sentence is written, comments fly, and hearts rise. */
export async function measureLive({ service, browser, openPhone, slowdown, liveRooms }) {
  const { page, tap, slowDown, close } = await openPhone({ user: '13800000001' })
  await page.goto('/home')
  // by then the app no longer changes the history
  await page.waitForTimeout(2000)
  // as after a reload in the live room
  await page.evaluate((keptArgs) => {
    const room = { key: 'bench', location: '/liveRoom', keptArgs, isPage: true }
    history.replaceState({ layers: [room] }, '', room.location)
  }, ROOM)
  await page.reload()
  await page.getByTestId('live-identity-public').click()
  const like = await findPlace(page.getByTestId('live-room-like'))
  await page.waitForTimeout(1500)

  const room = liveRooms.liveRoomOf(service.state, service.state.agents.get(ROOM))
  const tell = (event) => liveRooms.tellRoom(room, () => event)
  await slowDown(slowdown)
  const times = await timeFrames(browser, page, async () => {
    const content = '油热了，听见没有？这一声叫“今天辛苦了”。葱花最后放，放早了，它就只是菜。'.repeat(2)
    tell({ type: 'live_ai_reply', reply: { id: 'bench', content } })
    for (let index = 0; index < Math.max(COMMENTS, HEARTS); index++) {
      const barrage = { id: `bench${index}`, content: '这个声音好治愈', sender_name: '青梧', user_id: '20002' }
      if (index < COMMENTS) tell({ type: 'live_barrage', barrage })
      await tap(like)
      await page.waitForTimeout(60)
    }
    await page.waitForTimeout(1500)
  })
  await close()
  return times
}
