import { isAppResumed, onAppLifecycle } from '@/core/appLife'
import { pushSocket } from '@/core/pushSocket'
import { type AppTarget, type Page, router } from '@/core/router'
import { session } from '@/core/session'
import { throttle } from '@/core/throttle'
import { userPrefs } from '@/core/userPrefs'
import { tellLatePayments } from '@/features/money/recharge'
import {
  homeBannersProvider,
  noticeCounts,
  type ProactiveNotice,
  showAnnouncementDialog,
  showSystemNoticeDialog,
} from '@/features/notices/systemNotices'
import { checkIn, energyOverview } from '@/shared/energy'
import { clearHomeScreen } from '@/shared/microChat/homePanel'
import { openChats } from '@/shared/openChats'
import { fetchPhoneBindingStatusOnce, isBindingPhone, openBindPhonePage, showGuestPrompt } from '@/shared/phoneBinding'
import { hideBanner, showInAppBanner, showMicroChatBanner } from '@/ui/feedback'
import { startupRequests } from './api'
import { showCheckInDialog } from './CheckInDialog'
import { describeMessages, type MessageBanner } from './messageBanner'
import { dispatchPushNotice } from './pushNotices'
import { createStartupNotices } from './startupNotices'
import { findQuietVisit, findSteadyPage, isUserBusy, watchQuiet } from './steadyPage'

const DISMISSED_ANNOUNCEMENT = 'dismissed_app_announcement_key'

/** Returns what a tap on a banner does. The page's code is loaded while the user reads the banner. */
function openerOf(opens: AppTarget | undefined) {
  if (!opens) return undefined
  router.prepare(opens[0])
  return () => notices.openAfterAnswers(() => router.show(...opens))
}

const showMessageBanner = ({ title, message, imageUrl, opens }: MessageBanner) =>
  showMicroChatBanner({ title, message, avatarUrl: imageUrl, onTap: openerOf(opens) })

async function tellMessages(notices: readonly ProactiveNotice[]): Promise<boolean> {
  // if the user has the chat open, no banner is needed
  const isRead = () => notices.every(({ agentId }) => openChats.isChatOpen(`sim:${agentId}`))
  if (isRead()) return isAppResumed()
  const stopReading = openChats.onOpen(() => isRead() && hideBanner())
  let isInFront = isAppResumed()
  const stop = onAppLifecycle(() => {
    isInFront = false
  })
  const isSeen = await showMessageBanner(describeMessages(notices))
  stop()
  stopReading()
  return isSeen && isInFront
}

const untilInFront = () =>
  new Promise<void>((resolve) => {
    if (isAppResumed()) return resolve()
    const stop = onAppLifecycle((state) => {
      if (state !== 'resumed') return
      stop()
      resolve()
    })
  })

const notices = createStartupNotices({
  requests: startupRequests,
  findPage: findSteadyPage,
  findVisit: findQuietVisit,
  isBusy: isUserBusy,
  isHeld: isBindingPhone.get,
  hasToken: async () => Boolean(await session.readAccessToken()),
  loadPhoneStatus: fetchPhoneBindingStatusOnce,
  refreshCounts: noticeCounts.refreshSoon,
  readDismissedAnnouncement: () => userPrefs().readText(DISMISSED_ANNOUNCEMENT),
  rememberDismissedAnnouncement: (key) => userPrefs().write(DISMISSED_ANNOUNCEMENT, key),
  findUpdate: async () => (await import('@/features/start/appUpdate')).findUpdate(),
  showGuestPrompt,
  openForcedBinding: () => openBindPhonePage(true),
  showUrgentNotice: showSystemNoticeDialog,
  showAnnouncement: showAnnouncementDialog,
  showEnergy: (overview) => energyOverview.set(overview),
  async showCheckIn({ currentStreak, nextReward }) {
    // the user may have checked in on another page while this dialog was waiting
    if (energyOverview.state.get().value?.hasClaimedToday) return undefined
    return showCheckInDialog({ streak: currentStreak, nextReward, checkIn })
  },
  showBanner: tellMessages,
  untilInFront,
})

/** Throttled, because a start, a return to the app and a new connection often come together. */
const runChecks = throttle(notices.runChecks)

const receive = (text: string) =>
  dispatchPushNotice(text, {
    refreshCounts: noticeCounts.refreshSoon,
    refreshEnergy: () => energyOverview.state.get().loaded && energyOverview.renewQuietly(),
    isChatOpen: openChats.isChatOpen,
    announceChatMessage: openChats.announceChatMessage,
    queueProactiveNotice: notices.queueProactiveNotice,
    queueUrgentNotice: notices.queueUrgentNotice,
    showBanner({ opens, isMicroChat, ...banner }) {
      if (isMicroChat) void showMessageBanner({ ...banner, opens })
      else showInAppBanner({ ...banner, onTap: openerOf(opens) })
    },
  })

/** Opens a page that another app has asked for, as soon as there is no dialog that must be answered first. */
export const openFromOutside = (...target: AppTarget) => notices.openAfterAnswers(() => void router.push(...target))

function catchUp() {
  void pushSocket.connect()
  void tellLatePayments()
  runChecks()
}

/** Call this once at start. From then on, notices are shown on any page. */
export function startNotices() {
  pushSocket.onText(receive)
  let lastStatus = pushSocket.status.get()
  pushSocket.status.watch((status) => {
    if (status === 'connected' && lastStatus !== 'connected') runChecks()
    lastStatus = status
  })
  onAppLifecycle((state) => {
    if (state === 'resumed') catchUp()
  })
  watchQuiet(notices.showNext)
  isBindingPhone.watch((isBinding) => {
    if (!isBinding) notices.showNext()
  })
  session.onUserChange(() => {
    notices.reset()
    hideBanner()
    void clearHomeScreen()
  })
  void notices.checkVersion()
  catchUp()
}

/** Call this when the home page opens. The user may only just have signed in, so everything is checked again. */
export function startHome(page: Pick<Page, 'onClose'>) {
  noticeCounts.refreshSoon()
  void notices.checkVersion()
  catchUp()
  page.onClose(
    onAppLifecycle((state) => {
      if (state !== 'resumed') return
      noticeCounts.refreshSoon()
      homeBannersProvider.refreshIfDue()
    }),
  )
}
