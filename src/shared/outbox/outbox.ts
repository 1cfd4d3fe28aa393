import { stateHolder, type Watchable } from '@/core/holders'
import { isOffline } from '@/platform/network'
import type { Agreement } from '@/platform/tabLock'
import {
  advance,
  findOrder,
  isForgotten,
  isForUser,
  isOvertaken,
  type News,
  type NewsOf,
  needsNewId,
  type Sent,
} from './course'
import type { OutboxDraft, OutboxEntry, OutboxRules, Verdict } from './entry'
import { type EntryStorage, keepEntries } from './keptEntries'
import { createLookout, type LookoutTools } from './lookout'
import { isTurnedAway } from './refusals'
import { createSharedIds } from './sharedIds'

/** The connection of one attempt. */
export interface Line {
  readonly signal: AbortSignal
  /** Call this for each part of the answer that arrives. */
  heard(): void
}

export interface OutboxTools extends Pick<LookoutTools, 'clock' | 'rulesOf'> {
  readonly storage: EntryStorage
  /** The user's id. Each user has their own outbox. */
  readonly owner: Promise<string>
  readonly newId: () => string
  /** The name of this tab. */
  readonly tab: string
  /** Whether the tab with this name is closed, so that it can't receive answers any more. */
  readonly isTabGone: (tab: string) => Promise<boolean>
  /** Returns the id with which another tab is sending the same thing at this moment, or else the given one. */
  readonly agreeOnId: (subject: string, id: string) => Promise<Agreement | undefined>
}

/** Not a timer, because hidden pages delay those. */
const nextTask = () =>
  new Promise<void>((done) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      done()
    }
    port2.postMessage(undefined)
  })

/**
 * Stores on the device what was sent, until the service has clearly answered. Everything that happens to an entry is
 * passed to `tell`, and `course.ts` decides how the entry changes.
 */
