import { isQuestion } from './sentences'

/** Signs and words that say nothing of what a sentence is about. */
const NOISE = /[\s\p{P}\p{S}啊呀哦呢吧嘛啦哈哟]/gu

/** The characters and the pairs of characters of a sentence, and whether it asks. */
function signsOf(sentence: string): Set<string> {
  const text = sentence.replace(NOISE, '').replace(/\d+/g, '0') || sentence
  const pairs = Array.from(text.slice(1), (sign, place) => `${text[place]}${sign}`)
  return new Set([...text, ...pairs, ...(isQuestion(sentence) ? ['？'] : [])])
}

/**
 * Answers which examples have something in common with a sentence, the most alike first: a likeness of 1 is the example
 * itself. What stands in few examples counts more than what stands in many.
 */
export function openExamples<T extends { readonly text: string }>(examples: readonly T[]) {
  const signs = examples.map(({ text }) => signsOf(text))
  const holders = new Map<string, number[]>()
  for (const [place, own] of signs.entries())
    for (const sign of own) {
      const known = holders.get(sign)
      if (known) known.push(place)
      else holders.set(sign, [place])
    }
  const weigh = (sign: string) => Math.log(1 + examples.length / (1 + (holders.get(sign)?.length ?? 0)))
  const weighAll = (all: Iterable<string>) => [...all].reduce((sum, sign) => sum + weigh(sign), 0)
  const weights = signs.map(weighAll)

  return (sentence: string) => {
    const heard = signsOf(sentence)
    const whole = weighAll(heard)
    const shared = new Map<number, number>()
    for (const sign of heard)
      for (const place of holders.get(sign) ?? []) shared.set(place, (shared.get(place) ?? 0) + weigh(sign))
    return [...shared]
      .map(([place, common]) => ({
        example: examples[place] as T,
        likeness: (2 * common) / (whole + (weights[place] ?? 0)),
      }))
      .sort((one, other) => other.likeness - one.likeness)
  }
}
