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
  /** To be called for each sign of life that comes before the whole answer. */
  heard(): void
}

export interface OutboxTools extends Pick<LookoutTools, 'clock' | 'rulesOf'> {
  readonly storage: EntryStorage
  /** Read once: an outbox belongs to one user, and the next user gets another one. */
  readonly owner: Promise<string>
  readonly newId: () => string
  /** The name of this very tab. */
  readonly tab: string
  /** Whether the tab of that name has ended: nobody hears the answers to what it has sent. */
  readonly isTabGone: (tab: string) => Promise<boolean>
  /** The id under which another tab sends the same thing at this very moment, or else the given one. */
  readonly agreeOnId: (subject: string, id: string) => Promise<Agreement | undefined>
}

/**
 * Keeps what was sent, on the device, until the service has clearly answered. Whatever happens to an entry is told to
 * `tell`; what then becomes of it stands in `course.ts`.
 */
export function createOutbox({ storage, owner, newId, tab, isTabGone, agreeOnId, clock, rulesOf }: OutboxTools) {
  /** What has changed last stands at the end. */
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

  /** Resolves when the device holds what has become of it. */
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
    // nobody waits for that answer any more
    if (!after?.line && (news.what === 'asked' || news.what === 'waited')) before?.line?.abort()
    if (!isSame) await device.note(id, () => find(id)?.entry)
  }

  const settle = (id: string) => tell(id, { what: 'settled' })

  /** Reads what this device holds, also what another tab has changed: such news come in bursts, and wait for their turn. */
  async function load(isNews = false): Promise<void> {
    const before = entries.get()
    const news: NewsOf<'read'>[] = []
    for (const entry of await device.readAll((one) => isForgotten(one, rulesOf(one.kind)))) {
      const isAbandoned = entry.state === 'sending' && (!entry.tab || (await isTabGone(entry.tab)))
      news.push({ what: 'read', entry, isAbandoned })
    }
    if (isClosed) return
    // What was read may be out of date by now.
    if (before !== entries.get()) return load(isNews)
    const read = news.flatMap((one) => advance(find(one.entry.id), one, { time: clock.now() }) ?? [])
    show([...read.filter(({ line }) => !line), ...all.filter(({ line }) => line)])
    if (!isNews && read.some(({ entry }) => entry.state === 'doubtful')) void lookout.look()
    else lookout.planLook()
  }

  const ready = load().finally(() => {
    isRead = true
  })

  /** Keeps it before it is sent, under the id of an earlier try, or of another tab that sends the same at this moment. */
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
    // only now: until then nothing else holds the words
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
    /** Resolves when what was kept has been read. */
    ready,
    reload: () => load(true),

    /** Keeps the entry first and sends it then. Fails as `request` does, once the entry has its new state. */
    async send<T>(
      kind: string,
      draft: OutboxDraft,
      request: (entry: OutboxEntry, line: Line) => Promise<T>,
    ): Promise<T> {
      const rules = rulesOf(kind)
      if (!rules) throw new Error(`nobody knows how to treat "${kind}"`)
      // It may be the repeat of something that was sent before a restart. A storage that can't be read holds nobody up.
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
        const isNoAnswer = rules.endsWithRefusal && isRepeat && isTurnedAway(error)
        const verdict: Verdict = isNoAnswer ? { state: 'doubtful' } : rules.judge(error)
        const isOpen = find(id)?.line === line
        if (isOpen && verdict.state !== 'doubtful') ids.forget(id)
        else if (isOpen && rules.isMeantOnce) ids.noteUnheard(subject, id)
        const neverLeft = wasOffline && isOffline()
        const hasNeverLeft = neverLeft && !isRepeat
        await tell(id, { what: 'failed', line, verdict: { ...verdict, hasNeverLeft }, lostAt: Date.now(), neverLeft })
        // from here on the kept entry tells other tabs
        agreement?.letGo()
        throw error
      } finally {
        if (find(id)?.entry.state === 'doubtful') void lookout.look()
      }
    },

    /** Its result was found in another way: the same thing once more is a new one. */
    settle,

    /** It is no longer to be seen, until it is sent again. */
    hide: (id: string) => void tell(id, { what: 'hidden' }),

    /** Nobody listens to this request any more. The service may go on with it. */
    hangUp: (id: string) => find(id)?.line?.abort(),

    /** The words go back to the user. Undefined when another page was faster, or the service may have them. */
    take(id: string): OutboxEntry | undefined {
      const sent = find(id)
      if (!sent || !isForUser(sent, rulesOf(sent.entry.kind))) return undefined
      void tell(id, { what: 'taken' })
      return sent.entry
    },

    /** The network is back, a notice has come, or a place was opened: there "undelivered" is looked up as well. */
    lookAgain: lookout.lookAgain,

    /** The user signs out. Requests that run still note how they ended. */
    close() {
      isClosed = true
      lookout.setAlarm()
      entries.set([])
    },
  }
}

export type Outbox = ReturnType<typeof createOutbox>
