/*
 * Quotes and sells speech for single lines; `make` checks and charges the price that `quote`
 * gives, then marks the line as made.
 */
import { refuse } from '../../http/answers'
import type { Person } from '../../world/records'
import { answerOnce } from '../answerOnce'
import { speechPrice } from '../languageModels'

/** The body of a request for speech. */
export const VOICE_ORDER = { requestId: 'text', maxAcceptedCost: 'int' } as const

/** Turns single lines of agents into speech. Users pay once for each line. */
export function lineVoices() {
  const once = answerOnce()
  const made = new Set<string>()

  function quote(lineId: string, text: string) {
    // Spreading counts code points, so an emoji that takes two units in `length` counts as one.
    const billableCharacters = [...text.trim()].length
    const isMade = made.has(lineId)
    return {
      available: true,
      generated: isMade,
      processing: false,
      energyCost: speechPrice(text),
      billableCharacters,
      audioUrl: isMade ? `/media/voices/${lineId}.wav` : '',
    }
  }

  return {
    quote,
    make: (user: Person, lineId: string, text: string, order: { requestId: string; maxAcceptedCost: number }) =>
      once(user, order.requestId, () => {
        const { generated, energyCost } = quote(lineId, text)
        // Checked before paying, so nobody is charged more than they agreed to. The line is marked
        // as made only after the payment.
        if (energyCost > order.maxAcceptedCost) throw refuse(400, '价格有变化，请重新确认')
        if (!generated) user.purse.pay('energy', energyCost, '语音播放')
        made.add(lineId)
        return quote(lineId, text)
      }),
  }
}
