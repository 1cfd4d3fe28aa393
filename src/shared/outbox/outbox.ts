import { hasCode } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import type { Prefs } from '@/platform/prefs'
import type { Agreement } from '@/platform/tabLock'

export type OutboxState =
  /** Its request runs. */
  | 'sending'
  /** No clear answer came. The service may have it: it must neither be sent as something new nor given back. */
  | 'doubtful'
  /** The service doesn't have it, or can't be asked. It waits for the user, and goes out again under the same id. */
  | 'undelivered'
  /** The service has said no: the words belong to the user again, who may have left the page. */
  | 'refused'
  /** The user has the words back. The id stays for the case that they are sent unchanged: a refusal can be wrong. */
  | 'returned'

/** What a feature hands over to be sent. */
export interface OutboxDraft {
  /** The conversation, archive or save that it belongs to; empty when there is none. */
  readonly place: string
  /** With the same key it is the same thing once more, not a second one. For a message its text will do. */
  readonly key: string
  /** The user's own words, when there are any to lose. */
  readonly text?: string
  /** Where it stands in a timeline, in milliseconds; now unless given. */
  readonly at?: number
  /** Whatever the look-up and the screen need. */
  readonly details?: JsonObject
}

export interface OutboxEntry extends Required<OutboxDraft> {
  /** Which feature's it is. */
  readonly kind: string
  /** The request id: the service pays and answers once for each. */
  readonly id: string
  readonly state: OutboxState
  /** What had come of an answer that broke off. */
  readonly partial?: string
  /** Why the service has said no, in its own words. */
  readonly reason?: string
  /** What ran under this id has come to a bad end, and the service may tell the same again: a repeat gets a new id. */
  readonly isEnded?: boolean
  /** The app was closed while its request ran: nobody has learned yet how that ended. */
  readonly isUnheard?: boolean
  /** When its request ended without a clear answer, in milliseconds: it may have been tried for long. */
  readonly lostAt?: number
  /** The tab that sent it. */
  readonly tab?: string
  /** The user has deleted it, though nobody knows whether it had arrived: the same once more must stay a repeat. */
  readonly isHidden?: boolean
  /** The words were given back, and have arrived after all. Until they are taken from the user again, the id stays. */
  readonly isFound?: boolean
}

/** What the service knows of an entry. Not being able to ask is a failure, not an answer. */
export type Finding =
  | 'answered'
  | 'working'
  | 'absent'
  /** The service speaks of one place at a time, and this isn't it. */
  | 'elsewhere'

export type Verdict = Pick<OutboxEntry, 'state' | 'partial' | 'reason' | 'isEnded'>

/** How one feature's entries are treated. */
export interface OutboxRules {
  /** What a failed request says. Only a clear "no" of the service is "refused". */
  judge(error: unknown): Verdict
  /** Without it the repeat under the same id is the way to find out. */
  lookUp?(entry: OutboxEntry): Promise<Finding>
  /** What has no words is forgotten when something else is sent there: repeated later, it would come at a wrong spot. */
  readonly forgetsOvertaken?: boolean
  /** What has failed stays in sight until the user deletes it, also when something else is sent there. */
  keepsFailed?(entry: OutboxEntry): boolean
  /** After a clear "no" the same thing once more gets a new id: the service may remember what it said to the old one. */
  readonly endsWithRefusal?: boolean
  /**
   * Nobody means it a second time by the same key: what this tab never heard of stays one and the same, also when another
   * tab has found out and cleared it up.
   */
  readonly isMeantOnce?: boolean
}

/** The connection of one attempt. */
export interface Line {
  readonly signal: AbortSignal
  /** To be called for each sign of life that comes before the whole answer. */
  heard(): void
}

export interface OutboxTools {
  readonly storage: Pick<Prefs, 'readText' | 'write' | 'remove' | 'keys'>
  /** Read once: an outbox belongs to one user, and the next user gets another one. */
  readonly owner: Promise<string>
  readonly newId: () => string
  /** The name of this very tab. */
  readonly tab: string
  /** Whether the tab of that name has ended: nobody hears the answers to what it has sent. */
  readonly isTabGone: (tab: string) => Promise<boolean>
  /** The id under which another tab sends the same thing at this very moment, or else the given one. */
  readonly agreeOnId: (subject: string, id: string) => Promise<Agreement | undefined>
  /** `after` answers the way to cancel. */
  readonly clock: { now(): number; after(milliseconds: number, action: () => void): () => void }
  /** Undefined while the feature hasn't been loaded: its entries wait for it. */
  readonly rulesOf: (kind: string) => OutboxRules | undefined
}

