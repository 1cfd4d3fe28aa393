import { expect, test, vi } from 'vitest'
import { ApiException, type FailureKind, RequestFailure, UnclearAnswerError } from '@/core/api'
import type { ApiAnswer } from '@/core/api/exchange'
import { requireId } from '@/core/requireId'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import type { Finding, OutboxDraft, OutboxState } from './entry'
import { createOutbox } from './outbox'
import { isRefusal } from './refusals'

const settle = () => new Promise((done) => setTimeout(done))

/** A device whose clock is moved by the test. Each `open` is another tab, or the app after a restart. */
function device() {
  const storage = createPrefs(memoryShelf())
  const timers = new Set<{ at: number; action: () => void }>()
  let now = 0
  let ids = 0
  let tabs = 0
  const goneTabs = new Set<string>()
  const agreed = new Map<string, string>()
  let finding: () => Promise<Finding> = async () => 'absent'
  let questions = 0
  const judge = (error: unknown) => ({ state: error instanceof Error ? 'refused' : (error as OutboxState) })
  const lookUp = () => {
    questions++
    return finding()
  }
  return {
    storage,
    questions: () => questions,
    answer: (next: Finding | undefined) => {
      finding = () => (next ? Promise.resolve(next) : Promise.reject(new Error('no network')))
    },
    async pass(milliseconds: number) {
      await settle()
      const end = now + milliseconds
      for (;;) {
        const next = [...timers].sort((a, b) => a.at - b.at)[0]
        if (!next || next.at > end) break
        timers.delete(next)
        now = next.at
        next.action()
        await settle()
      }
      now = end
    },
    /** Ends all tabs at once, as if the app was killed. */
    kill: () => {
      agreed.clear()
      for (let tab = 1; tab <= tabs; tab++) goneTabs.add(`tab${tab}`)
    },
    open: (owner = 'me') =>
      createOutbox({
        storage,
        owner: Promise.resolve(owner),
        newId: () => `id${++ids}`,
        tab: `tab${++tabs}`,
        isTabGone: async (tab) => goneTabs.has(tab),
        async agreeOnId(subject, id) {
          const value = agreed.get(subject) ?? id
          agreed.set(subject, value)
          return { value, letGo: () => void (value === id && agreed.delete(subject)) }
        },
        clock: {
          now: () => now,
          after(milliseconds, action) {
            const timer = { at: now + milliseconds, action }
            timers.add(timer)
            return () => timers.delete(timer)
          },
        },
        rulesOf: (kind) => ({
          judge,
          ...(kind === 'message' && { lookUp, forgetsOvertaken: true }),
          endsWithRefusal: kind === 'purchase' || kind === 'letter',
          isMeantOnce: kind === 'letter',
        }),
      }),
  }
}

type TestOutbox = ReturnType<ReturnType<typeof device>['open']>

const words = (text: string): OutboxDraft => ({ place: '10001', key: text, text })
const states = (outbox: TestOutbox) => outbox.entries.get().map(({ id, state }) => `${id} ${state}`)
const fails = (state: OutboxState) => () => Promise.reject(state)
const idOf = async ({ id }: { id: string }) => id

test('a message with a lost answer is looked up until it is answered, and cannot be taken back meanwhile', async () => {
  const phone = device()
  const outbox = phone.open()
  phone.answer('working')
  await expect(outbox.send('message', words('晚安'), fails('doubtful'))).rejects.toBe('doubtful')
  await phone.pass(200_000)
  expect([states(outbox), outbox.take('id1')]).toEqual([['id1 doubtful'], undefined])
  const asked = phone.questions()
  for (let visits = 0; visits < 9; visits++) await outbox.lookAgain((place) => place === 'another place')
  expect(phone.questions() - asked).toBeLessThan(2)
  phone.answer('answered')
  await phone.pass(3000)
  expect([states(outbox), await phone.storage.keys()]).toEqual([[], []])
})

test('a doubtful message is undelivered after 30 seconds, and is still looked up later', async () => {
  const phone = device()
  const outbox = phone.open()
  phone.answer(undefined)
  await outbox.send('message', words('晚安'), fails('doubtful')).catch(() => {})
  await phone.pass(29_000)
  expect(states(outbox)).toEqual(['id1 doubtful'])
  await phone.pass(1000)
  expect(states(outbox)).toEqual(['id1 undelivered'])
  await phone.pass(600_000)
  expect(phone.questions()).toBeLessThan(30)
  phone.answer('answered')
  await phone.pass(60_000)
  expect(states(outbox)).toEqual([])
})

