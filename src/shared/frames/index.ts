import { settings } from '@/core/settings'

/**
 * What the text inside a frame may do; the server gives each its own page with its own policy.
 * closed: nothing from the network. hosts: pictures and styles of the app's own hosts. open: everything but scripts.
 * scripts: everything. web: shows a page of another site.
 */
export type FrameMode = 'closed' | 'hosts' | 'open' | 'scripts' | 'web'

/** What a frame is to show: an author's HTML, made ready, with the styles under it. */
export interface FramePage {
  /** The app's own rules; the author's come after them. */
  readonly css: string
  readonly authorCss: string
  readonly body: string
  /** Only where scripts may run. */
  readonly scriptUrl?: string
  readonly iconFontUrl?: string
  /** It fills the frame and scrolls there; otherwise it tells its height. */
  readonly scrolls: boolean
}

export interface Point {
  readonly x: number
  readonly y: number
}

/** App → frame. */
export interface FrameOrder {
  page?: FramePage
  /** Comes with the page, and back with what a finger did. The page's own scripts never see it. */
  key?: string
  /** A tap on the picture that stood in the page's place: whatever lies there is clicked. */
  tap?: Point
  /** Asks for a picture of the page. */
  picture?: true
  /** For "web": the page to show and what it may do. */
  visit?: { address: string; sandbox: string }
}

/** Frame → app. All of it comes from a stranger's page, so nothing of it may be trusted. */
export interface FrameNews {
  ready?: unknown
  shown?: unknown
  height?: unknown
  /** Pictures and fonts have arrived. */
  complete?: unknown
  tapped?: unknown
  key?: unknown
  /** A finger rested at this point. */
  pressed?: unknown
  /** The page as well-formed text. */
  picture?: unknown
  loaded?: unknown
  unreachable?: unknown
}

/** The version makes browsers keep the page until it changes. */
export const frameAddress = (mode: FrameMode) => `/frames/${mode}?${settings.frameVersion}`

type Listener = (news: FrameNews) => void
const listeners = new Map<MessageEventSource, Listener>()

function hear({ source, data }: MessageEvent) {
  const listener = source && listeners.get(source)
  if (listener && typeof data === 'object' && data !== null) listener(data as FrameNews)
}

/**
 * Listens to one frame, which must stand in the document already. The window that a message came from can't be forged,
 * so a page never speaks for another. Answers the way to stop.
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

/** Whatever is sent may be read by the page in the frame: nothing of the user's goes this way. */
export const tellFrame = (frame: HTMLIFrameElement, order: FrameOrder) => frame.contentWindow?.postMessage(order, '*')