export function createOutbox({ storage, owner, newId, tab, isTabGone, agreeOnId, clock, rulesOf }: OutboxTools) {
  /** The entry that was changed last is at the end. */
  let all: readonly Sent[] = []
  let isRead = false
  let isClosed = false
  const entries = stateHolder<readonly OutboxEntry[]>([])
  const device = keepEntries(storage, owner)
  const ids = createSharedIds(agreeOnId, clock.after)
  const lookout = createLookout({
    clock,
    rulesOf,
    all: () => (isClosed ? [] : all),
    tell: (id, news) => void (isClosed || tell(id, news)),
  })
  const find = (id: string) => all.find(({ entry }) => entry.id === id)

  function show(next: readonly Sent[]) {
    all = next
    if (!isClosed) entries.set(all.map(({ entry }) => entry))
  }

  /** Resolves when the change is stored on the device. */
  async function tell(id: string, news: News): Promise<void> {
    const before = find(id)
    const kind = 'entry' in news ? news.entry.kind : (before?.entry.kind ?? '')
    const after = advance(before, news, { time: clock.now(), isOffline: isOffline(), rules: rulesOf(kind) })
    if (!after) ids.forget(id)
    if (after === before) return
    const isSame = after !== undefined && after.entry === before?.entry
    if (isSame) all = all.map((sent) => (sent === before ? after : sent))
    else show([...all.filter((sent) => sent !== before), ...(after ? [after] : [])])
    lookout.setAlarm()
    // the answer isn't needed any more
    if (!after?.line && (news.what === 'asked' || news.what === 'waited')) before?.line?.abort()
    if (!isSame) await device.note(id, () => find(id)?.entry)
  }

  const settle = (id: string) => tell(id, { what: 'settled' })

  /**
   * Reads the stored entries, at the start and (with `isNews`) after another tab has changed them. Such changes come in
   * bursts, so then the service is asked a little later.
   */
  async function load(isNews = false): Promise<void> {
    const before = entries.get()
    const news: NewsOf<'read'>[] = []
    for (const entry of await device.readAll((one) => isForgotten(one, rulesOf(one.kind)))) {
      const isAbandoned = entry.state === 'sending' && (!entry.tab || (await isTabGone(entry.tab)))
      news.push({ what: 'read', entry, isAbandoned })
    }
    if (isClosed) return
    // something has changed while this was reading
    if (before !== entries.get()) return load(isNews)
    const read = news.flatMap((one) => advance(find(one.entry.id), one, { time: clock.now() }) ?? [])
    show([...read.filter(({ line }) => !line), ...all.filter(({ line }) => line)])
    if (!isNews && read.some(({ entry }) => entry.state === 'doubtful')) void lookout.look()
    else lookout.planLook()
  }

  const ready = load().finally(() => {
    isRead = true
  })

  /** Stores it before it is sent, with the id of an earlier try or of another tab that is sending the same thing. */
  async function begin(kind: string, draft: OutboxDraft, rules: OutboxRules) {
    const there = entries.get().filter((entry) => entry.kind === kind && entry.place === draft.place)
    const same = there.filter(({ key }) => key === draft.key)
    const known = same.find((entry) => !needsNewId(entry, rules))
    for (const old of there) if (old !== known && isOvertaken(old, rules)) await settle(old.id)
    const subject = JSON.stringify([kind, draft.place, draft.key])
    const knownId = known?.id ?? (same.length > 0 ? undefined : ids.findUnheard(subject))
    const line = new AbortController()
    const id = knownId ?? newId()
    const order = findOrder(known, entries.get())
    const fresh = { text: '', at: Date.now(), details: {}, ...draft }
    const entry: OutboxEntry = { ...fresh, kind, id, order, state: 'sending', tab }
    await tell(id, { what: 'sent', entry, line })
    // only now, because until here the text was stored nowhere else
    for (const old of same) if (needsNewId(old, rules)) await settle(old.id)
    const isKnown = knownId !== undefined || rules.lookUp !== undefined
    const agreement = await ids.agree(subject, isKnown ? undefined : id)
    const begun = { subject, line, agreement, isRepeat: knownId !== undefined }
    if (!agreement || agreement.value === id) return { ...begun, entry }
    const shared = { ...entry, id: agreement.value }
    await tell(shared.id, { what: 'sent', entry: shared, line })
    await settle(id)
    return { ...begun, entry: shared }
  }

  return {
    /** Everything of this user that has no clear answer yet. */
    entries: entries as Watchable<readonly OutboxEntry[]>,
    /** Resolves when the stored entries have been read. */
    ready,
    reload: () => load(true),

    /** Stores the entry, then sends it. If `request` fails, this fails with the same error after updating the entry. */
    async send<T>(
      kind: string,
      draft: OutboxDraft,
      request: (entry: OutboxEntry, line: Line) => Promise<T>,
    ): Promise<T> {
      const rules = rulesOf(kind)
      if (!rules) throw new Error(`nobody knows how to treat "${kind}"`)
      // It may be a repeat of something from before a restart. If the storage can't be read, it is sent all the same.
      if (!isRead) await ready.catch(console.error)
      const { entry, subject, line, agreement, isRepeat } = await begin(kind, draft, rules)
      const { id } = entry
      const wasOffline = isOffline()
      try {
        const heard = () => void tell(id, { what: 'heard', line })
        const answer = await request(entry, { signal: line.signal, heard })
        await settle(id)
        if (agreement) ids.endSoon(subject, agreement)
        return answer
      } catch (error) {
        // Browsers break off a page's requests just before they close it. The entry must then stay "sending", so that
        // the next start waits for the answer. A closing page doesn't reach its next task.
        await nextTask()
        const isNoAnswer = rules.endsWithRefusal && isRepeat && isTurnedAway(error)
        const verdict: Verdict = isNoAnswer ? { state: 'doubtful' } : rules.judge(error)
        const isOpen = find(id)?.line === line
        if (isOpen && verdict.state !== 'doubtful') ids.forget(id)
        else if (isOpen && rules.isMeantOnce) ids.noteUnheard(subject, id)
        const neverLeft = wasOffline && isOffline()
        const hasNeverLeft = neverLeft && !isRepeat
        await tell(id, { what: 'failed', line, verdict: { ...verdict, hasNeverLeft }, lostAt: Date.now(), neverLeft })
        // from now on other tabs find the id in the stored entry
        agreement?.letGo()
        throw error
      } finally {
        if (find(id)?.entry.state === 'doubtful') void lookout.look()
      }
    },

    /** Removes an entry whose result was found in another way. The same draft then counts as new. */
    settle,

    /** Hides it until it is sent again. */
    hide: (id: string) => void tell(id, { what: 'hidden' }),

    /** Closes the connection because the answer isn't needed. The service may continue its work. */
    hangUp: (id: string) => find(id)?.line?.abort(),

    /** Gives the text back to the user. Undefined if another page was faster, or if the service may have it. */
    take(id: string): OutboxEntry | undefined {
      const sent = find(id)
      if (!sent || !isForUser(sent, rulesOf(sent.entry.kind))) return undefined
      void tell(id, { what: 'taken' })
      return sent.entry
    },

    /** For a new chance of an answer: the network is back, or a place opens. Then "undelivered" is looked up, too. */
    lookAgain: lookout.lookAgain,

    /** The user signs out. The results of running requests are still stored. */
    close() {
      isClosed = true
      lookout.setAlarm()
      entries.set([])
    },
  }
}

export type Outbox = ReturnType<typeof createOutbox>