test('a message whose text was taken back is still looked up later, also after a restart', async () => {
  const phone = device()
  phone.answer(undefined)
  const first = phone.open()
  await first.send('message', words('晚安'), fails('doubtful')).catch(() => {})
  await phone.pass(30_000)
  phone.kill()
  const second = phone.open()
  await second.ready
  await second.lookAgain((place) => place === '10001')
  for (const outbox of [first, second]) {
    expect(outbox.take('id1')?.text).toBe('晚安')
    await settle()
  }
  phone.answer('answered')
  await phone.pass(60_000)
  expect([first, second].map((outbox) => outbox.entries.get()[0]?.isFound)).toEqual([true, true])
})

test('a request that hangs is looked up while it runs, and cancelled if the service does not know it', async () => {
  const phone = device()
  const outbox = phone.open()
  const signals: AbortSignal[] = []
  const hang = (_: unknown, { signal }: { signal: AbortSignal }) => {
    signals.push(signal)
    return new Promise<string>((_done, fail) => signal.addEventListener('abort', () => fail('doubtful')))
  }
  phone.answer('working')
  const slow = outbox.send('message', words('慢'), hang).catch((error) => error)
  await phone.pass(60_000)
  expect(signals[0]?.aborted).toBe(false)
  phone.answer('absent')
  await phone.pass(20_000)
  expect([states(outbox), signals[0]?.aborted, await slow]).toEqual([['id1 undelivered'], true, 'doubtful'])

  // The connection is dead, but the service says that it has answered.
  const dead = outbox.send('message', words('慢'), hang).catch((error) => error)
  phone.answer('answered')
  await phone.pass(12_000)
  expect([states(outbox), signals[1]?.aborted, await dead]).toEqual([[], true, 'doubtful'])
})

test('a message that never arrived is undelivered, and is sent again with the same id', async () => {
  const phone = device()
  const outbox = phone.open()
  await outbox.send('message', words('在吗'), fails('doubtful')).catch(() => {})
  await phone.pass(5000)
  expect(states(outbox)).toEqual(['id1 doubtful'])
  await phone.pass(5000)
  expect(states(outbox)).toEqual(['id1 undelivered'])
  expect(await outbox.send('message', words('在吗'), idOf)).toBe('id1')
  expect(await outbox.send('message', words('在吗'), idOf)).toBe('id2')
})

test('a message of another archive is looked up only after that archive was opened', async () => {
  const phone = device()
  const outbox = phone.open()
  phone.answer('elsewhere')
  await outbox.send('message', words('慢'), fails('doubtful')).catch(() => {})
  await phone.pass(300_000)
  expect([states(outbox), phone.questions()]).toEqual([['id1 undelivered'], 1])
  phone.answer('answered')
  await outbox.lookAgain((place) => place === 'another place')
  expect(states(outbox)).toEqual(['id1 undelivered'])
  await outbox.lookAgain((place) => place === '10001')
  expect(states(outbox)).toEqual([])
})

test('a message being sent is shown in a second tab, but not to another user, until its answer arrives', async () => {
  const phone = device()
  const first = phone.open()
  let finish = (_: string) => {}
  const sending = first.send('message', words('两处'), () => new Promise<string>((done) => (finish = done)))
  await phone.pass(0)
  const second = phone.open()
  await second.ready
  expect([states(second), states(phone.open('somebody else'))]).toEqual([['id1 doubtful'], []])
  // The second tab has given up, but the first one still gets the answer.
  await phone.pass(9900)
  expect(states(second)).toEqual(['id1 undelivered'])
  finish('好')
  expect(await sending).toBe('好')
  await second.reload()
  expect([states(first), states(second)]).toEqual([[], []])
})

test('the text of a refused message can be taken back only once, in one tab', async () => {
  const phone = device()
  const outbox = phone.open()
  await outbox.send('message', words('能量不够'), fails('refused')).catch(() => {})
  const next = phone.open()
  await next.ready
  expect([next.take('id1')?.text, next.take('id1')]).toEqual(['能量不够', undefined])
  await phone.pass(0)
  await outbox.reload()
  expect(outbox.take('id1')).toBeUndefined()
  expect(await next.send('message', words('能量不够'), idOf)).toBe('id1')
})

test('a payment with a lost answer keeps its id until it is answered, also after a restart', async () => {
  const phone = device()
  const outbox = phone.open()
  const gift = (key: string): OutboxDraft => ({ place: '10001', key })
  await outbox.send('gift', gift('rose'), fails('doubtful')).catch(() => {})
  expect(await outbox.send('gift', gift('tea'), idOf)).toBe('id2')
  // Works at once, without waiting for `ready`.
  const next = phone.open()
  expect(await next.send('gift', gift('rose'), idOf)).toBe('id1')
  expect(await next.send('gift', gift('rose'), idOf)).toBe('id3')
  // Two days later, the same gift is a new one.
  await next.send('gift', gift('rose'), fails('doubtful')).catch(() => {})
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 172_800_000)
  const later = phone.open()
  await later.ready
  expect(await later.send('gift', gift('rose'), idOf)).toBe('id5')
  now.mockRestore()
})

