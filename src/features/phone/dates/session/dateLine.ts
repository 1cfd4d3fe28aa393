import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { keepWork } from '@/shared/keptWork'
import * as api from '../api'
import { type DateSession, hasPendingEvent, hasUsedTurns } from '../records/session'
import { sayAtCentre } from '../say'
import { newEvents } from './arrivals'
import type { DateSteps } from './dateSteps'

/** Whoever leaves while a line is on its way and comes back must not find it as unsaid. */
let saying: Promise<unknown> = Promise.resolve()

const isSpeakable = (now: DateSession) => now.status === 'ACTIVE' && !hasPendingEvent(now)

/** What the user says on a date. What is typed is kept until the service has it. */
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
    /** What is typed, or a suggested answer, which leaves what is typed alone. */
    async say(choice?: string) {
      const text = (choice ?? input.get()).trim()
      const now = steps.readDate(isSpeakable)
      if (!now || !text) return
      if (hasUsedTurns(now)) return sayAtCentre('互动轮次已用完，请结束行程生成回忆')
      const said = steps.take({
        name: 'line',
        key: text,
        fallback: '这一句话没有送达',
        send: async (id) => {
          const answer = await api.sendDateMessage(sessionId, text, id)
          // here, as the page may have closed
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
