import { once } from 'node:events'
import { createServer, type IncomingHttpHeaders, request as sendRaw } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { type RunningService, startService } from '../server'
import { uploadShelf } from '../world/uploadShelf'
import { forwardService } from './forward'
import { FILE_LIMIT, isFromThisMachine, isKnownHost, readTarget, TEXT_LIMIT } from './gate'
import { requestLog } from './requestLog'
import { sendRequest } from './sendRequest'
import { openSockets } from './sockets'

let service: RunningService
beforeEach(async () => {
  service = await startService()
})
afterEach(async () => {
  // Here rather than in the test, so that a failing test doesn't leave console.error silenced for
  // the next one.
  vi.restoreAllMocks()
  await service.stop()
})

test('invalid URLs, unknown hosts and requests from other machines are recognized', () => {
  const odd = [undefined, '', '*', '//evil.example/x', '/\\evil.example', '/%zz', '/a#b', 'http://evil.example/']
  expect(odd.map((url) => readTarget(url))).toEqual(odd.map(() => undefined))
  // Only the path must be decodable: the lone "%" in the query passes, and "%2F" stays encoded
  // instead of becoming a separator.
  expect(readTarget('/a%2Fb/?q=100%')?.pathname).toBe('/a%2Fb/')
  const hosts = [
    '127.0.0.1:4173',
    '192.168.1.7:4173',
    '[::1]:80',
    'localhost',
    'lanting.example',
    'evil.example',
    '',
    'a b',
  ]
  // Three IP addresses, "localhost" and the one name passed in; ports and the brackets of IPv6
  // don't matter.
  expect(hosts.filter((host) => isKnownHost(host, ['lanting.example']))).toEqual(hosts.slice(0, 5))
  const from = (remoteAddress: string) => isFromThisMachine({ socket: { remoteAddress } } as never)
  expect(['127.0.0.1', '::ffff:127.0.0.1', '::1', '192.168.1.7', '::ffff:10.0.0.1'].map(from)).toEqual([
    true,
    true,
    true,
    false,
    false,
  ])
})

/** Sends an upgrade request that no browser would send, and returns the first line of the answer. */
async function openOddly(url: string, target: string, headers = ''): Promise<string> {
  const phone = connect(Number(new URL(url).port), '127.0.0.1')
  const key = 'Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13'
  const host = headers.includes('Host:') ? '' : 'Host: 127.0.0.1\r\n'
  // Extra headers must each end with their own line break, since the last one here closes the
  // header block.
  phone.write(`GET ${target} HTTP/1.1\r\n${host}Connection: Upgrade\r\nUpgrade: websocket\r\n${key}\r\n${headers}\r\n`)
  const [answer] = await once(phone, 'data')
  phone.destroy()
  // Of "HTTP/1.1 400 Bad Request" this keeps "400".
  return String(answer).split(' ')[1] ?? ''
}

/**
 * The base64url alphabet has no "=", "/" or "+", so the result fits in a subprotocol name.
 */
const encoded = (text: string) => Buffer.from(text).toString('base64url')

test('invalid socket requests are refused and do not crash the server, with or without forwarding', async () => {
  const near = await forwardService({ to: service.url })
  for (const { url } of [service, near]) {
    expect(await openOddly(url, '//')).toBe('400')
    expect(await openOddly(url, '/ws#a')).toBe('400')
    expect(await openOddly(url, '/%zz')).toBe('400')
    expect(await openOddly(url, '/ws', 'Host: evil.example\r\n')).toBe('421')
    expect(await openOddly(url, '/ws', 'Origin: https://evil.example\r\n')).toBe('403')
    // Decoded, this value holds a line break and would smuggle in a second header, "x-b".
    const split = `headers.v1, h.x-a.${encoded('a\r\nx-b: c')}`
    expect(await openOddly(url, '/ws', `Sec-WebSocket-Protocol: ${split}\r\n`)).toMatch(/^40[03]$/)
    // An ordinary request after the odd ones shows that the server still runs.
    expect((await sendRequest({ url, settings: service.settings }, 'GET', '/login/options')).status).toBe(200)
  }
  await near.stop()
})