test('two tabs that pay for the same thing at the same moment pay only once', async () => {
  const phone = device()
  const tabs = [phone.open(), phone.open()]
  await Promise.all(tabs.map(({ ready }) => ready))
  const pay = () => Promise.all(tabs.map((tab) => tab.send('gift', { place: '10001', key: 'rose' }, idOf)))
  const [first, same] = await pay()
  expect(same).toBe(first)
  // after the answer, the same gift is a new one
  const [second] = await pay()
  expect(second).not.toBe(first)
  // the user has tapped in both tabs, but the answer was faster than the second one
  const late = () => phone.open().send('gift', { place: '10001', key: 'rose' }, idOf)
  expect(await late()).toBe(second)
  await phone.pass(1000)
  expect(await late()).not.toBe(second)
})

test.each([
  ['letter', 'id1'],
  // the user may want to give the same thing again
  ['gift', 'id2'],
])('a %s that another tab has sent successfully is sent here with the id %s', async (kind, id) => {
  const phone = device()
  const [first, second] = [phone.open(), phone.open()]
  const draft: OutboxDraft = { place: '10001', key: '雪' }
  await first.send(kind, draft, fails('doubtful')).catch(() => {})
  await second.reload()
  expect(await second.send(kind, draft, idOf)).toBe('id1')
  await phone.pass(1000)
  await first.reload()
  expect(await first.send(kind, draft, idOf)).toBe(id)
  // this tab has got an answer, so the next one is new
  await phone.pass(1000)
  expect(await first.send(kind, draft, idOf)).not.toBe(id)
})

test('a comment that was being sent when the app was killed can be taken back at the next start', async () => {
  const phone = device()
  const comment: OutboxDraft = { place: 'post', key: '好', text: '好' }
  const never = () => new Promise<never>(() => {})
  void phone.open().send('comment', comment, never)
  await phone.pass(0)
  const otherTab = phone.open()
  await otherTab.ready
  // the first tab still waits for the answer
  expect(otherTab.take('id1')).toBeUndefined()
  phone.kill()
  const next = phone.open()
  await next.ready
  expect(next.take('id1')?.text).toBe('好')
  expect(await next.send('comment', comment, idOf)).toBe('id1')
})

test('a refused purchase gets a new id, and one with a lost answer keeps its id', async () => {
  const outbox = device().open()
  const card: OutboxDraft = { place: 'card', key: '' }
  await outbox.send('purchase', card, fails('refused')).catch(() => {})
  await outbox.send('purchase', card, fails('doubtful')).catch(() => {})
  expect(await outbox.send('purchase', card, idOf)).toBe('id2')
  expect(states(outbox)).toEqual([])
})

test('a purchase in doubt keeps its id when the repeat is turned away', async () => {
  const outbox = device().open()
  const card: OutboxDraft = { place: 'card', key: '' }
  const blocked = new RequestFailure('badAnswer', { status: 405, body: '<html>' } as ApiAnswer)
  await outbox.send('purchase', card, fails('doubtful')).catch(() => {})
  for (const error of [new ApiException('登录已过期', 401), new ApiException('太频繁', 429), blocked])
    await expect(outbox.send('purchase', card, () => Promise.reject(error))).rejects.toBe(error)
  expect(await outbox.send('purchase', card, idOf)).toBe('id1')
})

test('an undelivered request to continue a reply is forgotten when the user sends something else', async () => {
  const phone = device()
  const outbox = phone.open()
  const goOn: OutboxDraft = { place: '10001', key: 'after 7' }
  await outbox.send('message', goOn, fails('undelivered')).catch(() => {})
  expect(await outbox.send('message', goOn, idOf)).toBe('id1')
  await outbox.send('message', goOn, fails('undelivered')).catch(() => {})
  expect(await outbox.send('message', words('换个话题'), idOf)).toBe('id3')
  expect(states(outbox)).toEqual([])
  void outbox.send('message', goOn, () => new Promise<never>(() => {}))
  outbox.close()
  expect(states(outbox)).toEqual([])
})

test('only a clear answer of the service counts as a refusal', async () => {
  const answered = (status: number) => new RequestFailure('badAnswer', { status } as ApiAnswer)
  const lost = (kind: FailureKind) => new RequestFailure(kind)
  const worded = (cause: unknown) => new ApiException('', undefined, undefined, cause)
  const refusals = [new ApiException('能量不足', 40201), answered(403), worded(answered(400))]
  const doubts = [answered(504), worded(answered(500)), lost('timeout'), worded(lost('connection')), new TypeError()]
  expect(refusals.map(isRefusal)).toEqual([true, true, true])
  expect([...doubts, new UnclearAnswerError('')].map(isRefusal)).toEqual(Array(6).fill(false))
  // an answer without the id of what was paid
  const readAnswer = async () => requireId(undefined)
  expect(isRefusal(await readAnswer().catch((error) => error))).toBe(false)
})
