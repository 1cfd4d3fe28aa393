import { textOf } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { onDeletedConversation } from '@/shared/conversationChanges'
import { isUnderWay, judgeFailure, type OutboxDraft, type OutboxEntry, outboxFor, type Verdict } from '@/shared/outbox'
import { isServerMessageId } from '@/shared/report/messageReport'
import { fetchMessageList, fetchPendingReply } from './api'
import { agentOfPlace, fetchArchivePlace } from './archivePlace'
import { type ChatMessage, makeMessage, parseHistory } from './records/message'
import { StreamInterruptedError } from './replyFailures'
import { isFinishedReply, mergeTimeline } from './timeline'

/** Everything that asks an agent for a reply: messages and "继续". */
export const replyOutbox = outboxFor('chat', { judge, lookUp, forgetsOvertaken: true })

onDeletedConversation((agentId) => {
  for (const entry of replyOutbox.state.get())
    if (agentOfPlace(entry.place) === agentId) void replyOutbox.settle(entry.id)
})

function judge(error: unknown): Verdict {
  if (error instanceof StreamInterruptedError)
    return { state: 'undelivered', partial: error.partialText, reason: error.message }
  return judgeFailure(error)
}

/**
 * Counts the items after the message `after` that could belong to an entry: messages with the same text, or any reply
 * if the entry has no text.
 */
function countLike(messages: readonly ChatMessage[], after: string, text: string): number {
  const end = after ? messages.findIndex(({ id }) => id === after) : messages.length
  return messages.slice(0, Math.max(end, 0)).filter((message) => {
    if (!text) return isFinishedReply(message)
    return message.role === 'user' && !message.isUnsent && message.content.trim() === text
  }).length
}

/**
 * The history contains no request ids. So an entry remembers the newest reply with an id of the service: the new
 * message will come after it.
 */
function placeNow(messages: readonly ChatMessage[], text: string) {
  const after = messages.find((message) => isFinishedReply(message) && isServerMessageId(message.id))?.id ?? ''
  return { after, alike: countLike(messages, after, text), since: serviceTime() - CLOCK_ERROR_MS }
}

/** Without a text, the agent continues by itself. */
export function draftReply(messages: readonly ChatMessage[], place: string, text: string, at: Date): OutboxDraft {
  const details = placeNow(messages, text)
  // A continuation belongs to the newest reply. After another reply, it is another request.
  return { place, key: text || `behind ${details.after}`, text, at: at.getTime(), details }
}

/**
 * For a message that is sent again. It may still be found where it was first sent, so its old position is kept, unless
 * the conversation has been cleared or rewound since.
 */
export function draftAgain({ place, key, text, details }: OutboxEntry, messages: readonly ChatMessage[]) {
  const after = textOf(details.after)
  const isThere = !after || messages.some(({ id }) => id === after)
  const isSame = isThere && countLike(messages, after, text) >= Number(details.alike)
  return { place, key, details: isSame ? details : placeNow(messages, text) }
}

/** What the service knows about an agent's open conversation. Each part is only requested when it is needed. */
function createInquiry(agentId: string) {
  const ask = <T>(fetch: () => Promise<T>) => {
    let answer: Promise<T> | undefined
    return () => {
      answer ??= fetch()
      return answer
    }
  }
  return {
    place: ask(() => fetchArchivePlace(agentId)),
    pending: ask(() => fetchPendingReply(agentId)),
    messages: ask(async () => mergeTimeline(parseHistory(await fetchMessageList(agentId)))),
  }
}

const inquiries = new Map<string, ReturnType<typeof createInquiry>>()

/** Messages that are looked up at the same time share the answers. */
function inquireAbout(agentId: string) {
  const known = inquiries.get(agentId)
  if (known) return known
  const inquiry = createInquiry(agentId)
  inquiries.set(agentId, inquiry)
  queueMicrotask(() => inquiries.delete(agentId))
  return inquiry
}

async function lookUp({ place, text, details, state }: OutboxEntry) {
  const agentId = agentOfPlace(place)
  const inquiry = inquireAbout(agentId)
  // The service only knows the open archive.
  if (place !== agentId && !(await inquiry.place()).holds(place)) return 'elsewhere'
  const pending = await inquiry.pending()
  if (!pending) throw new Error('the service does not say')
  const isWorking = pending.pending === true
  const answering = textOf(pending.content).trim()
  if (isWorking && (state === 'doubtful' || answering === text)) return 'working'
  const messages = await inquiry.messages()
  const after = textOf(details.after)
  // `after` was deleted, or is too old for this page. Then compare the times instead.
  const isAnswered =
    after && !messages.some(({ id }) => id === after)
      ? countLike(
          messages.filter(({ createdAt }) => createdAt.getTime() > Number(details.since)),
          '',
          text,
        ) > 0
      : countLike(messages, after, text) > Number(details.alike)
  return isAnswered ? 'answered' : 'absent'
}

export const sentId = ({ id }: OutboxEntry): string => `user_${id}`
export const replyId = ({ id }: OutboxEntry): string => `typing_${id}`

/** The items that show an entry in the timeline: the user's message and a placeholder for the reply. */
export function bubblesOf(entry: OutboxEntry): ChatMessage[] {
  const { state, text, partial = '', isOffline, at } = entry
  if (state === 'refused' || state === 'returned') return []
  const isOpen = isUnderWay(entry)
  // Without a message of the user, the placeholder must show the failure and the button to try again.
  const hasReply = isOpen || !text || partial.trim() !== ''
  const reason = entry.reason || (isOffline ? '网络连接失败' : '没有收到回复')
  const failure = isOpen ? undefined : reason
  const bubbles: ChatMessage[] = []
  if (text) {
    const sent = makeMessage({ id: sentId(entry), role: 'user', content: text, createdAt: new Date(at) })
    bubbles.push({ ...sent, isUnsent: !isOpen, failure: hasReply ? undefined : failure })
  }
  if (hasReply) {
    const reply = makeMessage({ id: replyId(entry), role: 'ai', content: partial, createdAt: new Date(at + 1) })
    bubbles.push({ ...reply, typing: isOpen, incomplete: !isOpen, failure })
  }
  return bubbles
}
