import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type StateHolder, stateHolder, useHolder } from '@/core/holders'
import { guardTaps } from '@/core/router/guardTaps'
import { middleOf, tap } from '@/core/testTaps'
import { withoutLines, withReturned } from './returnedWords'
import { TalkInput } from './TalkInput'

/** Chromium can simulate an input method with this. The types don't contain `send`. */
const browser = cdp() as unknown as { send: (method: string, params: object) => Promise<unknown> }
const compose = (text: string) =>
  browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
const accept = (text: string) => browser.send('Input.insertText', { text })

test('a change to the text right after the input was drawn is not lost when the user types', async () => {
  const text = stateHolder('SENT')
  const place = document.body.appendChild(document.createElement('div'))
  const drawn = new Promise<void>((done) => {
    new MutationObserver(() => done()).observe(place, { childList: true, subtree: true })
  })
  const root = createRoot(place)
  root.render(<TalkInput text={text} label="聊天" />)
  await drawn
  const field = place.querySelector('textarea') ?? expect.unreachable()
  field.focus()
  /** Types at the moment of a real key: React has rendered, but may not have run its effects. */
  const type = async (letter: string) => {
    await Promise.resolve().then(() => Promise.resolve())
    document.execCommand('insertText', false, letter)
  }
  text.set('')
  await type('N')
  await type('E')
  text.set((typed) => `KEPT\n${typed}`)
  await type('W')
  expect([text.get(), field.value]).toEqual(['KEPT\nNEW', 'KEPT\nNEW'])
  root.unmount()
})

test('returned text waits until a composed word is accepted, and sending empties the input at once', async () => {
  const text = stateHolder('')
  const screen = await render(<TalkInput text={text} label="聊天" />)
  const field = screen.getByLabelText('聊天').element() as HTMLTextAreaElement
  field.focus()
  await compose('ni')
  text.set((typed) => `KEPT\n${typed}`)
  await compose('nihao')
  expect([text.get(), field.value]).toEqual(['KEPT\nnihao', 'nihao'])
  await accept('你好')
  expect([text.get(), field.value]).toEqual(['KEPT\n你好', 'KEPT\n你好'])
  // the same if a second text is given back, and if the first one has arrived after all
  await compose('ma')
  text.set((typed) => withReturned(typed, 'NEXT', ['KEPT']))
  await compose('man')
  text.set((typed) => withoutLines(typed, 'KEPT'))
  await accept('吗')
  expect([text.get(), field.value]).toEqual(['NEXT\n你好吗', 'NEXT\n你好吗'])
  await compose('ma')
  text.set('')
  await expect.poll(() => field.value).toBe('')
  await accept('x')
  expect([text.get(), field.value]).toEqual(['x', 'x'])
})

function InputWithTools({ text, open }: { text: StateHolder<string>; open: () => void }) {
  const hasText = useHolder(text) !== ''
  return (
    <TalkInput text={text} label="聊天">
      <button key={String(hasText)} type="button" onClick={hasText ? () => text.set('') : open}>
        {hasText ? '发送' : '更多'}
      </button>
    </TalkInput>
  )
}

test('the second tap of a slow double tap on "send" does not press the button that replaces it', async () => {
  const stop = guardTaps(() => false)
  const text = stateHolder('在吗')
  const open = vi.fn()
  const screen = await render(<InputWithTools text={text} open={open} />)
  const place = middleOf(screen.getByText('发送').element())
  tap(place)
  await new Promise((done) => setTimeout(done, 400))
  tap(place)
  expect([text.get(), open.mock.calls]).toEqual(['', []])
  await new Promise((done) => setTimeout(done, 100))
  tap(place)
  expect(open).toHaveBeenCalledOnce()
  stop()
})
