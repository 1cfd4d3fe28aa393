import { ApiException, apiGet, apiPost, apiStream, askObject, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject, readInt, readObjectList } from '@/core/json'
import { readSavePersona, type SavePersona, savePersonaToJson } from '@/features/talk/personas'
import { playAgentCard } from '@/shared/agents'
import { setSurely } from '@/shared/outbox'
import { readStoryMessage, type StoryMessage } from '../records/storyMessage'
import { readStorySave, type StorySave } from '../records/storySave'
import { type StoryTurnKind, TURN_KINDS } from '../records/turns'
import { readStoryEvents, type StoryStreamEvent } from './storyStream'

const pathOf = (conversationId: string, ...rest: string[]) =>
  ['/story/conversations', ...[conversationId, ...rest].map(encodePathSegment)].join('/')

/** Throws if the answer contains no save. */
function requireSave(data: unknown, failed: string): StorySave {
  const save = readStorySave(data)
  if (!save.conversationId) throw new ApiException(failed)
  return save
}

export async function fetchStorySave(conversationId: string): Promise<StorySave> {
  const failed = '故事存档加载失败'
  return requireSave(await raisingCall(failed, apiGet(pathOf(conversationId))), failed)
}

export const OLDER_LINES = 50

export async function fetchOlderLines(conversationId: string, before: number): Promise<StoryMessage[]> {
  const query = { limit: OLDER_LINES, before }
  const data = await raisingCall('更早的故事记录加载失败', apiGet(pathOf(conversationId, 'messages'), { query }))
  return readObjectList(data, readStoryMessage)
}

/** Limits the time between two parts, not the total time. A scene may take minutes to begin. */
const SCENE_WAIT = { receiveTimeout: 480_000 }

export interface TurnRequest {
  readonly conversationId: string
  readonly kind: StoryTurnKind
  readonly text: string
  readonly twistId: string | undefined
  readonly targetId: string | undefined
  readonly modelType: number
  /** A repeat has the same id, so that the scene is only written and paid once. */
  readonly requestId: string
}

/** Returns the events of a turn while it is being written. The request is sent when the first one is read. */
export async function* openTurnStream(turn: TurnRequest, signal: AbortSignal): AsyncGenerator<StoryStreamEvent, void> {
  const { wire, sendsText } = TURN_KINDS[turn.kind]
  const body = {
    kind: wire,
    ...(sendsText && { content: turn.text }),
    model_type: turn.modelType,
    client_request_id: turn.requestId,
    stream_mode: 'full_text',
    ...(turn.targetId && { target_model_id: turn.targetId }),
    ...(turn.twistId && { twist_id: turn.twistId }),
  }
  const path = pathOf(turn.conversationId, 'chat', 'stream')
  yield* readStoryEvents(await apiStream(path, { body, options: SCENE_WAIT, signal }))
}

/** Writes the last scene again, in other words. */
export async function* openSceneStream(
  conversationId: string,
  turnId: string,
  modelType: number,
  requestId: string,
  signal: AbortSignal,
): AsyncGenerator<StoryStreamEvent, void> {
  const body = { model_type: modelType, client_request_id: requestId, stream_mode: 'full_text' }
  const path = pathOf(conversationId, 'turns', turnId, 'regenerate', 'stream')
  yield* readStoryEvents(await apiStream(path, { body, options: SCENE_WAIT, signal }))
}

/** Returns the number of deleted turns. */
export async function rewindStory(conversationId: string, turnId: string): Promise<number> {
  const call = apiPost(pathOf(conversationId, 'turns', turnId, 'rewind'))
  return readInt((await askObject('故事回溯失败', call)).deleted_turns)
}

/** Creates a new save with everything up to this line, or with all lines if there is no id. */
export async function forkStorySave(
  conversationId: string,
  messageId: string | undefined,
  requestId: string,
): Promise<StorySave> {
  const failed = '另开分支失败'
  const body = { message_id: messageId || undefined, request_id: requestId }
  return requireSave(await raisingCall(failed, apiPost(pathOf(conversationId, 'fork'), { body })), failed)
}

export interface StoryPlayer {
  readonly playerName?: string
  readonly playerRole?: string
}

/** Without a request id, the current save is continued if there is one. */
export async function createStorySave(
  storyId: string,
  player: StoryPlayer = {},
  requestId?: string,
): Promise<StorySave> {
  const failed = '故事存档创建失败'
  const body = {
    new_save: requestId !== undefined,
    request_id: requestId,
    player_name: player.playerName?.trim() || undefined,
    player_role: player.playerRole?.trim() || undefined,
  }
  const path = `/story/${encodePathSegment(storyId)}/conversations`
  return requireSave(await raisingCall(failed, apiPost(path, { body })), failed)
}

export const playCardAnew = async (cardId: string, requestId: string): Promise<StorySave> =>
  readStorySave(await playAgentCard(cardId, requestId))

/** Returns the persona as the service has saved it. */
export async function storeSavePersona(conversationId: string, persona: SavePersona): Promise<SavePersona> {
  const body = savePersonaToJson(persona)
  const send = () => raisingCall('存档人设保存失败', apiPost(pathOf(conversationId, 'persona'), { body }))
  const stored = asJsonObject(await setSurely(send))
  return stored ? readSavePersona(stored) : persona
}
