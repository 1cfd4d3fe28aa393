import { dueAt, isOpenQuestion, isToBeAsked, type News, type Sent } from './course'
import type { OutboxRules } from './entry'

/** Between two looks. */
const SHORT_PAUSE = 3000
const LONGEST_PAUSE = 60_000

export interface LookoutTools {
  /** `after` answers the way to cancel. */
  readonly clock: { now(): number; after(milliseconds: number, action: () => void): () => void }
  /** Undefined while the feature hasn't been loaded: its entries wait for it. */
  readonly rulesOf: (kind: string) => OutboxRules | undefined
  readonly all: () => readonly Sent[]
  tell(id: string, news: News): void
}

/** Asks the service about what is in doubt until nothing is, and tells entries when they have waited for long. */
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

  /** Answers whether the service could be asked. */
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
    // Somebody waits for what is doubtful; the rest has time.
    const isUrgent = answers.includes(true) || all().some(({ entry }) => entry.state === 'doubtful')
    pause = isUrgent ? SHORT_PAUSE : Math.min(pause * 2, LONGEST_PAUSE)
    planLook()
  }

  return {
    look,
    planLook,
    /** After each change: something may be due earlier now, or not at all. */
    setAlarm,
    /** There is a new reason to hope for an answer. */
    lookAgain(isOpened?: (place: string) => boolean): Promise<void> {
      pause = SHORT_PAUSE
      return look(isOpened)
    },
  }
}