test('an invalid frame or an error in a handler closes only the socket that caused it', async () => {
  const heard = vi.spyOn(console, 'error').mockImplementation(() => {})
  const server = createServer()
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  const open = (socket: WebSocket, { params }: { params: object }) =>
    socket.on('message', (text) => {
      if (String(text) === 'break') throw new Error('a mistake of ours')
      socket.send(JSON.stringify(params))
    })
  // A plain path must never ask who is signed in, so the callback throws if it is called.
  const sockets = openSockets(server, [{ path: '/call/:id', isPlain: true, open }], () => {
    throw new Error('plain sockets need no sign-in')
  })
  const call = async () => {
    const socket = new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}/call/a%20b`)
    // Without a listener, an "error" event would be thrown and end the test run.
    socket.on('error', () => {})
    await once(socket, 'open')
    return socket
  }
  const [broken, odd, fine] = await Promise.all([call(), call(), call()])
  // Listens before the damage is done, or a quick close could be missed.
  const ends = Promise.all([broken, odd].map((socket) => once(socket, 'close')))
  broken.send('break')
  // an invalid WebSocket frame
  ;(odd as unknown as { _socket: NodeJS.WritableStream })._socket.write(Buffer.from([0xff, 0xff, 0xff, 0xff]))
  await ends
  expect(heard).toHaveBeenCalledTimes(1)
  fine.send('hello')
  // The answer also shows that "a%20b" in the path reaches the handler decoded.
  expect(String((await once(fine, 'message'))[0])).toBe('{"id":"a b"}')
  sockets.drop()
  server.close()
})

test('a body that is too long is refused, and an unsigned upload is refused before the file is sent', async () => {
  const { token } = service.signIn('13800000001')
  // The text alone fills the limit exactly; the JSON around it goes beyond.
  const long = 'x'.repeat(TEXT_LIMIT)
  const answer = await sendRequest(service, 'POST', '/login/refresh', { body: { refresh_token: long } })
  expect(answer.status).toBe(413)

  const send = async (headers: Record<string, string | number>, bytes: number) => {
    const request = sendRaw(`${service.url}/upload/uploadImage`, { method: 'POST', headers })
    request.on('error', () => {})
    const part = Buffer.alloc(2 ** 20)
    let sent = 0
    // Each part waits for the callback of the one before, so the count stays close to what the
    // connection has taken.
    const write = () => {
      if (request.destroyed || sent >= bytes) return
      sent += part.length
      request.write(part, write)
    }
    write()
    // The request is never ended, so an answer can only come from a server that doesn't wait for
    // the whole body.
    const [{ statusCode }] = await once(request, 'response')
    request.destroy()
    return { statusCode, sent }
  }
  const type = { 'content-type': 'multipart/form-data; boundary=a', authorization: token }
  const unsigned = await send(type, 10 * FILE_LIMIT)
  // 640 MiB are on offer; fewer than 64 handed over means that the refusal came early. The token
  // alone doesn't help, as the signature is missing.
  expect([unsigned.statusCode, unsigned.sent < FILE_LIMIT]).toEqual([403, true])
})

test('only paths below the base URL are forwarded, with the real address of the client', async () => {
  const seen: [string | undefined, IncomingHttpHeaders][] = []
  const far = createServer(({ url, headers }, answer) => {
    seen.push([url, headers])
    answer.end('{}')
  })
  await new Promise<void>((ready) => far.listen(0, '127.0.0.1', ready))
  const near = await forwardService({ to: `http://127.0.0.1:${(far.address() as AddressInfo).port}/api` })
  const ask = async (path: string) => {
    const headers = { 'x-forwarded-for': '10.0.0.1', forwarded: 'for=10.0.0.1', 'x-sign': 'ab', authorization: 'me' }
    // The path is given separately because a URL would resolve "/api/../admin" before it is sent.
    const request = sendRaw(near.url, { path, headers }).end()
    const [answer] = await once(request, 'response')
    answer.resume()
    return answer.statusCode
  }
  // "/apiary" begins with the same letters as the base path but isn't below it; the last two hide
  // the step upwards in escapes.
  const outside = ['/admin', '/apiary', '/api/../admin', '/api/%2e%2e/admin', '/api/..%2fadmin']
  const refused = await Promise.all(outside.map(ask))
  expect(refused.filter((status) => status !== 400 && status !== 404)).toEqual([])
  expect(await ask('/api/user?a=%E6%99%9A')).toBe(200)
  // None of the refused paths reached the far server, and the query arrives with its escapes
  // unchanged.
  expect(seen.map(([url]) => url)).toEqual(['/api/user?a=%E6%99%9A'])
  expect(seen[0]?.[1]).toMatchObject({ 'x-sign': 'ab', authorization: 'me', 'x-forwarded-for': '127.0.0.1' })
  expect(seen[0]?.[1]).not.toHaveProperty('forwarded')
  await near.stop()
  far.close()
})

