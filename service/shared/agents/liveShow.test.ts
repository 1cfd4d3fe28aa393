/*
 * Runs a user's live room on a faked clock and checks what viewers hear and what the author pays.
 * `openRoom` registers a stub connection that collects the sent events as text, and returns the
 * show to drive. The tests advance the timers themselves, so the delays of answers, thanks,
 * repeats and warm-ups pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { makeWorld } from '../../world/makeWorld'
import type { Agent, Person } from '../../world/records'
import { liveRoomOf } from '../liveRooms'
import { liveShow } from './liveShow'

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-03-05T21:00:00+08:00') }))
afterEach(() => void vi.useRealTimers())

function openRoom() {
  const state = makeWorld(Date.now)
  const [author, viewer] = [...state.people.values()] as [Person, Person]
  const sample = [...state.agents.values()].find(({ kind }) => kind === 'LIVE') as Agent
  const form = { setting: '你是阿守，四十岁的灯塔守望人。你爱喝姜茶。' }
  // Without a portrait the room counts as a user's own, so it has no simulated viewers and its
  // author pays.
  const agent = { ...sample, id: '900100', name: '灯塔电台·阿守', portrait: undefined, authorId: author.id, form }
  state.agents.set(agent.id, agent)
  const room = liveRoomOf(state, agent)
  const heard: string[] = []
  const line = { send: (text: string) => heard.push(text) } as unknown as Parameters<typeof room.lines.set>[0]
  room.lines.set(line, viewer)
  const show = liveShow({ state, now: Date.now, faults: { take: () => undefined } as never })
  return { author, viewer, room, show, heard }
}

test("a streamer answers from its settings for free, and thanks for gifts at its author's expense", () => {
  const { author, viewer, room, show, heard } = openRoom()
  const before = author.purse.energy
  show.answer(room, viewer, '阿守，你爱喝什么？', 2)
  vi.runAllTimers()
  expect(heard.at(-1)).toContain('姜茶')
  expect(author.purse.energy).toBe(before)
  show.thank(room, viewer, '送的月光花束')
  vi.runAllTimers()
  expect(heard.at(-1)).toContain(`谢谢${viewer.name}送的月光花束`)
  expect(author.purse.energy).toBe(before - 3)
})

test('a streamer repeats the command of a lucky bag while the bag is open', () => {
  const { room, show, heard } = openRoom()
  show.begin(room)
  const bag = { coins: 10, places: 1, condition: 'COMMAND', conditionText: '', source: 'AUTHOR' } as const
  show.openBag(room, { ...bag, command: '开饭' }, 30)
  const count = () => heard.filter((event) => event.includes('口令是「开饭」')).length
  expect(count()).toBe(1)
  vi.advanceTimersByTime(20_000)
  // The command is said on opening and again after 6 and 18 seconds, which makes 3. The repeat at
  // 30 seconds still comes before the draw, whose timer was set after the interval, and none
  // follows once the bag is gone.
  expect(count()).toBe(3)
  vi.advanceTimersByTime(40_000)
  expect(count()).toBe(4)
})

test('authors pay for their streamer only while viewers are there who write nothing, and it rests if they cannot', () => {
  const { author, viewer, room, show, heard } = openRoom()
  const costOf = (seconds: number) => {
    const before = author.purse.energy
    vi.advanceTimersByTime(seconds * 1000)
    return before - author.purse.energy
  }
  room.visitors.add(author)
  show.begin(room)
  // The room looks for silent viewers every 40 seconds. At 40 and 80 only the author is there, at
  // 120 the viewer costs 3, and at 160 the comment from second 130 is too recent.
  const alone = costOf(80)
  room.visitors.add(viewer)
  const watched = costOf(50)
  show.comment(room, viewer, '晚上好')
  expect([alone, watched, costOf(35)]).toEqual([0, 3, 0])
  author.purse.pay('energy', author.purse.energy, '')
  costOf(40)
  expect(heard.at(-1)).toBe('{"type":"live_streamer_rest"}')
})
