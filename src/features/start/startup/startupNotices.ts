import { chinaDay } from '@/core/chinaTime'
import { asJsonObject, readObjectList } from '@/core/json'
import type { PhoneBindingStatus } from '@/core/phoneBinding'
import { serviceTime } from '@/core/signing'
import {
  type AppAnnouncement,
  isShowableAnnouncement,
  isValidProactiveNotice,
  type ProactiveNotice,
  parseAppAnnouncement,
  parseProactiveNotice,
  parseUrgentNotice,
  proactiveNoticeKey,
  type UrgentNotice,
  urgentNoticeKey,
} from '@/features/notices/systemNotices'
import type { UpdateOffer } from '@/features/start/appUpdate'
import type { EnergyOverview } from '@/shared/energy'
import { announceLateChange } from '@/shared/microChat/lateChanges'
import type { startupRequests } from './api'
import { createPopupQueue, type PopupQueueTools } from './popupQueue'

export interface StartupNoticesTools extends PopupQueueTools {
  readonly requests: typeof startupRequests
  hasToken(): Promise<boolean>
  loadPhoneStatus(): Promise<PhoneBindingStatus | undefined>
  refreshCounts(): unknown
  readDismissedAnnouncement(): Promise<string | undefined>
  rememberDismissedAnnouncement(key: string): Promise<void>
  findUpdate(): Promise<UpdateOffer | undefined>
  showGuestPrompt(): Promise<boolean>
  openForcedBinding(): Promise<boolean>
  /** Returns true if the user has confirmed the notice. */
  showUrgentNotice(notice: UrgentNotice): Promise<true | undefined>
  /** Returns true if the user doesn't want to see the announcement again. */
  showAnnouncement(announcement: AppAnnouncement): Promise<boolean | undefined>
  /** Updates all pages that show the user's energy. */
  showEnergy(overview: EnergyOverview): void
  showCheckIn(offer: EnergyOverview): Promise<number | undefined>
  /** Returns whether the user has had time to see the banner. */
  showBanner(notices: readonly ProactiveNotice[]): Promise<boolean>
  /** Resolves as soon as the app is in the foreground. */
  untilInFront(): Promise<unknown>
}

const VERSION_CHECK_MS = 12_000
const ANNOUNCEMENT_AFTER_MS = 550
/** How long to wait before a banner is shown again after another one has replaced it. */
const BANNER_MS = 4_300
/** From this number on, agents' messages share one banner. */
const MANY_MESSAGES = 3

const pause = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))

export type BindingAction = 'none' | 'guestPrompt' | 'forcedPage'

function chooseBindingAction({ guest, bound, required }: PhoneBindingStatus): BindingAction {
  if (guest !== undefined) return guest ? 'guestPrompt' : 'none'
  return required && !bound ? 'forcedPage' : 'none'
}

type Check = 'binding' | 'urgent' | 'proactive' | 'announcement' | 'checkIn'

/** The state for one account. It is replaced when another user signs in. */
const startAccount = () => ({
  running: new Set<Check>(),
  /** Checks that don't have to run again. */
  settled: new Set<Check>(),
  /** The last day on which the check-in was offered. Phones keep the app open for days. */
  checkInDay: 0,
  knownNotices: new Set<string>(),
  hasAskedVersion: false,
  /** Agents' messages that the user hasn't seen yet. */
  messages: [] as ProactiveNotice[],
})

/**
 * Loads what has arrived while the app was away, and shows it together with new notices: one at a time, and each only
 * once.
 */
