import { expect, test } from 'vitest'
import { countWithFlag, flagChanges } from './flagChanges'

/** Requests wait until the test accepts or refuses them. */
function makeChanges() {
  const sent: { id: string; answer: () => void; refuse: () => void }[] = []
  const changes = flagChanges(
    (id) => new Promise<void>((answer, fail) => sent.push({ id, answer, refuse: () => fail(new Error(id)) })),
  )
  const onOf = (id: string) => changes.state.get().get(id)?.on
  return { changes, sent, onOf }
}

test('a second tap is ignored while the first is being saved, and a refusal undoes only its own change', async () => {
  const { changes, sent, onOf } = makeChanges()
  const one = changes.change('1', true)
  const other = changes.change('2', true)
  expect([await changes.change('1', false), onOf('1')]).toEqual([false, true])
  sent[0]?.refuse()
  sent[1]?.answer()
  await expect(one).rejects.toThrow('1')
  await other
  expect([sent.length, onOf('1'), onOf('2')]).toEqual([2, undefined, true])
})

test('a loaded record replaces changes that were saved before its request, but not later ones', async () => {
  const { changes, sent, onOf } = makeChanges()
  changes.mark('old', true)
  const running = changes.change('running', true)
  let arrive = () => {}
  const record = changes.renewedBy(
    () => new Promise<void>((done) => (arrive = done)),
    () => ['old', 'running', 'tapped', 'other'].map((id) => [id, false]),
  )
  changes.mark('tapped', true)
  sent[0]?.answer()
  await running
  arrive()
  await record
  expect(['old', 'running', 'tapped', 'other'].map(onOf)).toEqual([false, true, true, false])
})

test.each([
  [0, true, false, 0],
  [5, true, false, 4],
  [5, false, true, 6],
  [5, true, true, 5],
])('a count of %i, loaded with the flag %s and shown with the flag %s, is %i', (count, recorded, on, shown) =>
  expect(countWithFlag(count, recorded, on)).toBe(shown),
)
