import { isQuestion } from './sentences'

/** Characters that say nothing about the topic of a sentence. */
const NOISE = /[\s\p{P}\p{S}啊呀哦呢吧嘛啦哈哟]/gu

/** Returns the single characters and the pairs of adjacent characters of a sentence. */
function signsOf(sentence: string): string[] {
  const text = sentence.replace(NOISE, '').replace(/\d+/g, '0') || sentence
  return [...new Set([...text, ...Array.from(text.slice(1), (sign, place) => `${text[place]}${sign}`)])]
}
/** Adds a question mark to questions, so that they are more similar to other questions. */
const signsOfAll = (sentence: string) => [...signsOf(sentence), ...(isQuestion(sentence) ? ['？'] : [])]

/** Compares sentences with examples by their common characters. A character counts more if few examples contain it. */
export function openExamples<T extends { readonly text: string }>(examples: readonly T[]) {
  const all = examples.map((example) => ({ example, signs: signsOfAll(example.text) }))
  const holders = new Map<string, typeof all>()
  for (const one of all) for (const sign of one.signs) holders.set(sign, [...(holders.get(sign) ?? []), one])
  const weigh = (signs: readonly string[]) =>
    signs.reduce((sum, sign) => sum + Math.log(1 + all.length / (1 + (holders.get(sign)?.length ?? 0))), 0)
  const weights = new Map(all.map((one) => [one, weigh(one.signs)]))

  return {
    /**
     * Returns the examples that have something in common with the sentence, the most similar first. `likeness` is at
     * most 1.
     */
    rank(sentence: string) {
      const signs = signsOfAll(sentence)
      const shared = new Map<(typeof all)[number], string[]>()
      for (const sign of signs)
        for (const one of holders.get(sign) ?? []) shared.set(one, [...(shared.get(one) ?? []), sign])
      const whole = weigh(signs)
      return [...shared]
        .map(([one, common]) => ({
          example: one.example,
          likeness: (2 * weigh(common)) / (whole + (weights.get(one) ?? 0)),
        }))
        .sort((one, other) => other.likeness - one.likeness)
    },
    /** Returns how much of the question the sentence contains, from 0 to 1. */
    cover(question: string, sentence: string): number {
      const asked = signsOf(question)
      const held = new Set(signsOf(sentence))
      return weigh(asked.filter((sign) => held.has(sign))) / weigh(asked)
    },
  }
}
