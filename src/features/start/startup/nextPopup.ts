/** The most important kind comes first. */
const ORDER = ['update', 'binding', 'urgent', 'announcement', 'banner', 'checkIn'] as const
export type PopupKind = (typeof ORDER)[number]

export interface WaitingPopup {
  readonly kind: PopupKind
  /** The user can't get past this popup without an answer, not even by tapping a banner. */
  readonly mustAnswer?: boolean | undefined
  readonly isDue: boolean
}

/** What the user currently sees. */
export interface Scene {
  /** False until the user has entered the app, and while a dialog of another feature is open. */
  readonly isReady: boolean
  /** A sheet or dialog is open on the page, or the user is writing. */
  readonly isBusy: boolean
  /**
   * "fresh" or "used" if the user is on the home page with nothing open. During a `used` visit, a dialog has already
   * opened by itself.
   */
  readonly home: 'elsewhere' | 'fresh' | 'used'
  /** The popup that is open. `below` means that the user has since opened another page above it. */
  readonly dialog: 'none' | 'mustAnswer' | 'canWait' | 'below'
  readonly hasBanner: boolean
  /** The user has tapped a banner or a link, and its page isn't open yet. */
  readonly hasTarget: boolean
}

export const inOrder = <P extends WaitingPopup>(popups: readonly P[]): readonly P[] =>
  [...popups].sort((a, b) => ORDER.indexOf(a.kind) - ORDER.indexOf(b.kind))

/** Whether the popup only opens on the home page, and once per visit. Banners may appear anywhere. */
export const canWait = ({ kind, mustAnswer }: WaitingPopup): boolean => !mustAnswer && kind !== 'banner'

function mayCome(popup: WaitingPopup, { isBusy, home }: Scene): boolean {
  if (popup.mustAnswer) return !isBusy
  // The check-in may follow another dialog in the same visit: it is due every day, and so may be other news.
  return !canWait(popup) || home === 'fresh' || (home === 'used' && popup.kind === 'checkIn')
}

/** Returns the popup that opens next, or "target" for the page of a tapped banner or link. */
export function chooseNext<P extends WaitingPopup>(waiting: readonly P[], scene: Scene): P | 'target' | undefined {
  const { isReady, dialog, hasBanner, hasTarget } = scene
  if (!isReady || dialog === 'mustAnswer') return undefined
  const first = waiting.find((popup) => mayCome(popup, scene))
  // If this popup isn't due yet, the ones after it wait as well.
  const next = first?.isDue ? first : undefined
  if (next?.mustAnswer) return dialog === 'canWait' ? undefined : next
  if (hasTarget) return 'target'
  const isFree = dialog === 'none' && !(hasBanner && next && isLessPressing(next))
  return isFree ? next : undefined
}

/** Whether the popup waits until an open banner has disappeared. */
const isLessPressing = ({ kind }: WaitingPopup) => ORDER.indexOf(kind) > ORDER.indexOf('urgent')
