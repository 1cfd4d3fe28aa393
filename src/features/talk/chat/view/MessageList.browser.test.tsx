import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { stateHolder } from '@/core/holders'
import { NO_AGENT } from '@/shared/agents'
import type { ChatController, ChatState, OlderPages } from '../chatState'
import { type ChatMessage, makeMessage } from '../records/message'
import { MessageList } from './MessageList'

const START = Date.UTC(2026, 0, 1)

/** Higher numbers are newer. The lengths differ, as in real chats. */
const write = (number: number): ChatMessage =>
  makeMessage({
    id: `m${number}`,
    role: number % 3 === 0 ? 'user' : 'ai',
    content: `${number} `.padEnd(5 + ((number * 37) % 160), '海风'),
    createdAt: new Date(START + number * 60_000),
    sequence: number,
  })
const page = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => write(to - 1 - index))

async function openList() {
  const state = stateHolder<ChatState>({ messages: page(500, 580), status: 'success', errorText: '', busy: false })
  const older = stateHolder<OlderPages>({ hasMoreHistory: true, hasMoreGifts: false, loadingMore: false })
  const loadOlder = vi.fn(async () => {})
  const chat = { state, older, agent: stateHolder(NO_AGENT), loadOlder } as unknown as ChatController
  let drawn = 0
  const look = {
    agentBubbleColor: 0xff101020,
    userBubbleColor: 0xff8c7bff,
    get specialTextStyle() {
      drawn++
      return true
    },
  }
  await render(
    <div style={{ display: 'flex', width: 390, height: 600, containerType: 'size' }}>
      <MessageList chat={chat} look={look} actions={{ report() {}, sendAgain() {}, takeBack() {} }} />
    </div>,
  )
  const box = document.querySelector('[data-testid=chat-messages]') as HTMLElement
  const settle = async () => {
    for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame)
  }
  await settle()
  const find = (number: number) =>
    [...box.querySelectorAll('[data-testid=chat-message]')].find((row) => row.textContent?.startsWith(`${number} `))
  return {
    state,
    older,
    loadOlder,
    box,
    settle,
    placeOf: (number: number) => Math.round(find(number)?.getBoundingClientRect().top ?? Number.NaN),
    below: () => Math.abs(Math.round(box.scrollTop)),
    countDrawn: () => {
      const count = drawn
      drawn = 0
      return count
    },
  }
}

test('the list opens at the end and follows a growing reply without rendering the other messages again', async () => {
  const list = await openList()
  expect([list.below(), list.loadOlder.mock.calls.length]).toEqual([0, 0])
  expect(list.placeOf(579)).toBeLessThan(600)

  const reply = { ...write(580), typing: true, role: 'ai' as const }
  const grow = (content: string) =>
    list.state.set((chat) => ({ ...chat, messages: [{ ...reply, content }, ...chat.messages.slice(-80)] }))
  grow('嗯')
  await list.settle()
  list.countDrawn()
  for (let length = 1; length <= 40; length++) {
    grow('后来呢，'.repeat(length))
    await new Promise(requestAnimationFrame)
  }
  // the reply is rendered each time, other rows only once, when they come near the screen
  expect(list.countDrawn()).toBeLessThan(80)
  expect(list.below()).toBe(0)

  list.box.scrollTop -= 30
  await list.settle()
  const place = list.placeOf(579)
  for (let length = 41; length <= 120; length++) {
    grow('后来呢，'.repeat(length))
    await new Promise(requestAnimationFrame)
  }
  await list.settle()
  expect(Math.abs(list.placeOf(579) - place)).toBeLessThan(2)
})

test('older messages are added above without moving the visible ones', async () => {
  const list = await openList()
  while (list.box.scrollHeight - list.box.clientHeight + list.box.scrollTop > 100) {
    list.box.scrollTop -= 90
    await new Promise(requestAnimationFrame)
  }
  await list.settle()
  expect(list.loadOlder).toHaveBeenCalled()
  for (const [from, hasMoreHistory] of [
    [420, true],
    [400, false],
  ] as const) {
    const places = [500, 501, 502].map(list.placeOf)
    expect(places[1]).toBeGreaterThan(0)
    list.state.set((chat) => ({ ...chat, messages: page(from, 580) }))
    list.older.patch({ hasMoreHistory })
    await list.settle()
    // positions are fractions of a pixel
    for (const [index, place] of places.entries()) expect(Math.abs(list.placeOf(500 + index) - place)).toBeLessThan(2)
  }
})
