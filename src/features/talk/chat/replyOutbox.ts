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

/** Messages and "继续": all that asks an agent for a reply. */
export const replyOutbox = outboxFor('chat', { judge, lookUp, forgetsOvertaken: true })

onDeletedConversation((agentId) => {
  for (const entry of replyOutbox.state.get())
    if (agentOfPlace(entry.place) === agentId && !isUnderWay(entry)) void replyOutbox.settle(entry.id)
})

function judge(error: unknown): Verdict {
  if (error instanceof StreamInterruptedError)
    return { state: 'undelivered', partial: error.partialText, reason: error.message }
  return judgeFailure(error)
}

/** What stands in the timeline behind this reply and could be the entry's own: the same words, or any reply at all. */
function countLike(messages: readonly ChatMessage[], after: string, text: string): number {
  const end = after ? messages.findIndex(({ id }) => id === after) : messages.length
  return messages.slice(0, Math.max(end, 0)).filter((message) => {
    if (!text) return isFinishedReply(message)
    return message.role === 'user' && !message.isUnsent && message.content.trim() === text
  }).length
}

/** The history has no request ids. What is sent now will stand behind the newest reply that has an id there. */
function placeNow(messages: readonly ChatMessage[], text: string) {
  const after = messages.find((message) => isFinishedReply(message) && isServerMessageId(message.id))?.id ?? ''
  return { after, alike: countLike(messages, after, text), since: serviceTime() - CLOCK_ERROR_MS }
}

/** Without a text the agent goes on by itself. */
export function draftReply(messages: readonly ChatMessage[], place: string, text: string, at: Date): OutboxDraft {
  const details = placeNow(messages, text)
  // What the agent adds belongs to the newest reply: after another one it is another request.
  return { place, key: text || `behind ${details.after}`, text, at: at.getTime(), details }
}

/**
 * The same message once more. It is looked for where it was sent first, unless that place has been cleared or rewound
 * since: then nothing would ever be found there.
 */
export function draftAgain({ place, key, text, details }: OutboxEntry, messages: readonly ChatMessage[]) {
  const after = textOf(details.after)
  const isThere = !after || messages.some(({ id }) => id === after)
  const isSame = isThere && countLike(messages, after, text) >= Number(details.alike)
  return { place, key, details: isSame ? details : placeNow(messages, text) }
}

/** What the service knows of one agent's open conversation; each part is asked for when it is first needed. */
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

/** Messages that are looked up in one go share the answers. */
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
  // The service speaks of the open archive only.
  if (place !== agentId && !(await inquiry.place()).holds(place)) return 'elsewhere'
  const pending = await inquiry.pending()
  if (!pending) throw new Error('the service does not say')
  const isWorking = pending.pending === true
  const answering = textOf(pending.content).trim()
  if (isWorking && (state === 'doubtful' || answering === text)) return 'working'
  const messages = await inquiry.messages()
  const after = textOf(details.after)
  // Deleted since, or too far back for this page: then only the time tells which messages are newer.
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

/** How an entry looks in the timeline: the user's words, and what stands for the reply. */
export function bubblesOf(entry: OutboxEntry): ChatMessage[] {
  const { state, text, partial = '', isOffline, at } = entry
  if (state === 'refused' || state === 'returned') return []
  const isOpen = isUnderWay(entry)
  // Without words of the user something else must carry the way to try again.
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
