import { ApiException, readEventStream, type StreamItem } from '@/core/api'
import { asJsonObject, isAbsent, type JsonObject, parseJson, readOptionalRawText, textOf } from '@/core/json'
import { checkStreamRestriction, handleSafetyEvent } from '@/shared/accountWarnings'
import { readStoryMessage, type StoryMessage } from '../records/storyMessage'
import { readStoryState, type StoryState } from '../records/storyState'

/** An event that the service sends while it writes a scene. */
export interface StoryStreamEvent {
  readonly type: string
  readonly turnId?: string
  readonly messageId?: string
  readonly speakerId?: string
  readonly speakerName?: string
  readonly avatarUrl?: string
  /** Everything that the speaker has said so far. */
  readonly content?: string
  readonly status?: string
  readonly code?: string
  readonly message?: string
  /** The complete line as it was saved. */
  readonly storyMessage?: StoryMessage
  readonly senderType?: string
  readonly state?: StoryState
}

/** Thrown if the service reports that a turn has failed. */
export class StoryStreamFailure extends ApiException {
  override name = 'StoryStreamFailure'
  constructor(
    { code }: StoryStreamEvent,
    message: string,
    /** If false, the turn was refused before anything was written. */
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

/** Some refusals come as plain JSON instead of a stream. They are turned into an event. */
function readPlainRefusal(object: JsonObject): StoryStreamEvent | undefined {
  const code = textOf(object.code).trim()
  if (['', '0', '200'].includes(code)) return undefined
  const message = object.message ?? object.msg
  return { type: 'error', code, message: isAbsent(message) ? undefined : textOf(message) }
}

function decodeItem({ event, data, isPlain }: StreamItem): StoryStreamEvent | undefined {
  // Some services send this as the end, shortly before they close the stream.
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
