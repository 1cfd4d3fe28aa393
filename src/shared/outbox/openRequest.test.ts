import { expect, test } from 'vitest'
import { ApiException, RequestFailure } from '@/core/api'
import type { ApiAnswer } from '@/core/api/exchange'
import { type Attempt, advanceAttempt, isTravelling } from './openRequest'

const lost = new RequestFailure('connection')
const givenUp = new RequestFailure('badAnswer', { status: 504 } as ApiAnswer)
const [tooOften, refused] = [new ApiException('太频繁', 429), new ApiException('不行', 400)]

const attempt = (state: Attempt['state']): Attempt => ({ key: 'a', id: '1', at: 0, state })

test.each<[Attempt['state'], unknown, Attempt['state'] | undefined]>([
  ['sent', lost, 'sent'],
  ['sent', givenUp, 'late'],
  ['sent', new RequestFailure('timeout'), 'late'],
  ['sent', tooOften, undefined],
  ['sent', refused, undefined],
  ['repeated', lost, 'repeated'],
  ['repeated', givenUp, 'late'],
  ['repeated', tooOften, 'repeated'],
  ['repeated', refused, 'refused'],
  ['refused', lost, 'refused'],
  ['refused', givenUp, 'late'],
  ['refused', tooOften, 'refused'],
  ['refused', refused, undefined],
])('a request in the state "%s" with the error "%s" changes to "%s"', (state, error, next) => {
  expect(advanceAttempt(attempt(state), { what: 'failed', error }, 5)?.state).toBe(next)
})

test('a repeat keeps the id, and the state if the last try was refused', () => {
  const states = (['sent', 'repeated', 'late', 'refused'] as const).map((state) => {
    const again = advanceAttempt(attempt(state), { what: 'again' }, 5)
    return [again?.id, again?.at, again?.state]
  })
  const repeated = ['1', 5, 'repeated']
  expect(states).toEqual([repeated, repeated, repeated, ['1', 5, 'refused']])
})

test('a request that was given up may still arrive for some seconds, unless the clock was set back', () => {
  const late = { ...attempt('late'), at: 3_600_000 }
  const travels = [0, 7000, 9000, -3_600_000].map((later) => isTravelling(late, late.at + later))
  expect([...travels, isTravelling({ ...late, state: 'sent' }, late.at)]).toEqual([true, true, false, false, false])
})
