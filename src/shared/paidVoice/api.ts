import { apiGet, apiPost, type GetInput, raisingCall } from '@/core/api'
import { pickInt, pickTextOr, readTruthy } from '@/core/fields'
import { asJsonObject } from '@/core/json'

/** The price and state of a line's speech. */
export interface VoiceQuote {
  /** Whether the agent has a voice at all. */
  readonly available: boolean
  readonly generated: boolean
  readonly processing: boolean
  readonly energyCost: number
  readonly billableCharacters: number
  /** Empty until the voice is made. */
  readonly audioUrl: string
}

/** The path for a line's speech: GET loads the quote, POST makes the speech. */
export interface VoiceRoad {
  readonly path: string
  readonly query?: GetInput['query']
}

/** Making the speech of a long line takes a while. */
const MAKING_WAIT = 120_000

function readVoiceQuote(answer: unknown): VoiceQuote {
  const quote = asJsonObject(answer) ?? {}
  return {
    available: readTruthy(quote.available),
    generated: readTruthy(quote.generated),
    processing: readTruthy(quote.processing),
    energyCost: pickInt(quote, ['energyCost', 'energy_cost']) ?? 0,
    billableCharacters: pickInt(quote, ['billableCharacters', 'billable_characters']) ?? 0,
    audioUrl: pickTextOr(quote, ['audioUrl', 'audio_url']),
  }
}

export const fetchVoiceQuote = async ({ path, query }: VoiceRoad): Promise<VoiceQuote> =>
  readVoiceQuote(await raisingCall('语音费用获取失败', apiGet(path, { query })))

/** Pays at most `maxAcceptedCost`, and once for each request id. */
export async function makeVoice(
  { path, query }: VoiceRoad,
  maxAcceptedCost: number,
  requestId: string,
): Promise<VoiceQuote> {
  const body = { requestId, maxAcceptedCost }
  const options = { receiveTimeout: MAKING_WAIT }
  return readVoiceQuote(await raisingCall('语音生成失败', apiPost(path, { query, body, options })))
}
