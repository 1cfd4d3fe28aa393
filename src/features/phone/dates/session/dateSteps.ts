import type { Page } from '@/core/router'
import type { FollowedRecord } from '@/shared/followRecord'
import { outboxFor, setSurely } from '@/shared/outbox'
import type { DateSession } from '../records/session'
import { sayAtCentre } from '../say'
import { findArrived, placeOf, type StepName } from './arrivals'

export const dates = outboxFor('date', { endsWithRefusal: true, forgetsOvertaken: true })

interface Step {
  name: StepName
  /** With the same key it is the same thing once more. */
  key: string
  fallback: string
  /** What an earlier try has brought after all: then nothing is sent. */
  find?(): Promise<DateSession | undefined>
  send(requestId: string): Promise<DateSession>
  /** What the date looks like when a lost answer had worked. */
  isDone(now: DateSession, before: DateSession): boolean
}

/** Whatever the user does on a date: one thing at a time, and each once, whatever gets lost on the way. */
export function createDateSteps(
  page: Pick<Page, 'alive' | 'onClose'>,
  date: FollowedRecord<DateSession>,
  sessionId: string,
  tellProblem: (error: unknown, fallback: string) => void,
) {
  let isShopping = false
  let onLine = (_text: string) => {}

  function settleArrived() {
    const { value, busy } = date.state.get()
    if (!value || busy) return
    for (const { id, place, key } of findArrived(dates.state.get(), sessionId, value)) {
      if (isShopping && place === placeOf(sessionId, 'purchase')) continue
      void dates.settle(id)
      if (place === placeOf(sessionId, 'line')) onLine(key)
    }
  }

  return {
    /** What was sent unheard and stands in the date isn't to be sent again; `forgetLine` is given each line of it. */
    async settleFromNowOn(forgetLine: (text: string) => void) {
      onLine = forgetLine
      await dates.ready()
      settleArrived()
      page.onClose(date.state.watch(settleArrived))
    },

    /** What was bought unheard stays in doubt meanwhile, whatever the date shows: the next tap is to be a repeat. */
    async whileShopping(shop: () => Promise<void>) {
      isShopping = true
      try {
        await shop()
      } finally {
        isShopping = false
        if (page.alive) settleArrived()
      }
    },

    /** Nothing while another step runs, or when it isn't the time for it. */
    readDate(isTime: (now: DateSession) => boolean = () => true): DateSession | undefined {
      const { value, busy } = date.state.get()
      return value && !busy && isTime(value) ? value : undefined
    },

    /** For what is chosen while a step may still run: no tap stays without a word. */
    isBusy(): boolean {
      const { busy } = date.state.get()
      if (busy) sayAtCentre('上一步还没有完成，请稍候')
      return busy !== undefined
    },

    /** Answers the date after it; nothing when it failed, and the user knows why. */
    async take({ name, key, fallback, find, send, isDone }: Step): Promise<DateSession | undefined> {
      const place = placeOf(sessionId, name)
      async function deliver() {
        const found = await find?.()
        if (found) return found
        const details = { last: date.state.get().value?.events.at(-1)?.id ?? '' }
        return setSurely(() => dates.send({ place, key, details }, ({ id }) => send(id)))
      }
      try {
        const after = await date.command(name, deliver, (now, before) => before !== undefined && isDone(now, before))
        // the answer got lost, but the date shows it: the same once more is a new thing
        for (const entry of dates.state.get()) if (after && entry.place === place) await dates.settle(entry.id)
        return after
      } catch (error) {
        tellProblem(error, fallback)
        return undefined
      }
    },
  }
}

export type DateSteps = ReturnType<typeof createDateSteps>