const SHORT_PAUSE = 3000
const LONGEST_PAUSE = 60_000
/** The service is at work: for so long another reason to look is none to ask again. */
const JUST_HEARD = 2000
/** After so long without a sign of life a request that runs is asked about. */
const SILENCE = 10_000
/** A request can reach the service after the app has given it up, but hardly later than this: until then "absent" doesn't count. */
export const STILL_TRAVELLING = 8000
/** Then the user decides: the id makes that safe, and nobody is locked out because the service can't be asked. */
const LONGEST_DOUBT = 30_000
/** The same for a service that goes on and on. */
const LONGEST_WORK = 600_000
/** What has neither words nor a look-up may be meant as a new one after this time. */
const REMEMBERED = 86_400_000
/** What another tab sends so soon after an answer was meant as the same thing: nobody taps twice as fast in two tabs. */
const SAME_MOMENT = 1000

interface Doubt {
  readonly since: number
  /** When the service last said that it is at work. */
  workingAt?: number
  endLimit(): void
}

/** Keeps what was sent, on the device, until the service has clearly answered. */
export function createOutbox({ storage, owner, newId, tab, isTabGone, agreeOnId, clock, rulesOf }: OutboxTools) {
  const entries = stateHolder<readonly OutboxEntry[]>([])
  const prefix = owner.then((user) => `outbox_v1:${user}:`)
  /** Requests of this very tab. */
  const lines = new Map<string, AbortController>()
  const doubts = new Map<string, Doubt>()
  /** Given to the user before the service could be asked: these are still looked up now and then. */
  const unsure = new Set<string>()
  /** Sent by a tab that has ended. Where the service can't be asked, waiting would tell nothing more. */
  const abandoned = new Set<string>()
  /** Other tabs may still take over the ids of requests that have just ended: ways to end that. */
  const agreements = new Map<string, () => void>()
  /** The storage was full: these live as long as the app does. */
  const unwritten = new Set<string>()
  /** Ids by what they were for, of what this tab has sent without hearing how it ended. */
  const unheard = new Map<string, string>()
  let pause = SHORT_PAUSE
  let changes = 0
  let isClosed = false
  let cancelTimer: (() => void) | undefined
  /** The same thing once more is a new one. */
  const isOver = ({ kind, state, isEnded }: OutboxEntry) =>
    state === 'refused' && (isEnded === true || rulesOf(kind)?.endsWithRefusal === true)
  const find = (id: string) => entries.get().find((entry) => entry.id === id)

  const endDoubt = (id: string) => {
    doubts.get(id)?.endLimit()
    doubts.delete(id)
  }

  function noteState({ id, state }: Pick<OutboxEntry, 'id' | 'state'>) {
    // also when the user has taken the words since: they may have arrived
    if (state !== 'undelivered' && state !== 'returned') unsure.delete(id)
    if (state !== 'doubtful') endDoubt(id)
    else if (!doubts.has(id)) {
      doubts.set(id, { since: clock.now(), endLimit: clock.after(LONGEST_DOUBT, () => void limitDoubt(id)) })
    }
  }

  // One key for each entry: two tabs never write over each other's.
  async function put(entry: OutboxEntry) {
    changes++
    if (!isClosed) {
      noteState(entry)
      entries.set((all) => [...all.filter(({ id }) => id !== entry.id), entry])
    }
    const key = (await prefix) + entry.id
    // A page may have taken the words already: then no other tab must see them.
    if (!isClosed && find(entry.id) !== entry) return
    try {
      await storage.write(key, JSON.stringify(entry))
      unwritten.delete(entry.id)
    } catch (error) {
      unwritten.add(entry.id)
      console.error(error)
    }
  }

  async function remove(id: string) {
    changes++
    endDoubt(id)
    unsure.delete(id)
    unwritten.delete(id)
    for (const [subject, sentId] of unheard) if (sentId === id) unheard.delete(subject)
    entries.set((all) => all.filter((entry) => entry.id !== id))
    await storage.remove((await prefix) + id)
  }

  /** Reads what this device holds, also what another tab has changed: such news come in bursts, and wait for their turn. */
  async function load(isNews = false): Promise<void> {
    const before = changes
    const kept: OutboxEntry[] = []
    for (const key of await storage.keys(await prefix)) {
      const entry = readEntry(await storage.readText(key))
      if (!entry || isForgotten(entry)) {
        await storage.remove(key)
        continue
      }
      // Whoever sent it is another tab, or an app that was closed: here nobody will hear the answer.
      if (lines.has(entry.id)) continue
      const isUnheard = Date.now() - entry.at < REMEMBERED
      if (entry.state === 'sending' && (!entry.tab || (await isTabGone(entry.tab)))) abandoned.add(entry.id)
      kept.push(entry.state === 'sending' ? { ...entry, state: 'doubtful', isUnheard } : entry)
    }
    if (isClosed) return
    // What was read may be out of date by now.
    if (before !== changes) return load(isNews)
    for (const entry of kept) noteState(entry)
    const own = entries.get().filter(({ id }) => lines.has(id) || unwritten.has(id))
    entries.set([...kept.filter(({ id }) => !own.some((entry) => entry.id === id)), ...own])
    if (isNews && !cancelTimer) scheduleLook()
    else if (!isNews && kept.some(({ state }) => state === 'doubtful')) void look()
  }

  const isForgotten = ({ kind, text, at, state }: OutboxEntry) =>
    !text && state !== 'sending' && Date.now() - at > REMEMBERED && !rulesOf(kind)?.lookUp

  /** Nobody has said for too long whether the service is at work. */
  function limitDoubt(id: string) {
    const entry = find(id)
    const doubt = doubts.get(id)
    if (!entry || !doubt || isClosed) return
    const now = clock.now()
    const isStuck = now - doubt.since >= LONGEST_WORK
    const left = (doubt.workingAt ?? doubt.since) + LONGEST_DOUBT - now
    if (left > 0 && !isStuck) {
      doubt.endLimit = clock.after(left, () => limitDoubt(id))
      return
    }
    giveToUser(entry)
    unsure.add(id)
    scheduleLook()
  }

  function giveToUser(entry: OutboxEntry) {
    const line = lines.get(entry.id)
    lines.delete(entry.id)
    void put({ ...entry, state: 'undelivered' })
    line?.abort()
  }

  async function lookFor(entry: OutboxEntry, isOpening: boolean): Promise<boolean> {
    const lookUp = rulesOf(entry.kind)?.lookUp
    if (!lookUp) return false
    const askedAt = clock.now()
    const finding = await lookUp(entry).catch(() => undefined)
    // Sent again, or settled, while the question was on its way.
    const now = find(entry.id)
    if (isClosed || now?.state !== entry.state || now.at !== entry.at) return finding !== undefined
    if (!finding) {
      if (isOpening) unsure.add(entry.id)
      return false
    }
    const doubt = doubts.get(entry.id)
    if (finding === 'answered' && entry.state === 'returned') {
      unsure.delete(entry.id)
      void put({ ...now, isFound: true })
    } else if (finding === 'answered') {
      const line = lines.get(entry.id)
      lines.delete(entry.id)
      void remove(entry.id)
      line?.abort()
    } else if (!doubt) {
      if (finding !== 'working') unsure.delete(entry.id)
      if (finding === 'working' && isOpening) void put({ ...entry, state: 'doubtful' })
    } else if (finding === 'working') doubt.workingAt = clock.now()
    else if (finding === 'elsewhere' || askedAt - doubt.since >= STILL_TRAVELLING) giveToUser(entry)
    return true
  }

  /** Asks about all that is doubtful, and goes on asking until nothing is. */
  async function look(isOpened: (place: string) => boolean = () => false): Promise<void> {
    cancelTimer?.()
    cancelTimer = undefined
    const questions = entries.get().flatMap((entry) => {
      const { id, state, place } = entry
      const workingAt = doubts.get(id)?.workingAt
      if (workingAt !== undefined && clock.now() - workingAt < JUST_HEARD && !isOpened(place)) return []
      const isOpening = state === 'undelivered' && isOpened(place)
      return state === 'doubtful' || unsure.has(id) || isOpening ? lookFor(entry, isOpening) : []
    })
    const answers = await Promise.all(questions)
    // Somebody waits for what is doubtful; the rest has time.
    const isUrgent = answers.includes(true) || entries.get().some(({ state }) => state === 'doubtful')
    pause = isUrgent ? SHORT_PAUSE : Math.min(pause * 2, LONGEST_PAUSE)
    scheduleLook()
  }

  function scheduleLook() {
    cancelTimer?.()
    cancelTimer = undefined
    const hasQuestions = entries.get().some(({ id, kind, state }) => {
      return (state === 'doubtful' || unsure.has(id)) && rulesOf(kind)?.lookUp
    })
    if (!isClosed && hasQuestions) cancelTimer = clock.after(pause, () => void look())
  }

  /** Opens the line for one attempt. Where the service can be asked, silence is a reason to do so. */
  function openLine(entry: OutboxEntry) {
    const line = new AbortController()
    lines.set(entry.id, line)
    let endSilence = () => {}
    const isMine = () => lines.get(entry.id) === line
    const heard = () => {
      endSilence()
      if (!isMine() || !rulesOf(entry.kind)?.lookUp) return
      if (find(entry.id)?.state === 'doubtful') void put(entry)
      endSilence = clock.after(SILENCE, () => {
        if (!isMine()) return
        void put({ ...entry, state: 'doubtful' })
        void look()
      })
    }
    heard()
    return {
      signal: line.signal,
      heard,
      isMine,
      close() {
        endSilence()
        if (isMine()) lines.delete(entry.id)
      },
    }
  }

  let isRead = false
  const ready = load().finally(() => {
    isRead = true
  })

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
      const there = entries.get().filter((entry) => entry.kind === kind && entry.place === draft.place)
      const known = there.find((entry) => entry.key === draft.key && !isOver(entry))
      for (const old of there) {
        const isOvertaken = !old.text && (old.state === 'refused' || rules.forgetsOvertaken)
        if (old === known || rules.keepsFailed?.(old)) continue
        if (old.state === 'returned' || isOvertaken) await remove(old.id)
      }
      const subject = JSON.stringify([kind, draft.place, draft.key])
      const isOverHere = !known && there.some((entry) => entry.key === draft.key)
      const knownId = known?.id ?? (isOverHere ? undefined : unheard.get(subject))
      let entry: OutboxEntry = {
        text: '',
        at: Date.now(),
        details: {},
        ...draft,
        kind,
        id: knownId ?? newId(),
        state: 'sending',
        tab,
      }
      abandoned.delete(entry.id)
      let line = openLine(entry)
      await put(entry)
      // only now: until then nothing else holds the words
      for (const old of there) if (old.key === draft.key && isOver(old)) await remove(old.id)
      // once more from this tab is a new one
      agreements.get(subject)?.()
      const isKnown = knownId !== undefined || rules.lookUp !== undefined
      const agreement = isKnown ? undefined : await agreeOnId(subject, entry.id).catch(() => undefined)
      if (agreement && agreement.value !== entry.id) {
        const { id } = entry
        line.close()
        entry = { ...entry, id: agreement.value }
        line = openLine(entry)
        await put(entry)
        await remove(id)
      }
      try {
        const answer = await request(entry, line)
        await remove(entry.id)
        if (agreement) {
          agreements.set(subject, agreement.letGo)
          clock.after(SAME_MOMENT, agreement.letGo)
        }
        return answer
      } catch (error) {
        // Settled meanwhile by a look-up, or sent again.
        if (line.isMine() || isClosed) {
          // "too often" says nothing of what went out before: under a new id that would be paid twice
          const isBusy = rules.endsWithRefusal && knownId !== undefined && hasCode(error, 429)
          const verdict: Verdict = isBusy ? { state: 'doubtful' } : rules.judge(error)
          if (verdict.state !== 'doubtful') unheard.delete(subject)
          else if (rules.isMeantOnce) unheard.set(subject, entry.id)
          const isAskable = verdict.state !== 'doubtful' || rules.lookUp
          await put({ ...entry, ...(isAskable ? verdict : { state: 'undelivered' }), lostAt: Date.now() })
        }
        // from here on the kept entry tells other tabs
        agreement?.letGo()
        throw error
      } finally {
        line.close()
        if (find(entry.id)?.state === 'doubtful') void look()
      }
    },

    /** Its result was found in another way: the same thing once more is a new one. */
    settle: remove,

    /** It is no longer to be seen, until it is sent again. */
    hide(id: string) {
      const entry = find(id)
      if (entry) void put({ ...entry, isHidden: true })
    },

    /** Nobody listens to this request any more. The service may go on with it. */
    hangUp(id: string) {
      lines.get(id)?.abort()
    },

    /** The words go back to the user. Undefined when another page was faster, or the service may have them. */
    take(id: string): OutboxEntry | undefined {
      const entry = find(id)
      const isAbandoned = entry?.state === 'doubtful' && abandoned.has(id) && !rulesOf(entry.kind)?.lookUp
      if (!entry || !(isAbandoned || entry.state === 'refused' || entry.state === 'undelivered')) return undefined
      if (isOver(entry)) void remove(id)
      else void put({ ...entry, state: 'returned' })
      return entry
    },

    /** The network is back, a notice has come, or a place was opened: there "undelivered" is looked up as well. */
    lookAgain(isOpened?: (place: string) => boolean): Promise<void> {
      pause = SHORT_PAUSE
      return look(isOpened)
    },

    /** The user signs out. Requests that run still note how they ended. */
    close() {
      isClosed = true
      cancelTimer?.()
      for (const { endLimit } of doubts.values()) endLimit()
      entries.set([])
    },
  }
}

function readEntry(text = ''): OutboxEntry | undefined {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

export type Outbox = ReturnType<typeof createOutbox>
