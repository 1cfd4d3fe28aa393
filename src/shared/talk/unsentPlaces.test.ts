import { expect, test } from 'vitest'
import { createUnsentPlaces } from './unsentPlaces'

test('an unanswered message keeps its position if its neighbours get new ids or are sent again', () => {
  const places = createUnsentPlaces<{ id: string }>()
  const show = (served: string, ...unsent: string[]) => {
    const entries = unsent.map((id) => ({ message: { id }, after: '2' }))
    const lines = places.insert(
      [...served].map((id) => ({ id })),
      entries,
    )
    return lines.map(({ id }) => id).join('')
  }
  places.say('a', '1')
  places.say('b', 'a')
  expect(show('12', 'a', 'b')).toBe('1ab2')
  // the service has received and answered the first message
  places.settle('a', '3')
  expect(show('1345', 'b')).toBe('13b45')
  places.say('c', 'b')
  places.say('b', '5')
  expect(show('1345', 'b', 'c')).toBe('13c45b')
  // a message from an earlier visit
  expect(show('123', 'd')).toBe('12d3')
})
