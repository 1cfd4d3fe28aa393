import { expect, test } from 'vitest'
import { typedLines } from './typedLines'

/** As the app finds it when it starts. */
async function readAgain(id: string) {
  const line = typedLines('game').of(id)
  await new Promise((done) => setTimeout(done, 20))
  return line.get()
}

test('half a line outlives the app, until it is said', async () => {
  const line = typedLines('game').of('1')
  line.set('写了一半')
  await expect.poll(() => readAgain('1')).toBe('写了一半')
  expect(await readAgain('2')).toBe('')
  line.set('')
  await expect.poll(() => readAgain('1')).toBe('')
})
