import { apiGet, envelopeCall } from '@/core/api'
import type { ApiEnvelope } from '@/core/api/envelope'
import { asJsonObject, readRawText } from '@/core/json'
import { pictureAddresses } from '@/core/media/addresses'
import { session } from '@/core/session'
import {
  extractItemList,
  RECOMMENDATIONS_PER_PAGE,
  type RecommendationQuery,
  recommendationSort,
} from '../agents/recommendations'
import { isOn, PERSONAL_RECOMMENDATIONS } from '../switches'

const PATIENCE = { sendTimeout: 12_000, receiveTimeout: 12_000 }
/** After this time the early answer is no longer used, because the home page needs new cards. */
const EARLY_FOR_MS = 60_000

async function send(query: RecommendationQuery, isPersonalized = isOn(PERSONAL_RECOMMENDATIONS)): Promise<ApiEnvelope> {
  const { page, gender = '全部', tag = '全部', batch, cardType } = query
  const sort = recommendationSort(query.sort, await isPersonalized)
  return envelopeCall(
    apiGet('/model/random-list', {
      query: {
        page,
        size: RECOMMENDATIONS_PER_PAGE,
        gender,
        tag,
        sort: sort || undefined,
        recommendation_batch: batch > 0 ? batch : undefined,
        card_type: cardType,
      },
      options: PATIENCE,
    }),
  )
}

let early: { answer: Promise<ApiEnvelope>; sentAt: number; generation: number } | undefined

const isStillGood = ({ sentAt, generation }: NonNullable<typeof early>) =>
  generation === session.generation() && performance.now() - sentAt < EARLY_FOR_MS

/** Keeps the picture in memory until its card is shown. Browsers drop pictures without a reference. */
let firstPicture: HTMLImageElement | undefined

/** Loads the first card's picture, with the same URL as the card. */
function loadFirstPicture({ data }: ApiEnvelope) {
  const [address] = pictureAddresses(readRawText(asJsonObject(extractItemList(data)?.[0])?.avatar_url), 'medium')
  if (!address) return
  const picture = new Image()
  picture.fetchPriority = 'high'
  picture.src = address
  firstPicture = picture
  setTimeout(() => {
    if (firstPicture === picture) firstPicture = undefined
  }, EARLY_FOR_MS)
}

/** Renews the session first if necessary. Rejects if the user isn't signed in. */
async function sendOnceSignedIn(): Promise<ApiEnvelope> {
  // read meanwhile, because afterwards rendering the home page would delay it
  const isPersonalized = isOn(PERSONAL_RECOMMENDATIONS)
  if (!(await session.ensureSessionAtStart(() => {}))) throw new Error('nobody is signed in')
  return send({ page: 1, batch: 0 }, isPersonalized)
}

/**
 * Requests the home page's first cards while its code is still loading. The first call of `requestAgents` gets the
 * answer.
 */
export function fetchFirstAgentsAhead() {
  if (early && isStillGood(early)) return
  const answer = sendOnceSignedIn()
  const sent = { answer, sentAt: performance.now(), generation: session.generation() }
  early = sent
  // after a failure, the next call sends a new request, because the network may be back
  const forget = () => {
    if (early === sent) early = undefined
  }
  answer
    .then((envelope) => (envelope.success ? loadFirstPicture(envelope) : forget()))
    .catch((error) => {
      forget()
      console.debug(error)
    })
}

function takeEarly({ page, batch, ...filters }: RecommendationQuery) {
  const isPlain = page === 1 && batch === 0 && Object.values(filters).every((value) => value === undefined)
  if (!early || !isPlain) return undefined
  const taken = early
  early = undefined
  return isStillGood(taken) ? taken.answer : undefined
}

export const requestAgents = (query: RecommendationQuery): Promise<ApiEnvelope> => takeEarly(query) ?? send(query)
