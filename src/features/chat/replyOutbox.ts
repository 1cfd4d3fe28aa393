import { textOf } from '@/core/json'
import { judgeFailure, type OutboxDraft, type OutboxEntry, outboxFor, type Verdict } from '@/shared/outbox'
import { isServerMessageId } from '@/shared/report/messageReport'
import { fetchMessageList, fetchPendingReply } from './api'
import { fetchArchivePlace } from './archivePlace'
import { type ChatMessage, makeMessage, parseHistory } from './records/message'
import { StreamInterruptedError } from './replyFailures'
import { isFinishedReply, mergeTimeline } from './timeline'

/** Messages and "继续": all that asks an agent for a reply. */
export const replyOutbox = outboxFor('chat', { judge, lookUp, forgetsOvertaken: true })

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

/** Without a text the agent goes on by itself. */
export function draftReply(messages: readonly ChatMessage[], place: string, text: string, at: Date): OutboxDraft {
  // The history has no request ids. What is sent now will stand behind the newest reply that has an id there.
  const after = messages.find((message) => isFinishedReply(message) && isServerMessageId(message.id))?.id ?? ''
  const details = { after, alike: countLike(messages, after, text) }
  // What the agent adds belongs to the newest reply: after another one it is another request.
  return { place, key: text || `behind ${after}`, text, at: at.getTime(), details }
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
  const agentId = place.split('#', 1)[0] ?? ''
  const inquiry = inquireAbout(agentId)
  // The service speaks of the open archive only.
  if (place !== agentId && place !== (await inquiry.place())) return 'elsewhere'
  const pending = await inquiry.pending()
  if (!pending) throw new Error('the service does not say')
  const isWorking = pending.pending === true
  const answering = textOf(pending.content).trim()
  if (isWorking && (state === 'doubtful' || answering === text)) return 'working'
  const messages = await inquiry.messages()
  return countLike(messages, textOf(details.after), text) > Number(details.alike) ? 'answered' : 'absent'
}

export const sentId = ({ id }: OutboxEntry): string => `user_${id}`
export const replyId = ({ id }: OutboxEntry): string => `typing_${id}`

export const isUnderWay = ({ state }: OutboxEntry): boolean => state === 'sending' || state === 'doubtful'

/** How an entry looks in the timeline: the user's words, and what stands for the reply. */
export function bubblesOf(entry: OutboxEntry): ChatMessage[] {
  const { state, text, partial = '', reason, at } = entry
  if (state === 'refused' || state === 'returned') return []
  const isOpen = isUnderWay(entry)
  // Without words of the user something else must carry the way to try again.
  const hasReply = isOpen || !text || partial.trim() !== ''
  const failure = isOpen ? undefined : reason || '没有收到回复'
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
