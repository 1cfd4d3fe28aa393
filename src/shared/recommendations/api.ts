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
/** Whoever comes home later than this wants new cards. */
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

/** Held until its card has surely taken it over: browsers forget a picture that nobody holds. */
let firstPicture: HTMLImageElement | undefined

/** The first card's picture, as the card will ask for it. */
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

/** Nothing is asked for in the name of somebody whose session is over; one that must be renewed is renewed first. */
async function sendOnceSignedIn(): Promise<ApiEnvelope> {
  // read by then: the home page is drawn as soon as the session is known, and would hold up the request
  const isPersonalized = isOn(PERSONAL_RECOMMENDATIONS)
  if (!(await session.ensureSessionAtStart(() => {}))) throw new Error('nobody is signed in')
  return send({ page: 1, batch: 0 }, isPersonalized)
}

/** Asks for the home page's first cards while its code is still on the way. They are for whoever asks first. */
export function fetchFirstAgentsAhead() {
  if (early && isStillGood(early)) return
  const answer = sendOnceSignedIn()
  const sent = { answer, sentAt: performance.now(), generation: session.generation() }
  early = sent
  // a failure is no answer to keep: whoever comes after it asks anew, the network may be back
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
