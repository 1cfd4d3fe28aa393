import { ApiException, readEventStream, type StreamItem } from '@/core/api'
import { asJsonObject, isAbsent, type JsonObject, parseJson, readOptionalRawText, textOf } from '@/core/json'
import { checkStreamRestriction, handleSafetyEvent } from '@/shared/accountWarnings'
import { readStoryMessage, type StoryMessage } from '../records/storyMessage'
import { readStoryState, type StoryState } from '../records/storyState'

/** What the service tells while it writes a scene. */
export interface StoryStreamEvent {
  readonly type: string
  readonly turnId?: string
  readonly messageId?: string
  readonly speakerId?: string
  readonly speakerName?: string
  readonly avatarUrl?: string
  /** All that the speaker has said so far. */
  readonly content?: string
  readonly status?: string
  readonly code?: string
  readonly message?: string
  /** The finished line as it is stored. */
  readonly storyMessage?: StoryMessage
  readonly senderType?: string
  readonly state?: StoryState
}

/** The service itself says that a turn came to nothing. */
export class StoryStreamFailure extends ApiException {
  override name = 'StoryStreamFailure'
  constructor(
    { code }: StoryStreamEvent,
    message: string,
    /** Otherwise it was refused before anything was written. */
    readonly hadBegun: boolean,
  ) {
    super(message, Number(code) || undefined, { code, message })
  }
}

const MALFORMED = '故事流事件格式错误'

function readStoryEvent(object: JsonObject, name: string): StoryStreamEvent {
  const line = asJsonObject(object.story_message)
  const state = asJsonObject(object.state)
  return {
    type: readOptionalRawText(object.type) ?? name,
    turnId: readOptionalRawText(object.turn_id),
    messageId: readOptionalRawText(object.message_id),
    speakerId: readOptionalRawText(object.model_id),
    speakerName: readOptionalRawText(object.model_name),
    avatarUrl: readOptionalRawText(object.avatar_url),
    content: readOptionalRawText(object.content),
    status: readOptionalRawText(object.status),
    code: readOptionalRawText(object.code),
    message: readOptionalRawText(object.message),
    storyMessage: line && readStoryMessage(line),
    senderType: readOptionalRawText(object.sender_type),
    state: state && readStoryState(state),
  }
}

/** A refusal that came as plain JSON in place of a stream, read as the stream would have told it. */
function readPlainRefusal(object: JsonObject): StoryStreamEvent | undefined {
  const code = textOf(object.code).trim()
  if (['', '0', '200'].includes(code)) return undefined
  const message = object.message ?? object.msg
  return { type: 'error', code, message: isAbsent(message) ? undefined : textOf(message) }
}

function decodeItem({ event, data, isPlain }: StreamItem): StoryStreamEvent | undefined {
  // Marks the end for some services; the answer itself ends a moment later.
  if (data.trim() === '[DONE]') return undefined
  let object: JsonObject | undefined
  try {
    object = asJsonObject(parseJson(data))
  } catch {
    object = undefined
  }
  if (!object) throw new Error(MALFORMED)
  if (handleSafetyEvent(event, object)) return undefined
  const decoded = isPlain ? readPlainRefusal(object) : readStoryEvent(object, event)
  if (decoded?.type === 'error') checkStreamRestriction(object)
  return decoded
}

export async function* readStoryEvents(
  stream: ReadableStream<Uint8Array<ArrayBuffer>>,
): AsyncGenerator<StoryStreamEvent, void> {
  for await (const item of readEventStream(stream)) {
    const event = decodeItem(item)
    if (event) yield event
  }
}
