/** First comes first. */
const ORDER = ['update', 'binding', 'urgent', 'announcement', 'banner', 'checkIn'] as const
export type PopupKind = (typeof ORDER)[number]

export interface WaitingPopup {
  readonly kind: PopupKind
  /** Nothing that the user opens from outside the pages, such as a banner's target, may lead past it. */
  readonly mustAnswer?: boolean | undefined
  readonly isDue: boolean
}

/** What the user has before them. */
export interface Scene {
  /** False on the way into the app, and while somebody else's dialog is open. */
  readonly isReady: boolean
  /** The user has opened something on the page, such as a question of the app. */
  readonly isBusy: boolean
  /** They only look around on the home page; in a `used` visit something has opened there already. */
  readonly home: 'elsewhere' | 'fresh' | 'used'
  /** Of ours, what is open. One that lies `below` another page was left there by the user. */
  readonly dialog: 'none' | 'mustAnswer' | 'canWait' | 'below'
  readonly hasBanner: boolean
  /** The user has tapped a banner or a link: its page wants to open. */
  readonly hasTarget: boolean
}

export const inOrder = <P extends WaitingPopup>(popups: readonly P[]): readonly P[] =>
  [...popups].sort((a, b) => ORDER.indexOf(a.kind) - ORDER.indexOf(b.kind))

/** Opens only on the home page, and once in a visit. Banners are no dialogs: they may come anywhere. */
export const canWait = ({ kind, mustAnswer }: WaitingPopup): boolean => !mustAnswer && kind !== 'banner'

function mayCome(popup: WaitingPopup, { isBusy, home }: Scene): boolean {
  if (popup.mustAnswer) return !isBusy
  // The check-in is due every day, and there may be other news each day as well: it may follow them.
  return !canWait(popup) || home === 'fresh' || (home === 'used' && popup.kind === 'checkIn')
}

/** What opens next: one of those that wait, in their order, or what the user has tapped. */
export function chooseNext<P extends WaitingPopup>(waiting: readonly P[], scene: Scene): P | 'target' | undefined {
  const { isReady, dialog, hasBanner, hasTarget } = scene
  if (!isReady || dialog === 'mustAnswer') return undefined
  const first = waiting.find((popup) => mayCome(popup, scene))
  // What comes after one that isn't due yet waits as well.
  const next = first?.isDue ? first : undefined
  if (next?.mustAnswer) return dialog === 'canWait' ? undefined : next
  if (hasTarget) return 'target'
  const isFree = dialog === 'none' && !(hasBanner && next && isLessPressing(next))
  return isFree ? next : undefined
}

/** These wait until an open banner is gone. */
const isLessPressing = ({ kind }: WaitingPopup) => ORDER.indexOf(kind) > ORDER.indexOf('urgent')
