import { textOf } from '@/core/json'
import { isUnderWay, judgeFailure, type OutboxDraft, type OutboxEntry, outboxFor, type Verdict } from '@/shared/outbox'
import { isFromUser, type StoryMessage } from '../records/storyMessage'
import type { StorySave } from '../records/storySave'
import type { StoryTurnKind } from '../records/turns'
import { fetchStorySave } from './api'
import type { StoryTurn } from './playStore'
import { StoryStreamFailure } from './storyStream'

/** Once it has a turn, the service goes on without a listener; on a slow link that takes a while. */
export const LEAVING_MS = 10_000

/** A service that is at work says something at least so often; the ids make it safe to ask once more. */
const LONGEST_SILENCE = 60_000

/** What has arrived and brings no scene after so long is the user's to repeat. */
const LONGEST_SCENE = 120_000

/** Nobody knows what came of it. */
export const whyUnheard = (isOffline = false): string =>
  `${isOffline ? '网络连接失败' : '没有收到回应'}，可以重试，不会重复扣能量`

/** When the scenes that are read on this device last gave a sign of life, by request id. */
const heardAt = new Map<string, number>()

export const noteHeard = (id: string) => void heardAt.set(id, performance.now())
export const endHearing = (id: string) => void heardAt.delete(id)

const isHeard = (id: string) => performance.now() - (heardAt.get(id) ?? Number.NEGATIVE_INFINITY) < LONGEST_SILENCE

const judge = (error: unknown): Verdict => ({
  ...judgeFailure(error),
  isEnded: error instanceof StoryStreamFailure && error.hadBegun,
})

/** Every turn: it costs energy, and may carry the user's words. */
export const turnOutbox = outboxFor('story', {
  judge,
  forgetsOvertaken: true,
  async lookUp({ id, place, details, at }) {
    const save = await fetchStorySave(place)
    if (holdsTurn(save, id, Number(details.turnNo))) return 'answered'
    // A scene may take minutes to begin. The save knows nothing of it before its end.
    const hasArrived = save.messages.some(({ clientRequestId }) => clientRequestId === id)
    return isHeard(id) || (hasArrived && Date.now() - at < LONGEST_SCENE) ? 'working' : 'absent'
  },
})

/**
 * Whether a save has the turn of this request, with its scene: what the user said may stand there while that is still
 * being written. Where the lines carry no ids, one more turn than before must be it.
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
    // only what the user has written must never be lost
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

/** After a connection that broke: whether the scene was written after all. Until that is known this waits. */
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

/** Scenes that are written anew; their lines carry the id of the request that did it. */
export const sceneOutbox = outboxFor('storyScene', {
  judge,
  async lookUp({ id, place }) {
    const { messages } = await fetchStorySave(place)
    if (messages.some(({ clientRequestId }) => clientRequestId === id)) return 'answered'
    return isHeard(id) ? 'working' : 'absent'
  },
})
