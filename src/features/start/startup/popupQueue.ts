/**
 * What wants to speak to the user at start, on a return to the app or when the service says so. First comes first. The
 * banners of agents' own messages are no dialogs: what is more pressing may open over one.
 */
const ORDER = ['update', 'binding', 'urgent', 'announcement', 'banner', 'checkIn'] as const
const MOST_PRESSING = ORDER.indexOf('urgent')

export interface Popup {
  readonly kind: (typeof ORDER)[number]
  /**
   * Completes when it is over. `undefined` can mean that it went with the page that it stood on: if that page is no
   * more, the popup comes again.
   */
  show(): Promise<unknown>
  /** Nothing that the user opens from outside the pages, such as a banner's target, may lead past it. */
  readonly mustAnswer?: boolean
  /** Milliseconds until it may open; what comes after it waits as well. */
  readonly delay?: number
}

export interface PopupQueueTools {
  /** The page that a popup would stand on; nothing while there is none to put it on. */
  findPage(): { readonly alive: boolean } | undefined
  /**
   * Which visit to the home page this is; nothing while the user is elsewhere, types, or has something open. What can
   * wait opens only there, and once in a visit. The check-in may follow it: it is due every day, and there may be other
   * news each day as well.
   */
  findVisit(): unknown
  /** Whether the user has opened something on the page, such as a question of the app: nothing comes between. */
  isBusy(): boolean
  /** Whether somebody else's dialog is open. Who says yes here or to `isBusy` calls `showNext` when it has closed. */
  isHeld(): boolean
}

const PAGE_AGAIN_MS = 250

/** Shows one popup at a time. */
export function createPopupQueue({ findPage, findVisit, isBusy, isHeld }: PopupQueueTools) {
  let waiting: { readonly popup: Popup; readonly rank: number; isDue: boolean }[] = []
  const open: { dialog?: Popup; banner?: Popup } = {}
  /** Where the open dialog stands. */
  let dialogPage: { readonly alive: boolean } | undefined
  let pageTimer: ReturnType<typeof setTimeout> | undefined
  /** What the user wants to see next. */
  let target: (() => void) | undefined

  /** The visit that had its dialog. */
  let usedVisit: unknown

  const canWait = ({ kind, mustAnswer }: Popup) => !mustAnswer && kind !== 'banner'

  /** What comes next, if it is due. */
  function findFirst() {
    const visit = findVisit()
    const mayCome = (popup: Popup) => {
      if (!canWait(popup)) return !popup.mustAnswer || !isBusy()
      return visit !== undefined && (visit !== usedVisit || popup.kind === 'checkIn')
    }
    const first = waiting.find(({ popup }) => mayCome(popup))
    return first?.isDue ? first : undefined
  }

  const sort = () => waiting.sort((a, b) => a.rank - b.rank)

  function showNext() {
    clearTimeout(pageTimer)
    const first = findFirst()
    if ((!first && !target) || isHeld()) return
    const page = findPage()
    if (!page) {
      pageTimer = setTimeout(showNext, PAGE_AGAIN_MS)
      return
    }
    if (open.dialog?.mustAnswer) return
    if (target && !first?.popup.mustAnswer) {
      const openTarget = target
      target = undefined
      openTarget()
      return showNext()
    }
    if (!first) return
    // One that the user has left below another page holds up only what can wait.
    if (open.dialog && !(first.popup.mustAnswer && dialogPage !== page)) return
    if (open.banner && first.rank > MOST_PRESSING) return
    waiting = waiting.filter((entry) => entry !== first)
    if (canWait(first.popup)) usedVisit = findVisit()
    void show(first, page)
  }

  async function show(entry: (typeof waiting)[number], page: { readonly alive: boolean }) {
    const { popup } = entry
    const place = popup.kind === 'banner' ? 'banner' : 'dialog'
    open[place] = popup
    if (place === 'dialog') dialogPage = page
    let result: unknown = 'failed'
    try {
      result = await popup.show()
    } catch (error) {
      console.warn('[启动弹窗] 展示失败:', error)
    }
    // Cleared meanwhile: what is open by now belongs to another account.
    if (open[place] !== popup) return
    open[place] = undefined
    if (result === undefined && !page.alive && place === 'dialog') {
      waiting.unshift(entry)
      sort()
    }
    showNext()
  }

  return {
    showNext,
    /** Opens something at once, or after what must be answered first. Of several the newest counts. */
    openAfterAnswers(openTarget: () => void) {
      target = openTarget
      showNext()
    },
    add(popup: Popup) {
      const entry = { popup, rank: ORDER.indexOf(popup.kind), isDue: !popup.delay }
      waiting.push(entry)
      sort()
      if (entry.isDue) return showNext()
      setTimeout(() => {
        entry.isDue = true
        showNext()
      }, popup.delay)
    },
    isWaiting: (kind: Popup['kind']) => waiting.some(({ popup }) => popup.kind === kind),
    /** Forgets everything, also what is open: that goes with its page. */
    clear() {
      clearTimeout(pageTimer)
      waiting = []
      usedVisit = undefined
      open.dialog = undefined
      open.banner = undefined
      target = undefined
    },
  }
}
