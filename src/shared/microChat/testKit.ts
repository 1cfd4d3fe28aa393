import { afterEach, beforeEach, expect, vi } from 'vitest'
import { moveOnUntil, runFastClock } from '@/core/fastClock'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { type Conversation, openConversation } from './conversation'
import { chatRoad, groupRoad, type Road } from './roads'

export const roads = [
  { road: chatRoad, path: '/deziv/chat/send' },
  { road: groupRoad, path: '/deziv/group/*' },
]

const firstOf = <T>([first]: readonly T[]): T => first ?? expect.unreachable()
export const isIdle = ({ state }: Conversation) => !state.get().isBusy
export const read = ({ state }: Conversation) => state.get().messages.map(({ content }) => content)
export const say = (chat: Conversation, text: string) => {
  chat.input.set(text)
  return chat.sendText()
}

/** A minute in which nothing may happen any more. */
export function passMinute() {
  const end = Date.now() + 60_000
  return moveOnUntil(() => Date.now() >= end)
}

/** Called at the head of a test file: conversations of the messenger on a fast clock, each on a page of its own. */
export function runTestConversations() {
  const app = runTestService()
  runFastClock()
  const pages = new Set<PageLife>()
  const tell = vi.fn()
  beforeEach(() => {
    vi.spyOn(console, 'debug').mockImplementation(() => {})
  })
  afterEach(async () => {
    for (const page of pages) page.end()
    pages.clear()
    for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
  })
  const friendOf = () => firstOf(app.service.state.phone.friendsOf('20001'))
  const groupOf = () => firstOf(app.service.state.phone.groupsOf('20001'))

  /** A chat in which nothing has been said yet. */
  async function open(road: Road = chatRoad, isNew = true) {
    const id = road === groupRoad ? groupOf().id : friendOf().agent.id
    if (isNew) (road === groupRoad ? groupOf() : friendOf()).messages = []
    const page = createPageLife(`page-${pages.size}`, '/', { isTop: () => true, close() {}, changed() {} })
    pages.add(page)
    const chat = openConversation(page, { ...road, tellRefusal: tell }, id, () => ({ name: '阿白' }))
    await moveOnUntil(() => chat.state.get().status === 'success')
    return { ...chat, page }
  }
  /** How often somebody has paid. */
  const payments = () => app.service.state.people.get('20001')?.purse.ledger('energy').length ?? 0
  return { app, tell, friendOf, groupOf, open, payments }
}
