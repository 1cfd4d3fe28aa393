/*
 * Types, pastes and composes words in a real text field, then compares what the element contains
 * with what onChange was told. The two can differ while a word is being composed. The show helper
 * mounts the field under a holder that plays the parent: onChange records the text and sets the
 * holder, whose text returns as the value. The last test renders its field without that helper,
 * since it is about height and scrolling only.
 */
import { expect, test } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type StateHolder, stateHolder, useHolder } from '@/core/holders'
import { toastSlot } from '../feedback/slots'
import { LineLimitFormatter } from './formatters'
import { fitHeight } from './GrowingField'
import { TextInput, type TextInputProps } from './TextInput'

/** Chromium's own commands for simulating an input method. The types only have the general session. */
const browser = cdp() as unknown as { send: (method: string, params: object) => Promise<unknown> }
/**
 * Replaces the unfinished word and leaves the caret at its end.
 */
const compose = (text: string) =>
  browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
/**
 * Ends the composition with the final text in place of the unfinished word.
 */
const accept = (text: string) => browser.send('Input.insertText', { text })

interface FormProps extends Partial<TextInputProps> {
  text: StateHolder<string>
  told: string[]
}

function Form({ text, told, ...props }: FormProps) {
  const change = (next: string) => {
    told.push(next)
    text.set(next)
  }
  return <TextInput label="名字" value={useHolder(text)} onChange={change} {...props} />
}

/**
 * Focuses the field, so that composed text and key presses reach it. The returned replace sets the
 * holder directly, as a parent would, and so leaves no trace in told.
 */
async function show(first: string, props: Partial<TextInputProps>) {
  const told: string[] = []
  const text = stateHolder(first)
  await render(<Form text={text} told={told} {...props} />)
  const field = page.getByLabelText('名字')
  const element = field.element() as HTMLInputElement
  element.focus()
  return { told, element, replace: text.set }
}

test('a word that is being composed is not cut before it is accepted', async () => {
  const { told, element } = await show('一二', { maxLength: 4 })
  await compose('nihao')
  expect(element.value).toBe('一二nihao')
  // The parent already gets the text cut to four characters, although the element still shows all
  // seven.
  expect(told.at(-1)).toBe('一二ni')
  await accept('你好吗')
  expect(element.value).toBe('一二你好')
  expect(told.at(-1)).toBe('一二你好')
})

test('the user is told if a pasted text is cut off or has too many lines', async () => {
  const { element } = await show('一二', { maxLength: 4, minLines: 2, formatters: [new LineLimitFormatter()] })
  // An event made by a script inserts nothing, so each paste is measured against the same two
  // characters. Two minimum lines make the field a textarea, which is where the paste handler
  // sits.
  const paste = (text: string) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text', text)
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
    return toastSlot.get()?.text
  }
  // Two characters and two more just reach the limit of 4; a third pasted one goes over it.
  expect([paste('三四'), paste('三四五')]).toEqual([undefined, '最多 4 字，超出的部分没有粘贴进来'])
  // Eight line breaks make nine lines. They exceed the character limit too, but the line rule
  // stands first in the list and the first explanation wins.
  expect(paste('\n'.repeat(8))).toBe('最多 8 行，这段文字没有粘贴进来')
})

test('a search field reports a composed word only when it is accepted', async () => {
  const { told, element } = await show('海', { wholeWords: true })
  await compose('gang')
  expect([element.value, told]).toEqual(['海gang', []])
  await accept('港')
  expect([element.value, told]).toEqual(['海港', ['海港']])
})

test('replacing the text ends the word that is being composed', async () => {
  const { told, element, replace } = await show('海', { maxLength: 4 })
  await compose('gang')
  replace('一二三四')
  await expect.poll(() => element.value).toBe('一二三四')
  await userEvent.keyboard('x')
  // The last report is still the composed text cut to four characters: the replacement bypasses
  // onChange, and the refused x reports nothing.
  expect([element.value, told.at(-1)]).toEqual(['一二三四', '海gan'])
})

test('typing in a full field changes neither the text nor the position of the caret', async () => {
  const { element } = await show('一二三四', { maxLength: 4 })
  element.setSelectionRange(1, 1)
  await userEvent.keyboard('x')
  expect([element.value, element.selectionStart]).toEqual(['一二三四', 1])
})

test('a stored text above the limit can be shortened and retyped, until another text replaces it', async () => {
  const { element, replace } = await show('一二三四五', { maxLength: 2 })
  await userEvent.keyboard('{End}{Backspace}{Backspace}甲乙丙')
  // Two deletions leave three characters, and typing may fill the field up to its stored length of
  // five again, so only the third typed character is refused.
  expect(element.value).toBe('一二三甲乙')
  replace('')
  await expect.poll(() => element.value).toBe('')
  await userEvent.keyboard('甲乙丙')
  // The empty text from outside ends that allowance, and the limit of 2 holds again.
  expect(element.value).toBe('甲乙')
})

// One line renders an input, two lines a textarea, and the two place the caret by different code.
test.for([1, 2])('autofocus puts the caret at the end of the text (%i lines)', async (minLines) => {
  const { element } = await show('一二', { minLines, autoFocus: true })
  expect(element.selectionStart).toBe(2)
})

test('the enter key that accepts a composed word does not submit', async () => {
  let submits = 0
  const { element } = await show('', { onSubmit: () => submits++ })
  await compose('ni')
  element.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }))
  expect(submits).toBe(0)
  await accept('你')
  await userEvent.keyboard('{Enter}')
  expect([submits, element.value]).toEqual([1, '你'])
})

test('measuring a growing field does not scroll the page around it', async () => {
  const screen = await render(
    <div style={{ height: 300, overflowY: 'auto' }}>
      <div style={{ height: 600 }} />
      <TextInput label="故事" value={'一行\n'.repeat(12)} onChange={() => {}} maxLines={20} />
    </div>,
  )
  const field = screen.getByLabelText('故事').element() as HTMLTextAreaElement
  const room = field.parentElement as HTMLElement
  const height = field.offsetHeight
  // At the very end of the scroll range, any moment of shorter content would move the position. It
  // is read back because the browser limits it to the range.
  room.scrollTop = room.scrollHeight
  const place = room.scrollTop
  // Turns off the browser's own sizing, so the height compared below comes from fitHeight.
  field.style.setProperty('field-sizing', 'fixed')
  fitHeight(field)
  expect([field.offsetHeight, room.scrollTop]).toEqual([height, place])
})
