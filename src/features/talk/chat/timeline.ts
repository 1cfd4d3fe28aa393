import type { ChatMessage, ChatMessageKind } from './records/message'

const compareText = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

const isNewerFirst = (a: ChatMessage, b: ChatMessage) =>
  b.createdAt.getTime() - a.createdAt.getTime() || b.sequence - a.sequence || compareText(b.id, a.id)

/** Puts all items into one timeline, newest first. If two have the same id, the later one in the input counts. */
export function mergeTimeline(items: Iterable<ChatMessage>): ChatMessage[] {
  const byId = new Map<string, ChatMessage>()
  for (const item of items) byId.set(item.id, item)
  return [...byId.values()].sort(isNewerFirst)
}

/** Everything else, such as gifts and results of commands, is loaded in separate pages. */
export const isInHistory = ({ kind }: ChatMessage): boolean => kind === 'text'

const findOldest = (messages: readonly ChatMessage[], fits: (message: ChatMessage) => boolean) =>
  messages.findLast((message) => message.sequence > 0 && fits(message))

/** The next page of older messages ends before this one. */
export const oldestTextMessage = (messages: readonly ChatMessage[]) =>
  findOldest(messages, (message) => isInHistory(message) && !message.typing)

export const oldestGiftMessage = (messages: readonly ChatMessage[]) =>
  findOldest(messages, ({ kind }) => kind === 'gift')

/** A complete reply that is still part of the agent's context. */
export const isFinishedReply = ({ role, typing, hasReset, incomplete }: ChatMessage): boolean =>
  role === 'ai' && !typing && !hasReset && !incomplete

const LOCAL_KINDS: readonly ChatMessageKind[] = ['commandPending', 'commandResult', 'giftPending', 'giftFailed']

/** Items that a reload of the history doesn't contain. */
export const isLocalItem = ({ kind }: ChatMessage): boolean => LOCAL_KINDS.includes(kind)

/** Whether the history already contains a gift whose answer hasn't arrived yet. */
export const isGiftIn = (gifts: readonly ChatMessage[], { kind, giftItem, giftNote }: ChatMessage): boolean =>
  kind === 'giftPending' &&
  gifts.some(
    ({ giftEvent }) => giftEvent?.giftAssetKey === giftItem?.assetKey && giftEvent?.message.trim() === giftNote.trim(),
  )

/** Whether the text is among the newest messages, so that the service must have received it. */
export const holdsUserText = (messages: readonly ChatMessage[], text: string): boolean =>
  messages.slice(0, 6).some(({ role, content }) => role === 'user' && content.trim() === text.trim())
