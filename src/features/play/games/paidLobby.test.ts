import { expect, test, vi } from 'vitest'
import { ApiException } from '@/core/api'
import { waitUntil } from '@/core/fastClock'
import { session } from '@/core/session'
import { bannerSlot } from '@/ui/feedback/slots'
import { createPaidLobby, type StartTicket } from './paidLobby'

interface Home {
  readonly openId: string | undefined
  readonly ids: readonly string[]
}

const makeService = () => ({
  openId: undefined as string | undefined,
  games: new Map<string, string>(),
  lost: 0,
  refusal: '',
  /** The lobby can't be loaded. */
  isClosed: false,
  ready: Promise.resolve(),
})

/** A service that creates one game for each request id, and may lose its answers. */
async function openLobby(title: string, service = makeService()) {
  const page = { alive: true, onClose: () => () => {} }
  const { games } = service
  const tickets: StartTicket[] = []
  const say = vi.fn()
  const choose = vi.fn(async (): Promise<string | undefined> => '10001')
  const show = vi.fn(async (_id: string) => {})
  const lobby = createPaidLobby<Home, string, { id: string }>(page, {
    title,
    async load() {
      if (service.isClosed) throw new TypeError('no network')
      return { openId: service.openId, ids: [...games.values()] }
    },
    readCost: () => 100,
    findOpenId: ({ openId }) => openId,
    listIds: ({ ids }) => ids,
    choose,
    keyOf: (agentId) => agentId,
    async start(_agentId, ticket) {
      tickets.push(ticket)
      await service.ready
      if (service.refusal) throw new ApiException(service.refusal, 409)
      const id = games.get(ticket.requestId) ?? `g${games.size + 1}`
      games.set(ticket.requestId, id)
      service.openId = id
      if (service.lost-- > 0) throw new TypeError('no network')
      return { id }
    },
    show,
    say,
  })
  await lobby.home.ensure()
  return { lobby, page, service, games, tickets, say, choose, show }
}

test('two quick taps ask once and start one game, which the user can continue for free', async () => {
  const { lobby, games, tickets, choose, show } = await openLobby('两次点击')
  await Promise.all([lobby.startOrContinue(), lobby.startOrContinue()])
  expect([choose.mock.calls.length, games.size, show.mock.calls.length]).toEqual([1, 1, 1])
  expect(tickets[0]?.maxAcceptedCost).toBe(100)
  // the lobby has loaded the new game, and the user continues it for free
  await lobby.startOrContinue()
  expect([choose.mock.calls.length, games.size, show.mock.calls.at(-1)]).toEqual([1, 1, ['g1']])
})

test('dismissing the sheet starts no game', async () => {
  const { lobby, tickets, choose } = await openLobby('只是看看')
  choose.mockResolvedValueOnce(undefined)
  await lobby.startOrContinue()
  expect([tickets, lobby.isStarting.get()]).toEqual([[], false])
})

test('a game whose start seemed to fail is continued without paying again', async () => {
  const { lobby, service, games, say, show } = await openLobby('丢失的回答')
  service.lost = 2
  await lobby.startOrContinue()
  expect([games.size, say.mock.calls.length, lobby.home.state.get().value?.openId]).toEqual([1, 1, 'g1'])
  // the lobby has found the game, and the user finishes it
  await lobby.startOrContinue()
  service.openId = undefined
  await lobby.home.refresh()
  await lobby.startOrContinue()
  expect([games.size, show.mock.calls.map(([id]) => id)]).toEqual([2, ['g1', 'g2']])
})

test('after a start with an unknown outcome, the lobby is reloaded before the user can choose again', async () => {
  const { lobby, service, games, choose, show } = await openLobby('没有消息')
  service.lost = 2
  service.isClosed = true
  await lobby.startOrContinue()
  choose.mockResolvedValue('10002')
  await lobby.startOrContinue()
  expect([games.size, choose.mock.calls.length, show.mock.calls.length]).toEqual([1, 1, 0])
  service.isClosed = false
  await lobby.startOrContinue()
  expect([games.size, choose.mock.calls.length, show.mock.calls]).toEqual([1, 1, [['g1']]])
})

test('a lobby that failed to refresh is reloaded before a game is started', async () => {
  const { lobby, service, choose, show } = await openLobby('没有刷新')
  service.isClosed = true
  service.openId = 'g7'
  await lobby.home.refresh()
  await lobby.startOrContinue()
  expect([choose.mock.calls.length, show.mock.calls.length, lobby.isStarting.get()]).toEqual([0, 0, false])
  service.isClosed = false
  await lobby.startOrContinue()
  expect([choose.mock.calls.length, show.mock.calls]).toEqual([0, [['g7']]])
})

test('the reason for a refused start is shown, and the next try works', async () => {
  const { lobby, service, say, games } = await openLobby('价格变了')
  service.refusal = '价格已更新'
  await lobby.startOrContinue()
  service.refusal = ''
  await lobby.startOrContinue()
  expect([say.mock.calls, games.size]).toEqual([[['价格已更新']], 1])
})

test('a user who leaves during a start and returns finds the game in the lobby, and pays once', async () => {
  const { lobby, page, service, games, show } = await openLobby('中途离开')
  let answer = () => {}
  service.ready = new Promise((done) => {
    answer = done
  })
  const start = lobby.startOrContinue()
  await waitUntil(lobby.isStarting, Boolean)
  page.alive = false
  const next = await openLobby('中途离开', service)
  await waitUntil(next.lobby.isStarting, Boolean)
  await next.lobby.startOrContinue()
  answer()
  await start
  await waitUntil(next.lobby.home.state, ({ value }) => value?.openId === 'g1')
  expect([games.size, show.mock.calls.length, next.choose.mock.calls.length]).toEqual([1, 0, 0])
})

test('no message about a started game is shown after its user has signed out', async () => {
  bannerSlot.clear()
  const { lobby, page, service, games, tickets, say } = await openLobby('换人')
  let answer = () => {}
  service.ready = new Promise((done) => {
    answer = done
  })
  const start = lobby.startOrContinue()
  await vi.waitFor(() => expect(tickets.length).toBe(1))
  page.alive = false
  await session.clearSession()
  answer()
  await start
  expect([games.size, bannerSlot.get(), say.mock.calls]).toEqual([1, undefined, []])
})
