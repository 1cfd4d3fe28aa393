/*
 * Runs `liveShow` in a room with one viewer and checks both what the viewer hears and what it
 * costs the author.
 */
import { expect, test, vi } from 'vitest'
import { makeWorld } from '../world/makeWorld'
import type { Agent, Person } from '../world/records'
import { liveRoomOf } from './liveRooms'
import { liveShow } from './liveShow'

test('a streamer answers from its form, and thanks at the expense of its author', () => {
  // The lines are awaited through timers. With fake ones, `runAllTimers` plays them out at once
  // before each check.
  vi.useFakeTimers()
  const now = () => Date.parse('2026-03-05T21:00:00+08:00')
  const state = makeWorld(now)
  const [author, viewer] = [...state.people.values()] as [Person, Person]
  const sample = [...state.agents.values()].find(({ kind }) => kind === 'LIVE') as Agent
  const form = { setting: '你是阿守，四十岁的灯塔守望人。你爱喝姜茶。' }
  // The new id gives this copy a room of its own, and `authorId` makes the first person pay.
  const agent = { ...sample, id: '900100', name: '灯塔电台·阿守', portrait: undefined, authorId: author.id, form }
  state.agents.set(agent.id, agent)
  const room = liveRoomOf(state, agent)
  const heard: string[] = []
  // Stands in for a WebSocket. It only needs `send`, which collects the events as JSON text.
  const line = { send: (text: string) => heard.push(text) } as unknown as Parameters<typeof room.lines.set>[0]
  room.lines.set(line, viewer)
  const show = liveShow({ state, now, faults: { take: () => undefined } as never })

  // Taken before both calls: the answer must leave it unchanged, so the later difference of 3
  // belongs to the thanks alone.
  const before = author.purse.energy
  show.answer(room, viewer, '阿守，你爱喝什么？', 2)
  vi.runAllTimers()
  expect(heard.at(-1)).toContain('姜茶')
  expect(author.purse.energy).toBe(before)
  show.thank(room, viewer, '送的月光花束')
  vi.runAllTimers()
  expect(heard.at(-1)).toContain(`谢谢${viewer.name}送的月光花束`)
  expect(author.purse.energy).toBe(before - 3)
  vi.useRealTimers()
})
