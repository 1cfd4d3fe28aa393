import { expect, test } from 'vitest'
import { moveOnUntil } from '@/core/fastClock'
import { devicePrefs } from '@/platform/prefs'
import { isIdle, read, roads, runTestConversations, say } from './testKit'

const { app, open, payments } = runTestConversations()
const rest = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

test.each(roads)('$road.scope: a connection that hangs for ever holds up nobody', async ({ road, path }) => {
  const chat = await open(road)
  const earlier = payments()
  app.service.faults.add({ path, method: 'POST', times: 1, delay: Number.POSITIVE_INFINITY })
  void say(chat, '好')
  expect(await moveOnUntil(() => read(chat).length > 1)).toBeLessThan(60)
  await moveOnUntil(() => isIdle(chat))
  expect([read(chat).filter((text) => text === '好').length, chat.input.get(), payments() - earlier]).toEqual([
    1,
    '',
    1,
  ])
})

test.each(roads)('$road.scope: people write on while a reply takes more than a minute', async ({ road }) => {
  const chat = await open(road)
  const earlier = payments()
  void say(chat, '#慢 80')
  expect(await moveOnUntil(() => isIdle(chat))).toBeLessThan(60)
  void say(chat, '不急')
  await moveOnUntil(() => read(chat).length === 4)
  // what waits for its answer stays where it was said
  expect(read(chat).slice(0, 2)).toEqual(['#慢 80', '不急'])
  await moveOnUntil(() => road.outbox.state.get().length === 0 && isIdle(chat))
  const said = read(chat)
  await chat.load()
  expect(said).toEqual(read(chat))
  expect([said.filter((text) => text === '#慢 80').length, payments() - earlier]).toEqual([1, 2])
})

test.each(roads)('$road.scope: a slow reply finds its way after the app was closed', async ({ road, path }) => {
  const chat = await open(road)
  const earlier = payments()
  void say(chat, '#慢 60')
  const isAsked = (request: { path: string }) =>
    request.path.startsWith(path.replace('*', '')) && request.path.endsWith('send')
  await moveOnUntil(() => app.service.seen.some(isAsked))
  const [entry] = road.outbox.state.get()
  chat.page.end()
  await app.signIn('20003')
  await devicePrefs.write(`outbox_v1:20001:${entry?.id}`, JSON.stringify(entry))
  await app.signIn('20001')
  const next = await open(road, false)
  await rest(32_000)
  expect([read(next), next.state.get().isBusy]).toEqual([['#慢 60'], true])
  // nobody waits for ever: the user may write on before the answer is there
  await moveOnUntil(() => isIdle(next))
  expect(read(next)).toEqual(['#慢 60'])
  await moveOnUntil(() => read(next).length === 3)
  // it was asked for once more meanwhile
  expect([next.input.get(), payments() - earlier]).toEqual(['', 1])
})
