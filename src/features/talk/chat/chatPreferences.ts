import { stateHolder } from '@/core/holders'
import { parseWhole } from '@/core/json'
import { session } from '@/core/session'
import { keyOfUser } from '@/core/userPrefs'
import { secureStore } from '@/platform/secureStore'
import type { ArgbColor } from '@/ui/form/color'
import { type LongMemorySettings, longMemory, NO_LONG_MEMORY, streamReplies } from './replyOptions'

/** How the user wants chats to look on this device. */
export interface ChatAppearance {
  readonly agentBubbleColor: ArgbColor
  readonly userBubbleColor: ArgbColor
  /** Shows actions in brackets as separate labels. */
  readonly specialTextStyle: boolean
  readonly hideModelSwitcher: boolean
  readonly hideAffinityBar: boolean
}

const DEFAULT_APPEARANCE: ChatAppearance = {
  agentBubbleColor: 0xb3101020,
  userBubbleColor: 0xff8c7bff,
  specialTextStyle: true,
  hideModelSwitcher: false,
  hideAffinityBar: false,
}

export const chatAppearance = stateHolder(DEFAULT_APPEARANCE)

const isTruthyText = (text: string) => text === 'true' || text === '1'

/** Colors are stored as whole numbers. Returns the default for anything else. */
function readColor(text: string | undefined, usual: ArgbColor): ArgbColor {
  const color = parseWhole(text ?? '')
  return color === undefined ? usual : color >>> 0
}

async function readAppearance(): Promise<void> {
  const read = (name: string) => secureStore.read(`chat_appearance_${name}`)
  try {
    const [agentColor, userColor, special = 'true', hideModel = '', hideAffinity = ''] = await Promise.all(
      [
        'ai_bubble_color',
        'user_bubble_color',
        'use_special_text_style',
        'hide_model_switcher',
        'hide_affinity_bar',
      ].map(read),
    )
    chatAppearance.set({
      agentBubbleColor: readColor(agentColor, DEFAULT_APPEARANCE.agentBubbleColor),
      userBubbleColor: readColor(userColor, DEFAULT_APPEARANCE.userBubbleColor),
      specialTextStyle: isTruthyText(special),
      hideModelSwitcher: isTruthyText(hideModel),
      hideAffinityBar: isTruthyText(hideAffinity),
    })
  } catch (error) {
    console.debug('load chat appearance setting error =', error)
  }
}

let reading: Promise<void> | undefined

/** Reads the stored settings once. Afterwards `chatAppearance` is up to date. */
export function loadAppearance(): Promise<void> {
  reading ??= readAppearance()
  return reading
}

/** The chat changes at once. If storing fails, the change lasts until the app is closed. */
export async function updateChatAppearance(fields: Partial<ChatAppearance>): Promise<void> {
  chatAppearance.patch(fields)
  const look = chatAppearance.get()
  const stored = {
    ai_bubble_color: look.agentBubbleColor,
    user_bubble_color: look.userBubbleColor,
    use_special_text_style: look.specialTextStyle,
    hide_model_switcher: look.hideModelSwitcher,
    hide_affinity_bar: look.hideAffinityBar,
  }
  try {
    await Promise.all(
      Object.entries(stored).map(([name, value]) => secureStore.write(`chat_appearance_${name}`, String(value))),
    )
  } catch (error) {
    console.debug('save chat appearance setting error =', error)
  }
}

const STREAMING_KEY = 'chat_generation_stream_responses'

export async function setStreamedReplies(value: boolean): Promise<void> {
  streamReplies.set(value)
  await secureStore.write(STREAMING_KEY, String(value)).catch((error) => {
    console.debug('save stream response preference error =', error)
  })
}

const longMemoryKey = (agentId: string) => `chat_long_memory_${agentId.trim()}`

/** Stored for each user of the device, because long memory makes replies more expensive. */
async function readLongMemory(agentId: string): Promise<string | undefined> {
  const key = longMemoryKey(agentId)
  const userId = await session.readUserId()
  // earlier versions stored the last choice of all users, and the id of that user
  const places = [keyOfUser(userId, key), key, `chat_long_memory_user_${agentId.trim()}`]
  const [own, latest, owner] = await Promise.all(places.map(secureStore.read))
  return own ?? (!owner || owner === userId ? latest : undefined)
}

export async function saveLongMemorySettings(agentId: string, settings: LongMemorySettings): Promise<void> {
  longMemory.of(agentId).set(settings)
  if (!agentId.trim()) return
  const { enabled, rounds, limitRounds } = settings
  try {
    const key = keyOfUser(await session.readUserId(), longMemoryKey(agentId))
    await secureStore.write(key, `${Number(enabled)}:${rounds ?? ''}:${Number(limitRounds)}`)
  } catch (error) {
    console.debug('save long memory preference error =', error)
  }
}

/** While the slider is being moved, the price changes, but nothing is stored. */
export const tryMemoryRounds = (agentId: string, rounds: number) => longMemory.of(agentId).patch({ rounds })

/** The format is `enabled:rounds:limitRounds`, for example "1:20:1". */
export function parseLongMemoryPreference(text = ''): LongMemorySettings {
  const [enabled, rounds = '', limitRounds] = text.split(':')
  const count = parseWhole(rounds)
  return { enabled: enabled === '1', rounds: count && count > 0 ? count : undefined, limitRounds: limitRounds === '1' }
}

async function readOr<T>(
  reading: Promise<string | undefined>,
  parse: (text: string | undefined) => T,
  name: string,
): Promise<T> {
  try {
    return parse(await reading)
  } catch (error) {
    console.debug(`load ${name} preference error =`, error)
    return parse(undefined)
  }
}

/** Loads the settings that requests depend on. Never rejects. */
export async function loadChatPreferences(agentId: string): Promise<void> {
  // An earlier version could leave long replies switched on permanently.
  secureStore.remove('chat_generation_long_reply').catch((error) => {
    console.debug('clear long reply preference error =', error)
  })
  const [isStreaming, memory] = await Promise.all([
    readOr(secureStore.read(STREAMING_KEY), (text = 'true') => isTruthyText(text), 'stream response'),
    agentId.trim() ? readOr(readLongMemory(agentId), parseLongMemoryPreference, 'long memory') : NO_LONG_MEMORY,
  ])
  streamReplies.set(isStreaming)
  longMemory.of(agentId).set(memory)
}
