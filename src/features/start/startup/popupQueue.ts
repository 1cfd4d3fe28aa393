import { canWait, chooseNext, inOrder, type PopupKind, type Scene } from './nextPopup'

/** A dialog or banner that opens by itself, at start or later. */
export interface Popup {
  readonly kind: PopupKind
  /**
   * Resolves when the popup is closed. `undefined` can mean that it was closed together with its page. If that page no
   * longer exists, a dialog is shown again.
   */
  show(): Promise<unknown>
  readonly mustAnswer?: boolean
  /** Milliseconds until it may open. */
  readonly delay?: number
}

interface PageLife {
  readonly alive: boolean
}

/** Call `showNext` whenever the result of one of these functions may have changed. */
export interface PopupQueueTools {
  /** Returns the page on which a popup would open, or undefined if none can open now. */
  findPage(): PageLife | undefined
  /**
   * Returns a value for the current visit to the home page, or undefined while the user is elsewhere, is typing or has
   * something open.
   */
  findVisit(): unknown
  /** Whether a sheet or dialog is open on the page, or the user is writing. */
  isBusy(): boolean
  /** Whether a dialog of another feature is open. */
  isHeld(): boolean
}

/** Shows popups one after the other, in the order that `chooseNext` decides. */
export function createPopupQueue({ findPage, findVisit, isBusy, isHeld }: PopupQueueTools) {
  let waiting: readonly (Popup & { isDue: boolean })[] = []
  let open: { dialog?: { popup: Popup; page: PageLife }; banner?: { popup: Popup } } = {}
  /** The visit during which a dialog has already opened by itself. */
  let usedVisit: unknown
  let openTarget: (() => void) | undefined

  function describeDialog(page: PageLife | undefined): Scene['dialog'] {
    if (!open.dialog) return 'none'
    if (open.dialog.popup.mustAnswer) return 'mustAnswer'
    return open.dialog.page === page ? 'canWait' : 'below'
  }

  function showNext() {
    const [page, visit] = [findPage(), findVisit()]
    const next = chooseNext(waiting, {
      isReady: page !== undefined && !isHeld(),
      isBusy: isBusy(),
      home: visit === undefined ? 'elsewhere' : visit === usedVisit ? 'used' : 'fresh',
      dialog: describeDialog(page),
      hasBanner: open.banner !== undefined,
      hasTarget: openTarget !== undefined,
    })
    if (!next || !page) return
    if (next === 'target') {
      const goThere = openTarget
      openTarget = undefined
      goThere?.()
      return showNext()
    }
    waiting = waiting.filter((popup) => popup !== next)
    if (canWait(next)) usedVisit = visit
    void show(next, page)
  }

  async function show(popup: (typeof waiting)[number], page: PageLife) {
    const place = popup.kind === 'banner' ? 'banner' : 'dialog'
    const mine = open
    mine[place] = { popup, page }
    let result: unknown = 'failed'
    try {
      result = await popup.show()
    } catch (error) {
      console.warn('[启动弹窗] 展示失败:', error)
    }
    if (mine !== open) return
    if (mine[place]?.popup === popup) mine[place] = undefined
    if (result === undefined && !page.alive && place === 'dialog') waiting = inOrder([popup, ...waiting])
    showNext()
  }

  return {
    showNext,
    /** Calls `open` at once, or after the popups that must be answered. Of several calls, only the newest counts. */
    openAfterAnswers(open: () => void) {
      openTarget = open
      showNext()
    },
    add(popup: Popup) {
      const entry = { ...popup, isDue: !popup.delay }
      waiting = inOrder([...waiting, entry])
      if (entry.isDue) return showNext()
      setTimeout(() => {
        entry.isDue = true
        showNext()
      }, popup.delay)
    },
    isWaiting: (kind: PopupKind) => waiting.some((popup) => popup.kind === kind),
    /** Forgets all popups of the previous account. Open ones are closed together with their page. */
    clear() {
      waiting = []
      open = {}
      usedVisit = undefined
      openTarget = undefined
    },
  }
}
