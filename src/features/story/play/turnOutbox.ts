import { textOf } from '@/core/json'
import { type OutboxDraft, type OutboxEntry, outboxFor } from '@/shared/outbox'
import type { StorySave } from '../records/storySave'
import type { StoryTurnKind } from '../records/turns'
import { fetchStorySave } from './api'
import type { StoryTurn } from './playStore'

/** Turns that are being written to somebody on this device. */
export const heardTurns = new Set<string>()

/** Every turn: it costs energy, and may carry the user's words. */
export const turnOutbox = outboxFor('story', {
  forgetsOvertaken: true,
  async lookUp({ id, place, details }) {
    if (holdsTurn(await fetchStorySave(place), id, Number(details.turnNo))) return 'answered'
    // A scene may take minutes to begin. The save knows nothing of it before its end.
    return heardTurns.has(id) ? 'working' : 'absent'
  },
})

/** Whether a save has the turn of this request. Where its lines carry no ids, one more turn than before must be it. */
export function holdsTurn({ messages }: StorySave, requestId: string, turnsBefore: number): boolean {
  if (messages.some(({ clientRequestId }) => clientRequestId === requestId)) return true
  const newer = messages.filter(({ turnNo }) => turnNo > turnsBefore)
  return newer.length > 0 && newer.every(({ clientRequestId }) => !clientRequestId)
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

/** Scenes that are written anew. Repeating one that nobody has answered is the way to find out. */
export const sceneOutbox = outboxFor('storyScene')
