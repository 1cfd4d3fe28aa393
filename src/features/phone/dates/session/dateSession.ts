/*
 * Builds the object through which a page runs one date: the followed record, the scene, the
 * message line, the voice and the shop. They share one `date` and one `steps`, so an action
 * started in one part is seen as busy by the others. An action reads the current date, asks the
 * user where a decision is needed, checks that the page is still open and only then sends. Results
 * come back through the state of the date, and the watchers here refresh energy and scene from it.
 */
import { ApiException } from '@/core/api'
import { asyncHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { serviceTime } from '@/core/signing'
import { energyOverview } from '@/shared/energy'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { type FollowedState, followRecord } from '@/shared/followRecord'
import { isRefusal, setSurely } from '@/shared/outbox'
import { createPaidVoice, type VoiceQuote } from '@/shared/paidVoice'
import { tellFailure } from '@/ui/feedback'
import * as api from '../api'
import { type DateSession, hasPendingEvent, isDateMoving, isTerminalDate } from '../records/session'
import { sayAtCentre } from '../say'
import { newEvents } from './arrivals'
import { createDateLine } from './dateLine'
import { createDateSteps } from './dateSteps'
import { createSceneShop, type ShopDialogs } from './sceneShop'

const LOOK_EVERY = 1300
/** How long before its time a booked date can begin. */
const EARLIEST_MS = 10 * 60_000

export type TripAction = 'finish' | 'abandon'

/**
 * The questions are passed in, so the logic below depends only on the answers. False or undefined
 * means that the user doesn't want to go on.
 */
export interface DateDialogs extends ShopDialogs {
  confirmStart(date: DateSession): Promise<boolean>
  confirmFinish(): Promise<boolean>
  /**
   * Takes the watchable state instead of one date, because the choices can change while the
   * question is open.
   */
  askAction(date: Watchable<FollowedState<DateSession>>): Promise<TripAction | undefined>
  confirmVoice(quote: VoiceQuote): Promise<boolean>
}

/** One date, from the invitation to the end. The service controls its course and writes what the agent says. */
export function createDateSession(
  page: Pick<Page, 'alive' | 'onClose' | 'close'>,
  sessionId: string,
  dialogs: DateDialogs,
) {
  const date = followRecord<DateSession>(page, {
    async load() {
      // An empty id fails here, before a request is made.
      if (!sessionId) throw new ApiException('行程编号无效')
      return api.loadDateSession(sessionId)
    },
    // Gives a delay only while the date is moving. A date at rest isn't looked at again by itself.
    nextLook: (now) => (isDateMoving(now) ? LOOK_EVERY : undefined),
  })
  // Unlike the date, the scene isn't followed. It changes only when it is refreshed or set, for
  // example after a purchase or a refusal.
  const scene = asyncHolder(() => api.loadDateExperience(sessionId))

  function tellProblem(error: unknown, fallback: string) {
    if (!tellEnergyShortage(error, page)) tellFailure(error, fallback, sayAtCentre)
    // the scene may be out of date, too, for example a price
    if (isRefusal(error)) void scene.refresh()
  }
  const steps = createDateSteps(page, date, sessionId, tellProblem)
  // With an empty id the second element is just the empty string, which `Promise.all` accepts, so
  // no scene is requested.
  const reload = async () => void (await Promise.all([date.refresh(), sessionId && scene.refresh()]))

  // the energy is only charged when the scene is ready
  let wasCharged: boolean | undefined
  // Only the change from false to true refreshes the energy. A date that is already charged when
  // it is first loaded goes from undefined to true and causes no refresh.
  date.state.watch(({ value }) => {
    if (value?.isCharged && wasCharged === false) void energyOverview.refresh()
    wasCharged = value?.isCharged
  })

  // without the scene there is no shop, so load it again together with the date if it has failed
  date.state.watch(({ value, loading, error }) => {
    const around = scene.state.get()
    if (value && !loading && !error && !around.value && !around.loading && around.error) void scene.refresh()
  })

  async function start() {
    const now = steps.readDate()
    const booked = scene.state.get().value?.scheduledTime
    if (!now) return
    // A date booked for 18:00 is refused at 17:49:59 and can begin at 17:50:00. If there is no
    // booked time, or the scene hasn't loaded, this check is skipped.
    if (booked && serviceTime() < booked.getTime() - EARLIEST_MS)
      return sayAtCentre('还没到约定时间，提前10分钟可以出发')
    // The page can be closed while the question is open, so `alive` is read after the answer.
    if (!(await dialogs.confirmStart(now)) || !page.alive) return
    await steps.take({
      name: 'start',
      key: String(now.energyCost),
      fallback: '出发失败，请稍后重试',
      // Sends the price from before the question, which is the one the user agreed to, even if the
      // date has been loaded again since.
      send: (id) => api.startDateSession(sessionId, now.energyCost, id),
      // The start is only confirmed by the date leaving ACCEPTED, whichever status comes next.
      isDone: ({ status }) => status !== 'ACCEPTED',
    })
  }

  async function finish() {
    if (!steps.readDate((now) => !hasPendingEvent(now)) || !(await dialogs.confirmFinish()) || !page.alive) return
    await steps.take({
      name: 'finish',
      key: '',
      fallback: '暂时无法结束行程',
      send: (id) => api.finishDateSession(sessionId, id),
      // The farewell may show up as a new event before the date reaches a final status, so either
      // counts as success.
      isDone: (now, before) => isTerminalDate(now) || newEvents(now, before).length > 0,
    })
  }

  async function abandon() {
    if (!steps.readDate()) return
    try {
      // Needs no request id and no entry in the outbox, unlike the actions that go through
      // `steps.take`.
      const send = () => setSurely(() => api.abandonDateSession(sessionId))
      if (await date.command('abandon', send, isTerminalDate)) page.close()
    } catch (error) {
      tellProblem(error, '取消行程失败')
    }
  }

  async function openActions(): Promise<void> {
    const { value } = date.state.get()
    const action = value && (await dialogs.askAction(date.state))
    // The sheet may have been open for a while, so another action can be running by now. `isBusy`
    // comes last because it also tells the user to wait, which makes no sense without a choice.
    if (!page.alive || !action || steps.isBusy()) return
    if (action === 'finish') return finish()
    // the scene may have become ready just before the tap, which was meant for a date without costs
    if (!value.isCharged) await date.refresh()
    // `value` dates from before the sheet was opened. If `isCharged` was false then and is true
    // after the refresh, nothing is cancelled, and the user chooses again knowing that energy has
    // been paid.
    if (date.state.get().value?.isCharged === value.isCharged) return abandon()
    sayAtCentre('场景已经准备好，能量已支付')
    return openActions()
  }

  void reload()
  return {
    ...createDateLine(page, steps, sessionId),
    state: date.state,
    scene: scene.state,
    voice: createPaidVoice(page, {
      roadOf: (eventId) => ({ path: `${api.sessionPath(sessionId)}/events/${encodeURIComponent(eventId)}/voice` }),
      confirm: dialogs.confirmVoice,
      tell: sayAtCentre,
    }),
    shop: createSceneShop(page, { sessionId, date, scene, steps, dialogs }),
    reload,
    start,
    finish,
    openActions,
  }
}

export type OpenDate = ReturnType<typeof createDateSession>
