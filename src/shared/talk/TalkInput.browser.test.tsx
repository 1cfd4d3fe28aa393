import { createRoot } from 'react-dom/client'
import { expect, test } from 'vitest'
import { stateHolder } from '@/core/holders'
import { TalkInput } from './TalkInput'

test('words that come back just before the first letter is typed stay in front of it', async () => {
  const text = stateHolder('')
  const place = document.body.appendChild(document.createElement('div'))
  const drawn = new Promise<void>((done) => {
    new MutationObserver(() => done()).observe(place, { childList: true, subtree: true })
  })
  const root = createRoot(place)
  root.render(<TalkInput text={text} label="聊天" />)
  await drawn
  text.set('KEPT')
  const field = place.querySelector('textarea') ?? expect.unreachable()
  field.focus()
  document.execCommand('insertText', false, 'NEW')
  expect(text.get()).toBe('KEPT\nNEW')
  await expect.poll(() => field.value).toBe('KEPT\nNEW')
  root.unmount()
})
