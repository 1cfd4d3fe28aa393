import { pickText } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, parseJson, textOf } from '@/core/json'

/** What a message is instead of words. */
const KINDS: Readonly<Record<string, string>> = {
  VOICE: '[语音]',
  IMAGE: '[图片]',
  STICKER: '[表情]',
  TRANSFER: '[转账]',
  TRANSFER_ACCEPTED: '[已收款]',
  TRANSFER_RETURNED: '[已退还]',
  STORE_GIFT: '[礼物]',
  STORE_PAYMENT_REQUEST: '[代付]',
  POKE: '[戳一戳]',
}

const ROMANCE_STATES: readonly [preview: string, states: readonly string[]][] = [
  ['[已缔结恋爱关系]', ['ACCEPTED', 'SUCCESS']],
  ['[恋爱邀请未接受]', ['REJECTED', 'DECLINED', 'FAILED']],
  ['[解除恋爱关系申请]', ['END_REQUEST', 'ENDING']],
  ['[恋爱关系已解除]', ['ENDED']],
  ['[解除恋爱关系申请未同意]', ['END_REJECTED']],
]

export const onOneLine = (text: string): string => text.replace(/\s+/g, ' ').trim()

function readCard(content: string): JsonObject | undefined {
  if (!content.trimStart().startsWith('{')) return undefined
  try {
    return asJsonObject(parseJson(content))
  } catch {
    return undefined
  }
}

/** Old ones come without a type that says so. */
const isAboutRomance = (card: JsonObject) =>
  ('agentName' in card && 'reply' in card) || ('state' in card && textOf(card.title).includes('恋爱'))

function romancePreview(type: string, card: JsonObject = {}): string {
  const given = [card.state, card.status].find((value) => !isAbsent(value))
  const state = textOf(given ?? (type.startsWith('ROMANCE_') ? type.slice('ROMANCE_'.length) : ''))
  const known = ROMANCE_STATES.find(([, states]) => states.includes(state.trim().toUpperCase()))
  return known?.[0] ?? (onOneLine(textOf(card.reply)) || '[恋爱邀请]')
}

/** The last message of a conversation on one line of the list. */
export function lastMessagePreview(messageType: string, content: string): string {
  const type = messageType.trim().toUpperCase()
  const kind = KINDS[type]
  if (kind) return kind
  const card = readCard(content)
  if (type.startsWith('ROMANCE_') || (card && isAboutRomance(card))) return romancePreview(type, card)
  // Somebody may have typed a brace; what is a card by its type has words to show, or none.
  if (card && type !== 'TEXT') return onOneLine(pickText(card, ['title', 'text', 'message', 'content']) ?? '[消息]')
  return onOneLine(content)
}
