import type { Locator } from 'playwright'
import type { Person } from './person'

const WORDS = /w\d+x\d+z/g

/** The different words of the storm in a text. */
export const wordsIn = (text: string): string[] => [...new Set(text.match(WORDS))]

/** For each word of the storm, the texts that contain it. */
export function findWords(texts: readonly string[]): Map<string, string[]> {
  const places = new Map<string, string[]>()
  for (const text of texts) for (const words of wordsIn(text)) places.set(words, [...(places.get(words) ?? []), text])
  return places
}

/**
 * Adds a new word to the text in a field. From then on it must not be lost. Fails while a form is being sent, which
 * accepts no text.
 */
export async function write(person: Person, field: Locator, before = '') {
  await field.press('ControlOrMeta+End')
  // A closing page has no focus, and a user couldn't type there. `insertText` would still write at the last position of
  // the caret.
  if (!(await field.evaluate((one) => one === document.activeElement))) throw new Error('the form is busy')
  const words = person.newWords()
  await person.page.keyboard.insertText(`${before}${words}`)
  if (!(await field.inputValue()).includes(words)) throw new Error('the form is busy')
  person.typed(words)
}

/**
 * Without texts that the person has continued, in what was sent later or in `unsent`. The app has told them that the
 * beginning had already arrived. `texts` begins with the oldest, because a beginning that arrives last is a fault.
 */
export const withoutBeginnings = (texts: readonly string[], unsent = ''): string[] =>
  texts.filter((text, index) => {
    const later = [...texts.slice(index + 1), unsent]
    return !later.some((other) => other !== text && other.startsWith(text))
  })
