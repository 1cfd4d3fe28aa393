import { settings } from '@/core/settings'

/**
 * What the content of a frame may load and run. For each mode, the server has a page with its own content security
 * policy.
 * - closed: nothing from the network
 * - hosts: pictures and styles of the app's own hosts
 * - open: everything but scripts
 * - scripts: everything
 * - web: shows a page of another site
 */
export type FrameMode = 'closed' | 'hosts' | 'open' | 'scripts' | 'web'

/** The content of a frame: an author's HTML, already prepared, and its styles. */
export interface FramePage {
  /** The app's own rules. The author's rules come after them. */
  readonly css: string
  readonly authorCss: string
  readonly body: string
  /** Only for frames that may run scripts. */
  readonly scriptUrl?: string
  readonly iconFontUrl?: string
  /** Whether the page scrolls inside its frame. Otherwise it reports its height. */
  readonly scrolls: boolean
}

export interface Point {
  readonly x: number
  readonly y: number
}

/** A message from the app to a frame. */
export interface FrameOrder {
  page?: FramePage
  /**
   * Sent with the page. The frame adds it to its reports of taps and presses, so that the page's own scripts can't fake
   * them.
   */
  key?: string
  /** Where the user has tapped the picture that was shown instead of the page. The frame repeats the tap there. */
  tap?: Point
  /** Asks for a picture of the page. */
  picture?: true
  /** For "web": the page to show and what it may do. */
  visit?: { address: string; sandbox: string }
}

/** A message from a frame to the app. The scripts of a foreign page can send anything, so check each field. */
export interface FrameNews {
  ready?: unknown
  shown?: unknown
  height?: unknown
  /** Pictures and fonts have arrived. */
  complete?: unknown
  tapped?: unknown
  key?: unknown
  /** The point of a long press. */
  pressed?: unknown
  /** The page as XML. */
  picture?: unknown
  loaded?: unknown
  unreachable?: unknown
}

/** Browsers cache the page until the version changes. */
export const frameAddress = (mode: FrameMode) => `/frames/${mode}?${settings.frameVersion}`

type Listener = (news: FrameNews) => void
const listeners = new Map<MessageEventSource, Listener>()

function hear({ source, data }: MessageEvent) {
  const listener = source && listeners.get(source)
  if (listener && typeof data === 'object' && data !== null) listener(data as FrameNews)
}

/**
 * Listens to the messages of a frame, which must already be in the document. They are matched by the window that they
 * come from, because that can't be faked. Returns a function that stops it.
 */
export function listenToFrame(frame: HTMLIFrameElement, listener: Listener): () => void {
  const source = frame.contentWindow
  if (!source) return () => {}
  if (listeners.size === 0) addEventListener('message', hear)
  listeners.set(source, listener)
  return () => {
    listeners.delete(source)
    if (listeners.size === 0) removeEventListener('message', hear)
  }
}

/** Any page in the frame can read the message, so it must not contain the user's data. */
export const tellFrame = (frame: HTMLIFrameElement, order: FrameOrder) => frame.contentWindow?.postMessage(order, '*')
