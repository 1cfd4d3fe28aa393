import { ApiException } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { keepWork } from '@/shared/keptWork'
import { awaitLanding, continuesText, isLost } from '@/shared/outbox'
import * as api from '../api'
import { type DateSession, hasPendingEvent, hasUsedTurns } from '../records/session'
import { sayAtCentre } from '../say'
import { findArrived, newEvents, placeOf } from './arrivals'
import { type DateSteps, dates } from './dateSteps'

/**
 * The last message. If the user returns while it is being sent, the page waits for its end, so that the text isn't
 * restored.
 */
let saying: Promise<unknown> = Promise.resolve()

const isSpeakable = (now: DateSession) => now.status === 'ACTIVE' && !hasPendingEvent(now)

/**
 * After a lost answer, users can continue the text that may still arrive. The agent would read it twice, so this waits
 * until it no longer can, and fails if it has arrived. It also fails if the user leaves meanwhile: the page would open
 * again without the text, and nothing would show that it is still being sent.
 */
async function awaitBeginning(page: Pick<Page, 'onClose'>, sessionId: string, text: string): Promise<undefined> {
  const place = placeOf(sessionId, 'line')
  const isBeginning = (key: string) => key !== text && continuesText(key, text)
  const lost = dates.state.get().filter((entry) => entry.place === place && isLost(entry) && isBeginning(entry.key))
  if (lost.length === 0) return
  const left = new Promise<never>((_, fail) => page.onClose(() => fail(new ApiException('这一句还没有发出'))))
  const now = await Promise.race([awaitLanding(lost).then(() => api.loadDateSession(sessionId)), left])
  if (findArrived(lost, sessionId, now).length > 0) throw new ApiException('上一句已经送到，这一句还没有发出')
}

/** The user's messages on a date. The text is stored on the device until the service has received it. */
export function createDateLine(page: Pick<Page, 'alive' | 'onClose'>, steps: DateSteps, sessionId: string) {
  const input = stateHolder('')
  const kept = keepWork(page, {
    name: () => `date ${sessionId}`,
    state: input,
    write: () => input.get() || undefined,
  })

  function clear(text: string) {
    if (input.get().trim() === text) input.set('')
    if (page.alive) kept.update()
    else void kept.forget()
  }

  async function restore() {
    await saying
    const typed = await kept.start()
    if (!page.alive) return
    if (typed) input.set((now) => [typed, now].filter(Boolean).join('\n'))
    await steps.settleFromNowOn(clear)
  }

  void restore()
  return {
    input,
    /** Sends the typed text, or a suggested answer, which doesn't change the input. */
    async say(choice?: string) {
      const text = (choice ?? input.get()).trim()
      const now = steps.readDate(isSpeakable)
      if (!now || !text) return
      if (hasUsedTurns(now)) return sayAtCentre('互动轮次已用完，请结束行程生成回忆')
      const said = steps.take({
        name: 'line',
        key: text,
        fallback: '这一句话没有送达',
        find: () => awaitBeginning(page, sessionId, text),
        send: async (id) => {
          const answer = await api.sendDateMessage(sessionId, text, id)
          // clear it here, because `take` returns nothing if the page was closed
          if (choice === undefined) clear(text)
          return answer
        },
        isDone: (after, before) => newEvents(after, before).some(({ userContent }) => userContent === text),
      })
      saying = said
      if ((await said) && choice === undefined) clear(text)
    },
  }
}