export function createStartupNotices(tools: StartupNoticesTools) {
  const { requests } = tools
  const popups = createPopupQueue(tools)
  let account = startAccount()
  let tellVersionChecked = () => {}
  const versionChecked = new Promise<void>((done) => {
    tellVersionChecked = done
  })
  const afterVersionCheck = () => Promise.race([versionChecked, pause(VERSION_CHECK_MS)])

  const isNew = (key: string) => !account.knownNotices.has(key) && account.knownNotices.add(key) !== undefined

  function queueUrgentNotice(notice: UrgentNotice) {
    if (!isNew(`urgent ${urgentNoticeKey(notice)}`)) return
    popups.add({
      kind: 'urgent',
      mustAnswer: true,
      async show() {
        const isConfirmed = await tools.showUrgentNotice(notice)
        if (isConfirmed) void confirmUrgentNotice(notice)
        return isConfirmed
      },
    })
  }

  async function confirmUrgentNotice({ noticeId }: UrgentNotice) {
    const own = account
    try {
      if (noticeId) {
        await requests.confirmUrgentNotice(noticeId)
        if (own === account) tools.refreshCounts()
      }
      // The service only returns one urgent notice at a time, so there may be another one.
      if (own === account && !popups.isWaiting('urgent')) runChecks('urgent', 'proactive', 'announcement')
    } catch (error) {
      console.debug('[WS通知] 确认紧急通知失败:', error)
    }
  }

  /** Queues messages that were loaded together at once, so that the first banner knows how many there are. */
  function queueProactiveNotices(notices: readonly ProactiveNotice[]) {
    const own = account
    const fresh = notices.filter(
      (notice) => isValidProactiveNotice(notice) && isNew(`proactive ${proactiveNoticeKey(notice)}`),
    )
    // open chats load the new message
    for (const { agentId } of fresh) announceLateChange(agentId)
    own.messages.push(...fresh)
    queueBanners(own, fresh.length)
  }

  function queueBanners(own: typeof account, count: number) {
    for (let place = 0; place < count; place++) popups.add({ kind: 'banner', show: () => showMessages(own) })
  }

  async function showMessages(own: typeof account) {
    await tools.untilInFront()
    const { messages } = own
    const shown = messages.splice(0, messages.length < MANY_MESSAGES ? 1 : messages.length)
    // An earlier banner has already shown these messages.
    if (shown.length === 0 || own !== account) return
    const isSeen = await tools.showBanner(shown)
    if (own !== account) return
    if (!isSeen) {
      messages.unshift(...shown)
      queueBanners(own, shown.length)
      return pause(BANNER_MS)
    }
    for (const { noticeId } of shown)
      if (noticeId)
        requests.confirmProactiveNotice(noticeId).catch((error) => console.debug('[主动消息通知] 确认失败:', error))
  }

  /** Each check queues what it finds, unless the account has changed meanwhile. */
  const checks: Record<Check, { failure: string; run(isCurrent: () => boolean): Promise<void> }> = {
    binding: {
      failure: '[绑定手机号] 检查失败:',
      async run(isCurrent) {
        await afterVersionCheck()
        const status = isCurrent() ? await tools.loadPhoneStatus() : undefined
        if (!status || !isCurrent()) return
        const action = chooseBindingAction(status)
        if (action !== 'none' || status.bound) account.settled.add('binding')
        if (action === 'guestPrompt') popups.add({ kind: 'binding', show: tools.showGuestPrompt })
        if (action === 'forcedPage')
          popups.add({
            kind: 'binding',
            mustAnswer: true,
            async show() {
              const isBound = await tools.openForcedBinding()
              if (!isBound && isCurrent()) account.settled.delete('binding')
              return isBound
            },
          })
      },
    },
    urgent: {
      failure: '[WS通知] 补查紧急通知失败:',
      async run(isCurrent) {
        const found = asJsonObject(await requests.fetchPendingUrgentNotice())
        if (found && Object.keys(found).length > 0 && isCurrent()) queueUrgentNotice(parseUrgentNotice(found))
      },
    },
    proactive: {
      failure: '[主动消息通知] 补查失败:',
      async run(isCurrent) {
        const found = readObjectList(await requests.fetchPendingProactiveNotices(), parseProactiveNotice)
        if (isCurrent()) queueProactiveNotices(found)
      },
    },
    announcement: {
      failure: '[启动公告] 加载失败:',
      async run(isCurrent) {
        const found = asJsonObject(await requests.fetchAnnouncement())
        if (!found || !isCurrent()) return
        account.settled.add('announcement')
        const announcement = parseAppAnnouncement(found)
        const { announcementKey } = announcement
        if (!isShowableAnnouncement(announcement)) return
        if ((await tools.readDismissedAnnouncement()) === announcementKey || !isCurrent()) return
        popups.add({
          kind: 'announcement',
          delay: ANNOUNCEMENT_AFTER_MS,
          async show() {
            const isDone = await tools.showAnnouncement(announcement)
            if (isDone) await tools.rememberDismissedAnnouncement(announcementKey)
            return isDone
          },
        })
      },
    },
    checkIn: {
      failure: '[每日签到] 加载失败:',
      async run(isCurrent) {
        await afterVersionCheck()
        const today = chinaDay(serviceTime())
        const offer = isCurrent() && account.checkInDay !== today ? await requests.fetchEnergyOverview() : undefined
        if (!offer || !isCurrent()) return
        account.checkInDay = today
        tools.showEnergy(offer)
        if (offer.hasClaimedToday) return
        // ends with the dialog: one that is still open the next day must not be followed by another
        await new Promise<void>((done) =>
          popups.add({ kind: 'checkIn', show: () => tools.showCheckIn(offer).finally(done) }),
        )
      },
    },
  }

  async function runCheck(name: Check) {
    const own = account
    if (own.running.has(name) || own.settled.has(name)) return
    own.running.add(name)
    try {
      if (await tools.hasToken()) await checks[name].run(() => own === account)
    } catch (error) {
      console.debug(checks[name].failure, error)
    } finally {
      own.running.delete(name)
    }
  }

  function runChecks(...names: Check[]) {
    for (const name of names) void runCheck(name)
  }

  return {
    queueUrgentNotice,
    queueProactiveNotice: (notice: ProactiveNotice) => queueProactiveNotices([notice]),
    showNext: popups.showNext,
    openAfterAnswers: popups.openAfterAnswers,

    runChecks: () => runChecks('binding', 'urgent', 'proactive', 'announcement', 'checkIn'),

    /**
     * Checks for an update, once per start and sign-in. The binding check and the check-in wait for the result, so that
     * they don't open before a forced update.
     */
    async checkVersion() {
      const own = account
      if (own.hasAskedVersion || !(await tools.hasToken()) || own.hasAskedVersion) return
      own.hasAskedVersion = true
      try {
        const offer = await tools.findUpdate()
        if (offer && own === account) popups.add({ kind: 'update', ...offer })
      } catch (error) {
        own.hasAskedVersion = false
        console.debug('检查更新失败:', error)
      } finally {
        tellVersionChecked()
      }
    },

    /** Call this when another user has signed in. */
    reset() {
      account = startAccount()
      popups.clear()
    },
  }
}
