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

/** `unknown` is for whatever the service says besides: one kind of task then still waits, another has ended. */
export const readTaskStatus = (text: string, unknown: TaskStatus): TaskStatus =>
  STATUSES.find((status) => status === text.toLowerCase()) ?? unknown

/** What the tasks have in common, whatever is made: a drawing, a diary, a clip. */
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
  /** It had this order already, or something of the kind runs. */
  readonly alreadyProcessed?: boolean
}

/**
 * The answer to an order, which holds the task. One that can't be read is no refusal: the task may have been paid, and the
 * next try has to go out under the same id.
 */
export async function askSubmission<T>(
  fallback: string,
  call: Promise<ApiEnvelope>,
  read: (task: JsonObject) => T,
  unreadable: string,
  /** Where the task stands in the answer. */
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

/** Whoever reads "failed" doesn't know that it may be under way, nor that the next try is safe. */
function failUnheard(error: unknown): never {
  if (isRefusal(error) || isFailureTold(error)) throw error
  return failUnclear(error, '没有收到结果，再点一次不会重复扣费')
}

/**
 * Sends an order under one id until the service has answered. `isSeen` tells a finished task that the page has met in
 * another way: such an answer belongs to an order whose own got lost, and this time the user wants another one.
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

/** What was written for an order that was refused or got lost: for the empty field of a page that opens. */
export async function takeLostOrder(outbox: FeatureOutbox, place: string): Promise<OutboxEntry | undefined> {
  await outbox.ready()
  return takeLost(outbox, place)
}
export function takeLost(outbox: FeatureOutbox, place: string): OutboxEntry | undefined {
  const lost = outbox.state.get().filter((entry) => entry.place === place && entry.text !== '')
  return lost.map(({ id }) => outbox.take(id)).findLast(Boolean)
}
