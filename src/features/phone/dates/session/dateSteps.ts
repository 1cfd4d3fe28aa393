import type { Page } from '@/core/router'
import type { FollowedRecord } from '@/shared/followRecord'
import { forSameUser, outboxFor, setSurely } from '@/shared/outbox'
import type { DateSession } from '../records/session'
import { sayAtCentre } from '../say'
import { findArrived, placeOf, type StepName } from './arrivals'

export const dates = outboxFor('date', { endsWithRefusal: true, forgetsOvertaken: true })

interface Step {
  name: StepName
  /** An action with the same key is a repeat. */
  key: string
  fallback: string
  /** Returns the date if an earlier try has worked after all. Then nothing is sent. */
  find?(): Promise<DateSession | undefined>
  send(requestId: string): Promise<DateSession>
  /** After a lost answer: whether the date shows that the action has worked. */
  isDone(now: DateSession, before: DateSession): boolean
}

/**
 * Sends the user's actions on a date. Only one can run at a time, and none is carried out twice if an answer gets lost.
 */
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
    /**
     * From now on, removes actions from the outbox as soon as the date shows that they have arrived. Calls `forgetLine`
     * with the text of each message.
     */
    async settleFromNowOn(forgetLine: (text: string) => void) {
      onLine = forgetLine
      await dates.ready()
      settleArrived()
      page.onClose(date.state.watch(settleArrived))
    },

    /**
     * While the shop is open, purchases without a clear answer stay in the outbox, so that buying the same item again
     * is a repeat.
     */
    async whileShopping(shop: () => Promise<void>) {
      isShopping = true
      try {
        await shop()
      } finally {
        isShopping = false
        if (page.alive) settleArrived()
      }
    },

    /** Returns undefined while an action is running, or if `isTime` returns false. */
    readDate(isTime: (now: DateSession) => boolean = () => true): DateSession | undefined {
      const { value, busy } = date.state.get()
      return value && !busy && isTime(value) ? value : undefined
    },

    /** Returns true while an action is running, and tells the user to wait. */
    isBusy(): boolean {
      const { busy } = date.state.get()
      if (busy) sayAtCentre('上一步还没有完成，请稍候')
      return busy !== undefined
    },

    /** Returns the date after the action. If it fails, this tells the user and returns undefined. */
    async take({ name, key, fallback, find, send, isDone }: Step): Promise<DateSession | undefined> {
      const place = placeOf(sessionId, name)
      async function deliver() {
        const found = find && (await forSameUser(find()))
        if (found) return found
        const details = { last: date.state.get().value?.events.at(-1)?.id ?? '' }
        return setSurely(() => dates.send({ place, key, details }, ({ id }) => send(id)))
      }
      try {
        const after = await date.command(name, deliver, (now, before) => before !== undefined && isDone(now, before))
        // if the answer got lost but the date shows the result, the next action with this key is a new one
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
