import { pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'

const KEYS = ['chatBackgroundUrl', 'chat_background_url', 'backgroundUrl', 'background_url']

/** Whether a record says anything about the picture behind a chat, be it that there is none. */
export const tellsChatBackground = (fields: JsonObject): boolean => KEYS.some((key) => key in fields)

/** Its address; empty for none. */
export const readChatBackground = (fields: JsonObject): string => pickTextOr(fields, KEYS)
