import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { openServiceSocket } from './serviceSocket'
import { session } from './session'
import { socketOpener } from './socket'
import { runTestService } from './testKit'

runTestService()
const open = socketOpener(WebSocket as unknown as typeof globalThis.WebSocket)

test('a socket of the service opens for a signed-in user, and not after signing out', async () => {
  const texts: string[] = []
  const socket = await openServiceSocket('/ws', { onText: (text) => texts.push(text) }, session, open)
  await socket?.ready
  socket?.send('{"type":"ping"}')
  await expect.poll(() => texts).toEqual(['{"type":"pong"}'])
  socket?.close()
  await session.clearSession()
  expect(await openServiceSocket('/ws', {}, session, open)).toBeUndefined()
})

test('a socket to another server offers no subprotocol', async () => {
  const calls = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(calls, 'listening')
  const offered = once(calls, 'connection').then(([, request]) => request.headers['sec-websocket-protocol'])
  const socket = open(`ws://127.0.0.1:${(calls.address() as AddressInfo).port}`, undefined)
  await socket.ready
  expect([socket.isOpen, await offered]).toEqual([true, undefined])
  socket.close()
  calls.close()
})
