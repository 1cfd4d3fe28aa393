import type { Locator } from 'playwright'
import type { Person } from './person'

const WORDS = /w\d+x\d+z/g

/** The words of the storm in a text, each once. */
export const wordsIn = (text: string): string[] => [...new Set(text.match(WORDS))]

/** The texts in which each of the words stands. */
export function findWords(texts: readonly string[]): Map<string, string[]> {
  const places = new Map<string, string[]>()
  for (const text of texts) for (const words of wordsIn(text)) places.set(words, [...(places.get(words) ?? []), text])
  return places
}

/**
 * New words behind what stands in the field already, such as words that came back. From then on they must not be lost.
 * A form that is being sent takes none.
 */
export async function write(person: Person, field: Locator, before = '') {
  await field.press('ControlOrMeta+End')
  // A page on its way out refuses the focus. The browser would still put words where the caret has been; no keyboard does.
  if (!(await field.evaluate((one) => one === document.activeElement))) throw new Error('the form is busy')
  const words = person.newWords()
  await person.page.keyboard.insertText(`${before}${words}`)
  if (!(await field.inputValue()).includes(words)) throw new Error('the form is busy')
  person.typed(words)
}
