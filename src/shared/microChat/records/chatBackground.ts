import { pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'

const KEYS = ['chatBackgroundUrl', 'chat_background_url', 'backgroundUrl', 'background_url']

/** Whether the record contains the chat's background, even if there is none. */
export const tellsChatBackground = (fields: JsonObject): boolean => KEYS.some((key) => key in fields)

/** The URL of the chat's background, or an empty text. */
export const readChatBackground = (fields: JsonObject): string => pickTextOr(fields, KEYS)
