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
export { STILL_TRAVELLING } from './course'
export { type Finding, isUnderWay, type OutboxDraft, type OutboxEntry, type Verdict } from './entry'
export { awaitLanding, isLost } from './landing'
export type { OpenRequest } from './openRequest'
export type { Line } from './outbox'
export { isRefusal, isTurnedAway, judgeFailure } from './refusals'
export { createRepeatable } from './repeatable'
export { replaceUnsure } from './replaceUnsure'
export { forSameUser } from './sameUser'
export { tellUnheardRefusal } from './unheardRefusal'

/**
 * Whatever costs something goes through here: energy, coins, a message that is answered for energy. It is kept on the
 * device with its request id until the service has clearly answered, so that no repeat is paid twice, not even after
 * a restart.
 *
 *   const gifts = outboxFor('gift')
 *   await gifts.send({ place: agentId, key: giftId }, ({ id }) => sendGift(agentId, giftId, id))
 *
 * `send` fails as the request does. `isRefusal(error)` tells a clear "no" from "nobody knows".
 */
export interface FeatureOutbox extends Pick<Outbox, 'take' | 'settle' | 'hide' | 'hangUp' | 'lookAgain'> {
  /** What has no clear answer yet. */
  readonly state: Watchable<readonly OutboxEntry[]>
  /** Resolves when what was kept over a restart is in `state`. */
  ready(): Promise<void>
  /** The same place and key once more is a repeat, under the same request id, until there is an answer. */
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
if (knowsOtherTabs()) holdName(tab).catch(console.debug)

const isOpenElsewhere = async (name: string) => knowsOtherTabs() && isHeldElsewhere(name, tab)

/** Sent from another tab that is still open, and holds whatever belongs to it: that one clears up what is in doubt. */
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

/** Whose outbox it was keeps the outcome. What the last user has sent is nothing to tell the next one. */
async function untilUserChanges<T>(sent: Promise<T>): Promise<T> {
  const user = session.generation()
  try {
    return await sent
  } catch (error) {
    // a "no" because the session has ended is still a clear one
    throw user === session.generation() || isFailureTold(error) ? error : new RequestFailure('cancelled')
  }
}

/** Resolves when something of these kinds is kept, perhaps since before a restart: then somebody has to see to it. */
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

/** Called once by each feature that sends such things. */
export function outboxFor(kind: string, own: Partial<OutboxRules> = {}): FeatureOutbox {
  rules.set(kind, { judge: judgeFailure, ...own })
  // until now nobody could ask about them; the feature is still being loaded at this moment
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
