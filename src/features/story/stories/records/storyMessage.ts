import { type JsonObject, readInt, readOptionalRawText, readRawText, textOf } from '@/core/json'
import { NARRATOR_ID } from '@/shared/stories'

/** One line of a save. */
export interface StoryMessage {
  readonly id: string
  readonly conversationId: string
  readonly turnId: string | undefined
  readonly turnNo: number
  /** "USER", "NARRATOR" or "CHARACTER". */
  readonly senderType: string
  readonly senderId: string | undefined
  readonly senderName: string
  readonly avatarUrl: string
  readonly content: string
  /** How the line was made: "OPENING", "CHAT", "SUGGESTION", "CONTINUE", "TWIST" or "FINALE". */
  readonly messageSource: string
  /** The id of the request that started the turn. */
  readonly clientRequestId: string | undefined
  /** The position in the save. Lines that were made on this device come after all saved ones. */
  readonly messageOrder: number
  /** The line is still being written. */
  readonly streaming: boolean
  /** The turn that this line started has failed. */
  readonly failed: boolean
}

export const readStoryMessage = (object: JsonObject): StoryMessage => ({
  id: textOf(object.message_id),
  conversationId: textOf(object.conversation_id),
  turnId: readOptionalRawText(object.turn_id),
  turnNo: readInt(object.turn_no),
  senderType: readRawText(object.sender_type, 'CHARACTER'),
  senderId: readOptionalRawText(object.sender_model_id),
  senderName: readRawText(object.sender_name, '角色'),
  avatarUrl: textOf(object.avatar_url),
  content: textOf(object.content),
  messageSource: readRawText(object.message_source, 'CHAT'),
  clientRequestId: readOptionalRawText(object.client_request_id),
  messageOrder: readInt(object.message_order),
  streaming: false,
  failed: false,
})

/** The first `messageOrder` of lines that were made on this device. */
export const LOCAL_ORDER = 1_000_000_000

export const isFromUser = ({ senderType }: StoryMessage): boolean => senderType === 'USER'
export const isOpeningLine = ({ messageSource }: StoryMessage): boolean => messageSource === 'OPENING'
export const isStoredLine = ({ messageOrder }: StoryMessage): boolean => messageOrder < LOCAL_ORDER

export const isNarratorLine = ({ senderType, senderId }: StoryMessage): boolean =>
  senderType === 'NARRATOR' || senderId === NARRATOR_ID

/** Whether the service knows the line by its id. */
export const hasServerId = ({ id, streaming }: StoryMessage): boolean =>
  !streaming && id !== '' && !id.startsWith('local-') && !id.startsWith('stream-')
