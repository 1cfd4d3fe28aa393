import { type ApiEnvelope, isFailureTold, raisingCall } from '@/core/api'
import { asJsonObject, type JsonObject, readBool } from '@/core/json'
import {
  type FeatureOutbox,
  failUnclear,
  isRefusal,
  type OutboxDraft,
  type OutboxEntry,
  UnclearAnswerError,
} from '../outbox'

const STATUSES = ['queued', 'running', 'succeeded', 'failed', 'cancelled'] as const
export type TaskStatus = (typeof STATUSES)[number]

/** `unknown` is returned for any other status. Its meaning depends on the kind of task. */
export const readTaskStatus = (text: string, unknown: TaskStatus): TaskStatus =>
  STATUSES.find((status) => status === text.toLowerCase()) ?? unknown

/** The common fields of all tasks, such as a drawing, a diary or a clip. */
export interface PaidTaskRecord {
  readonly id: string
  readonly status: TaskStatus
  /** 0 for a free turn. */
  readonly energyCost: number
}

export const isTaskActive = ({ status }: Pick<PaidTaskRecord, 'status'>): boolean =>
  status === 'queued' || status === 'running'

/** The service's answer to an order. */
export interface Submission<T> {
  readonly task: T
  /** The service already had this order, or a task of this kind is running. */
  readonly alreadyProcessed?: boolean
}

/**
 * Reads the task in the answer to an order. An unreadable answer isn't a refusal: the task may have been paid, so the
 * next try must have the same id.
 */
export async function askSubmission<T>(
  fallback: string,
  call: Promise<ApiEnvelope>,
  read: (task: JsonObject) => T,
  unreadable: string,
  /** Finds the task in the answer. */
  findTask: (answer: JsonObject) => unknown = ({ task }) => task,
): Promise<Submission<T>> {
  const answer = asJsonObject(await raisingCall(fallback, call))
  const task = answer && asJsonObject(findTask(answer))
  try {
    if (task) return { task: read(task), alreadyProcessed: readBool(answer?.alreadyProcessed) }
  } catch (error) {
    console.debug(error)
  }
  throw new UnclearAnswerError(unreadable)
}

/** Says after a lost answer that it is safe to try again. "Failed" could be wrong, because the task may be running. */
function failUnheard(error: unknown): never {
  if (isRefusal(error) || isFailureTold(error)) throw error
  return failUnclear(error, '没有收到结果，再点一次不会重复扣费')
}

/**
 * Sends an order with the same id until the service has answered. `isSeen` says whether the user already knows a
 * finished task. If the answer contains such a task, it belongs to an earlier order whose answer got lost, so a new one
 * is sent.
 */
export async function sendOrder<A extends Submission<PaidTaskRecord>>(
  outbox: FeatureOutbox,
  draft: OutboxDraft,
  send: (requestId: string) => Promise<A>,
  isSeen: (task: A['task']) => boolean,
): Promise<A> {
  const request = () => outbox.send(draft, ({ id }) => send(id)).catch(failUnheard)
  const answer = await request()
  return !isTaskActive(answer.task) && isSeen(answer.task) ? request() : answer
}

/** Returns an order that was refused or got lost, so that a page that opens can show its text again. */
export async function takeLostOrder(outbox: FeatureOutbox, place: string): Promise<OutboxEntry | undefined> {
  await outbox.ready()
  return takeLost(outbox, place)
}
export function takeLost(outbox: FeatureOutbox, place: string): OutboxEntry | undefined {
  const lost = outbox.state.get().filter((entry) => entry.place === place && entry.text !== '')
  return lost.map(({ id }) => outbox.take(id)).findLast(Boolean)
}
