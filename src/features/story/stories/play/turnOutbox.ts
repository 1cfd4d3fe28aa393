import { textOf } from '@/core/json'
import { isUnderWay, judgeFailure, type OutboxDraft, type OutboxEntry, outboxFor, type Verdict } from '@/shared/outbox'
import { isFromUser, type StoryMessage } from '../records/storyMessage'
import type { StorySave } from '../records/storySave'
import type { StoryTurnKind } from '../records/turns'
import { fetchStorySave } from './api'
import type { StoryTurn } from './playStore'
import { StoryStreamFailure } from './storyStream'

/**
 * How long a request is kept open after its page was closed. The service continues without a connection, but on a slow
 * one it takes a while to receive the request.
 */
export const LEAVING_MS = 10_000

/**
 * While the service is working, it sends something at least this often. After a longer silence, the request can be
 * repeated, because its id prevents a second scene.
 */
const LONGEST_SILENCE = 60_000

/** If a turn has arrived but has no scene after this time, the user can repeat it. */
const LONGEST_SCENE = 120_000

/** The text for a turn whose outcome is unknown. */
export const whyUnheard = (isOffline = false): string =>
  `${isOffline ? '网络连接失败' : '没有收到回应'}，可以重试，不会重复扣能量`

/** When the service last sent something for each scene that is being read on this device, by request id. */
const heardAt = new Map<string, number>()

export const noteHeard = (id: string) => void heardAt.set(id, performance.now())
export const endHearing = (id: string) => void heardAt.delete(id)

const isHeard = (id: string) => performance.now() - (heardAt.get(id) ?? Number.NEGATIVE_INFINITY) < LONGEST_SILENCE

const judge = (error: unknown): Verdict => ({
  ...judgeFailure(error),
  isEnded: error instanceof StoryStreamFailure && error.hadBegun,
})

/** All turns are in an outbox: they cost energy and may contain the user's text. */
export const turnOutbox = outboxFor('story', {
  judge,
  forgetsOvertaken: true,
  async lookUp({ id, place, details, at }) {
    const save = await fetchStorySave(place)
    if (holdsTurn(save, id, Number(details.turnNo))) return 'answered'
    // A scene may take minutes, and the save only contains it after its end.
    const hasArrived = save.messages.some(({ clientRequestId }) => clientRequestId === id)
    return isHeard(id) || (hasArrived && Date.now() - at < LONGEST_SCENE) ? 'working' : 'absent'
  },
})

/**
 * Whether a save contains the turn of this request with its scene. The user's line alone isn't enough, because the
 * scene may still be being written. If the lines have no request ids, any new turn counts.
 */
export function holdsTurn({ messages }: StorySave, requestId: string, turnsBefore: number): boolean {
  const own = messages.find(({ clientRequestId }) => clientRequestId === requestId)
  const isOfTurn = ({ clientRequestId, turnId }: StoryMessage) =>
    clientRequestId === requestId || (turnId !== undefined && turnId === own?.turnId)
  const newer = messages.filter(({ turnNo }) => turnNo > turnsBefore)
  const turn = own ? messages.filter(isOfTurn) : newer.every(({ clientRequestId }) => !clientRequestId) ? newer : []
  return turn.some((line) => !isFromUser(line))
}

export function draftTurn({ conversationId, turnNo }: StorySave, turn: StoryTurn): OutboxDraft {
  const { kind, text, twistId = '', targetId = '' } = turn
  return {
    place: conversationId,
    key: [kind, twistId, text].join(' '),
    // only text that the user has written must be kept
    text: kind === 'message' ? text : '',
    details: { kind, text, twistId, targetId, turnNo },
  }
}

export const turnOf = ({ details }: OutboxEntry): StoryTurn => ({
  kind: textOf(details.kind) as StoryTurnKind,
  text: textOf(details.text),
  twistId: textOf(details.twistId) || undefined,
  targetId: textOf(details.targetId) || undefined,
})

/** Resolves when it is clear whether a scene was written although its connection broke. */
export const wasSceneWritten = (conversationId: string, turnId: string): Promise<boolean> =>
  new Promise((done) => {
    const look = () => {
      const entry = sceneOutbox.state.get().find(({ place, key }) => place === conversationId && key === turnId)
      if (entry && isUnderWay(entry)) return
      unwatch()
      done(entry === undefined)
    }
    const unwatch = sceneOutbox.state.watch(look)
    look()
  })

/** Scenes that are written again. Their lines contain the id of the request. */
export const sceneOutbox = outboxFor('storyScene', {
  judge,
  async lookUp({ id, place }) {
    const { messages } = await fetchStorySave(place)
    if (messages.some(({ clientRequestId }) => clientRequestId === id)) return 'answered'
    return isHeard(id) ? 'working' : 'absent'
  },
})