test.each([
  ['{', 400],
  ['[]', 400],
  ['{"times":1}', 400],
  ['{"path":"/a","times":"1"}', 400],
  ['{"path":"/a","refuse":{"status":200}}', 400],
  ['{"path":"/a","delays":1}', 400],
  ['{"path":"/ai/*","times":1,"refuse":{"code":40201,"message":"能量不足"}}', 200],
])('a request to add the fault %s is answered with %i', async (body, status) => {
  const headers = { 'content-type': 'application/json' }
  const answer = await fetch(`${service.url}/__stand-in/faults`, { method: 'POST', headers, body })
  // A refused fault must leave nothing in the list.
  expect([answer.status, service.faults.list().length]).toEqual([status, status === 200 ? 1 : 0])
})

test('a URL that cannot be decoded is answered with 400', async () => {
  expect((await fetch(`${service.url}/%zz`)).status).toBe(400)
  expect((await fetch(`${service.url}/media/%zz`)).status).toBe(400)
})

test('unsigned bodies are not read, and the request log and the uploads are limited in size', async () => {
  const headers = { 'content-type': 'application/json' }
  const refused = await fetch(`${service.url}/post`, { method: 'POST', headers, body: '[{' })
  // the body wasn't read, or it would be reported as invalid JSON
  expect([refused.status, service.wrongRequests()]).toEqual([403, ['POST /post: signature: missing']])

  const log = requestLog(100_000)
  // Adds the record at once and returns the second step, so that a body can arrive after later
  // records.
  const send = (path: string, body: unknown, bytes: number) => {
    const record = { method: 'POST', path, query: {}, body: undefined, userId: undefined, status: 0 }
    log.add(record, path)
    return () => log.addBody(record, body, bytes)
  }
  const late = send('/late', 'late', 60_000)
  for (let number = 0; number < 20; number++) send(`/${number}`, number, 20_000)()
  // Its record has been pushed out by now, so these 60,000 bytes must neither appear nor displace
  // others.
  late()
  // Four bodies make 80,000 bytes; a fifth would reach 100,000 with nothing left for its path.
  expect(log.seen.map(({ body }) => body)).toEqual([16, 17, 18, 19])
  for (let number = 0; number < 200; number++) send(`/?${'a&'.repeat(5000)}`, undefined, 0)
  // Addresses count as well: nine of 10,002 characters make 90,018, a tenth would exceed 100,000.
  expect(log.seen).toHaveLength(9)

  const files = uploadShelf(10)
  for (const name of 'abc') files.set(name, new Blob(['12345']))
  // The third file would make 15 bytes, so the oldest goes; the remaining 10 just fit.
  expect([...'abc'].map((name) => files.get(name)?.size)).toEqual([undefined, 5, 5])
})
