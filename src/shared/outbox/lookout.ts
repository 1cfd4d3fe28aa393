import { dueAt, isOpenQuestion, isToBeAsked, type News, type Sent } from './course'
import type { OutboxRules } from './entry'

/** The pause between two questions to the service. */
const SHORT_PAUSE = 3000
const LONGEST_PAUSE = 60_000

export interface LookoutTools {
  /** `after` returns a function that cancels it. */
  readonly clock: { now(): number; after(milliseconds: number, action: () => void): () => void }
  /** Undefined until the feature's code is loaded. Its entries wait for that. */
  readonly rulesOf: (kind: string) => OutboxRules | undefined
  readonly all: () => readonly Sent[]
  tell(id: string, news: News): void
}

/** Asks the service about doubtful entries until none is left, and reports when an entry has waited long enough. */
export function createLookout({ clock, rulesOf, all, tell }: LookoutTools) {
  let pause = SHORT_PAUSE
  let nextLook = Number.POSITIVE_INFINITY
  let stopAlarm = () => {}

  function setAlarm() {
    stopAlarm()
    const due = Math.min(nextLook, ...all().map((sent) => dueAt(sent, rulesOf(sent.entry.kind))))
    if (due < Number.POSITIVE_INFINITY) stopAlarm = clock.after(due - clock.now(), wake)
  }

  function wake() {
    for (const { entry } of all()) tell(entry.id, { what: 'waited' })
    const isSilent = all().some(({ entry, line }) => line && entry.state === 'doubtful')
    if (isSilent || clock.now() >= nextLook) void look()
    else planLook()
  }

  function planLook() {
    const hasQuestions = all().some((sent) => isOpenQuestion(sent, rulesOf(sent.entry.kind)))
    nextLook = hasQuestions ? Math.min(nextLook, clock.now() + pause) : Number.POSITIVE_INFINITY
    setAlarm()
  }

  /** Returns whether the service has answered the question. */
  async function ask({ entry }: Sent, isOpening: boolean): Promise<boolean> {
    const askedAt = clock.now()
    const answer = rulesOf(entry.kind)?.lookUp?.(entry)
    const finding = await answer?.catch(() => undefined)
    tell(entry.id, { what: 'asked', entry, askedAt, finding, isOpening })
    return finding !== undefined
  }

  async function look(isOpened: (place: string) => boolean = () => false): Promise<void> {
    nextLook = Number.POSITIVE_INFINITY
    const questions = all().flatMap((sent) => {
      const isOpening = isOpened(sent.entry.place)
      return isToBeAsked(sent, rulesOf(sent.entry.kind), clock.now(), isOpening) ? ask(sent, isOpening) : []
    })
    const answers = await Promise.all(questions)
    // users are waiting for doubtful entries; the others can be looked up less often
    const isUrgent = answers.includes(true) || all().some(({ entry }) => entry.state === 'doubtful')
    pause = isUrgent ? SHORT_PAUSE : Math.min(pause * 2, LONGEST_PAUSE)
    planLook()
  }

  return {
    look,
    planLook,
    /** Call this after each change of an entry, because the next alarm depends on all of them. */
    setAlarm,
    /** Asks at once, and more often again: an answer has become more likely. */
    lookAgain(isOpened?: (place: string) => boolean): Promise<void> {
      pause = SHORT_PAUSE
      return look(isOpened)
    },
  }
}
