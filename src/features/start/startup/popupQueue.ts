import { canWait, chooseNext, inOrder, type PopupKind, type Scene } from './nextPopup'

/** Something that wants to speak to the user at start, on a return to the app or when the service says so. */
export interface Popup {
  readonly kind: PopupKind
  /**
   * Completes when it is over. `undefined` can mean that it went with the page that it stood on: if that page is no
   * more, the popup comes again.
   */
  show(): Promise<unknown>
  readonly mustAnswer?: boolean
  /** Milliseconds until it may open. */
  readonly delay?: number
}

interface PageLife {
  readonly alive: boolean
}

/** Whoever changes an answer of these calls `showNext`. */
export interface PopupQueueTools {
  /** The page that a popup would stand on; nothing while there is none to put it on. */
  findPage(): PageLife | undefined
  /** Which visit to the home page this is; nothing while the user is elsewhere, types, or has something open. */
  findVisit(): unknown
  /** Whether the user has opened something on the page. */
  isBusy(): boolean
  /** Whether somebody else's dialog is open. */
  isHeld(): boolean
}

/** Shows one popup at a time; which one comes next says `chooseNext`. */
export function createPopupQueue({ findPage, findVisit, isBusy, isHeld }: PopupQueueTools) {
  let waiting: readonly (Popup & { isDue: boolean })[] = []
  let open: { dialog?: { popup: Popup; page: PageLife }; banner?: { popup: Popup } } = {}
  /** The visit that has had its dialog. */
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
    /** Opens something at once, or after what must be answered first. Of several the newest counts. */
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
    /** Forgets everything, also what is open: that belongs to another account, and goes with its page. */
    clear() {
      waiting = []
      open = {}
      usedVisit = undefined
      openTarget = undefined
    },
  }
}
