import { NARRATOR_ID } from '@/shared/stories'
import { LOCAL_ORDER, type StoryMessage } from '../records/storyMessage'
import { type StoryTurnKind, TURN_KINDS } from '../records/turns'
import type { StoryStreamEvent } from './storyStream'

type Messages = readonly StoryMessage[]

const isStreaming = ({ streaming }: StoryMessage) => streaming

export const withoutStreaming = (messages: Messages): Messages =>
  messages.some(isStreaming) ? messages.filter((message) => !message.streaming) : messages

function speakerType({ senderType, speakerId }: StoryStreamEvent): 'NARRATOR' | 'CHARACTER' {
  const named = senderType?.toUpperCase()
  if (named === 'NARRATOR' || named === 'CHARACTER') return named
  return speakerId === NARRATOR_ID ? 'NARRATOR' : 'CHARACTER'
}

/** Turns the events of a stream into lines. Each save on the page needs a new one. */
export function createTurnAssembler(conversationId: string) {
  let order = LOCAL_ORDER
  let placeholders = 0
  let turnId: string | undefined

  const makeLine = (fields: Pick<StoryMessage, 'id' | 'senderType' | 'senderName'> & Partial<StoryMessage>) => ({
    conversationId,
    turnId: undefined,
    turnNo: 0,
    senderId: undefined,
    avatarUrl: '',
    content: '',
    messageSource: 'CHAT',
    clientRequestId: undefined,
    messageOrder: ++order,
    streaming: false,
    failed: false,
    ...fields,
  })

  function beginSpeaker(messages: Messages, event: StoryStreamEvent): Messages {
    const senderType = speakerType(event)
    const line = makeLine({
      id: `stream-${event.turnId ?? turnId}-${placeholders++}`,
      turnId: event.turnId ?? turnId,
      senderType,
      senderId: event.speakerId,
      senderName: event.speakerName ?? (senderType === 'NARRATOR' ? '旁白' : '角色'),
      avatarUrl: event.avatarUrl ?? '',
      streaming: true,
    })
    // If the end of a line wasn't reported, its text is kept.
    return [...messages.map((message) => (message.streaming ? { ...message, streaming: false } : message)), line]
  }

  function endSpeaker(messages: Messages, place: number, event: StoryStreamEvent): Messages {
    const { storyMessage: stored, messageId, content } = event
    const open = messages[place]
    if (stored && messages.some(({ id }) => id === stored.id)) return open ? messages.toSpliced(place, 1) : messages
    if (!open) return stored ? [...messages, stored] : messages
    const line = { ...open, id: messageId ?? open.id, content: content ?? open.content, streaming: false }
    return messages.with(place, stored ?? line)
  }

  return {
    /** The user's own line, until the service has stored it. */
    makeUserLine: (requestId: string, kind: StoryTurnKind, content: string): StoryMessage =>
      makeLine({
        id: `local-user-${requestId}`,
        senderType: 'USER',
        senderName: '我',
        content,
        messageSource: TURN_KINDS[kind].source,
        clientRequestId: requestId,
      }),

    /** Returns the same list if the event changes nothing. */
    apply(messages: Messages, event: StoryStreamEvent, requestId?: string): Messages {
      const place = messages.findLastIndex(isStreaming)
      const open = messages[place]
      switch (event.type) {
        case 'turn_start': {
          turnId = event.turnId ?? turnId
          const isOwn = (message: StoryMessage) => message.clientRequestId === requestId && message.turnId === undefined
          if (!requestId || !turnId || !messages.some(isOwn)) return messages
          return messages.map((message) => (isOwn(message) ? { ...message, turnId } : message))
        }
        case 'speaker_start':
          return beginSpeaker(messages, event)
        case 'delta':
          return open ? messages.with(place, { ...open, content: event.content ?? '' }) : messages
        case 'speaker_done':
          return endSpeaker(messages, place, event)
        case 'speaker_error':
        case 'speaker_discard':
          return open ? messages.toSpliced(place, 1) : messages
        case 'done':
        case 'error':
          return withoutStreaming(messages)
        default:
          return messages
      }
    },
  }
}
