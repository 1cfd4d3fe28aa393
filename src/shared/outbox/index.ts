import { isFailureTold, newRequestId, RequestFailure } from '@/core/api'
import { onAppLifecycle } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import { session } from '@/core/session'
import { devicePrefs } from '@/platform/prefs'
import { agreeOnValue, holdName, isHeldElsewhere, knowsOtherTabs } from '@/platform/tabLock'
import type { OutboxDraft, OutboxEntry, OutboxRules } from './entry'
import { createOutbox, type Line, type Outbox } from './outbox'
import { judgeFailure } from './refusals'

export { UnclearAnswerError } from '@/core/api'
export { askPatiently, isRunning, patienceAt, patienceLeft } from './askPatiently'
export { changeSurely, failUnclear, removeSurely, setSurely } from './changeSurely'
export { continuesText } from './continuesText'
export { STILL_TRAVELLING } from './course'
export { type Finding, isUnderWay, type OutboxDraft, type OutboxEntry, type Verdict } from './entry'
export { awaitLanding, failAfterLanding, isLost } from './landing'
export type { OpenRequest } from './openRequest'
export type { Line } from './outbox'
export { isRefusal, isTurnedAway, judgeFailure } from './refusals'
export { createRepeatable } from './repeatable'
export { replaceUnsure } from './replaceUnsure'
export { forSameUser } from './sameUser'
export { tellUnheardRefusal } from './unheardRefusal'

/**
 * For everything that costs energy or coins, also for messages that are answered for energy. It is stored on the device
 * with its request id until the service has clearly answered, so that a repeated request is never paid twice, not even
 * after a restart.
 *
 *   const gifts = outboxFor('gift')
 *   await gifts.send({ place: agentId, key: giftId }, ({ id }) => sendGift(agentId, giftId, id))
 *
 * `send` fails with the error of the request. `isRefusal(error)` is true for a clear "no" of the service, and false if
 * the request may have been carried out.
 */
export interface FeatureOutbox extends Pick<Outbox, 'take' | 'settle' | 'hide' | 'hangUp' | 'lookAgain'> {
  /** The entries that have no clear answer yet. */
  readonly state: Watchable<readonly OutboxEntry[]>
  /** Resolves when `state` contains the entries from before a restart. */
  ready(): Promise<void>
  /** Until there is a clear answer, a draft with the same place and key is a repeat and gets the same request id. */
  send<T>(draft: OutboxDraft, request: (entry: OutboxEntry, line: Line) => Promise<T>): Promise<T>
}

const rules = new Map<string, OutboxRules>()

const clock = {
  now: () => performance.now(),
  after(milliseconds: number, action: () => void) {
    const timer = setTimeout(action, milliseconds)
    return () => clearTimeout(timer)
  },
}

const tab = `outbox ${newRequestId()}`
if (knowsOtherTabs()) void holdName(tab)

const isOpenElsewhere = async (name: string) => knowsOtherTabs() && isHeldElsewhere(name, tab)

/** Whether it was sent by another tab that is still open. That tab finds out what became of it. */
export const isOfOtherTab = async ({ tab: sender }: OutboxEntry): Promise<boolean> =>
  sender !== undefined && isOpenElsewhere(sender)

const entries = stateHolder<readonly OutboxEntry[]>([])
let current: Outbox | undefined

function open(owner: Promise<string | undefined>): Outbox {
  const outbox = createOutbox({
    storage: devicePrefs,
    owner: owner.then((id) => id ?? 'guest'),
    newId: newRequestId,
    tab,
    isTabGone: async (name) => name !== tab && !(await isOpenElsewhere(name)),
    agreeOnId: async (subject, id) => (knowsOtherTabs() ? agreeOnValue(subject, id) : undefined),
    clock,
    rulesOf: (kind) => rules.get(kind),
  })
  outbox.entries.watch((all) => {
    if (outbox === current) entries.set(all)
  })
  return outbox
}

function outboxOfUser(): Outbox {
  current ??= open(session.readUserId())
  return current
}

/** Hides a failure from the next user. The entry stays in the outbox of the one who has sent it. */
async function untilUserChanges<T>(sent: Promise<T>): Promise<T> {
  const user = session.generation()
  try {
    return await sent
  } catch (error) {
    // the end of the session is a clear refusal, too
    throw user === session.generation() || isFailureTold(error) ? error : new RequestFailure('cancelled')
  }
}

/** Resolves when the outbox contains an entry of one of these kinds, perhaps from before a restart. */
export async function untilKept(kinds: readonly string[]): Promise<void> {
  await outboxOfUser().ready
  await new Promise<void>((done) => {
    const check = (all: readonly OutboxEntry[]) => {
      if (!all.some(({ kind }) => kinds.includes(kind))) return
      stop()
      done()
    }
    const stop = entries.watch(check)
    check(entries.get())
  })
}

/** Each feature calls this once for each kind of request. */
export function outboxFor(kind: string, own: Partial<OutboxRules> = {}): FeatureOutbox {
  rules.set(kind, { judge: judgeFailure, ...own })
  // Entries from before a restart can only be looked up now. The feature's module is still being evaluated, so wait.
  if (entries.get().some((entry) => entry.kind === kind)) queueMicrotask(() => void current?.lookAgain())
  const state = stateHolder<readonly OutboxEntry[]>([])
  const follow = (all: readonly OutboxEntry[]) => {
    const mine = all.filter((entry) => entry.kind === kind)
    const before = state.get()
    if (mine.length !== before.length || mine.some((entry, index) => entry !== before[index])) state.set(mine)
  }
  entries.watch(follow)
  follow(entries.get())
  return {
    state,
    ready: () => outboxOfUser().ready,
    send: (draft, request) => untilUserChanges(outboxOfUser().send(kind, draft, request)),
    take: (id) => outboxOfUser().take(id),
    settle: (id) => outboxOfUser().settle(id),
    hide: (id) => outboxOfUser().hide(id),
    hangUp: (id) => outboxOfUser().hangUp(id),
    lookAgain: (isOpened) => outboxOfUser().lookAgain(isOpened),
  }
}

session.onUserChange((userId) => {
  current?.close()
  current = open(Promise.resolve(userId))
})
onAppLifecycle((state) => {
  if (state === 'resumed') void current?.lookAgain()
})
if (typeof window !== 'undefined') {
  window.addEventListener('online', () => void current?.lookAgain())
  window.addEventListener('storage', ({ key }) => {
    if (key === null || key.startsWith('outbox_v1:')) void current?.reload()
  })
}
