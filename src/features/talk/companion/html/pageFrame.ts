import { newRequestId } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type FrameMode, type FrameNews, frameAddress, listenToFrame, type Point, tellFrame } from '@/shared/frames'
import { buildChatHtmlDocument, type ChatHtmlInput } from './chatHtmlDocument'
import { stuckPages } from './stuckPages'

/** Messages per second. A page that sends more is closed. */
const MOST_NEWS = 200
/** A reply that is being written changes many times per second, so the page is only updated this often. */
const WRITING_PAUSE = 200
/** Browsers don't report when a frame's page couldn't be loaded. */
const OPENING_LASTS = 10_000

/** Events of the page. Its scripts can fake its height and picture, but not taps. */
export interface PageEvents {
  written(): void
  measured(height: number, isComplete: boolean): void
  tapped(): void
  /** The answer to `askForPicture`: the page as well-formed XML. */
  drawn(page: string): void
  /** The page couldn't be loaded, or it sends too many messages. */
  failed(): void
}

interface PageFrameInput {
  readonly mode: FrameMode
  readonly input: ChatHtmlInput
  readonly height: number
  /** Where the user has tapped the picture. The page is clicked at the same point when it opens. */
  readonly tap?: Point | undefined
  /** The page lies in front of its picture until it has been painted. */
  readonly isAbove: boolean
}

export type PageFrame = ReturnType<typeof openPageFrame>

/** Opens an author's HTML in a frame at the end of `place`. */
export function openPageFrame(place: HTMLElement, first: PageFrameInput, events: PageEvents) {
  const element = document.createElement('iframe')
  const key = newRequestId()
  let { input, tap } = first
  let shown: ChatHtmlInput | undefined
  let isReady = false
  let writing: ReturnType<typeof setTimeout> | undefined
  let news = { since: 0, count: 0 }

  const write = () => {
    clearTimeout(writing)
    writing = undefined
    if (!isReady || shown === input) return
    shown = input
    events.written()
    stuckPages.noteOpening(input.html)
    tellFrame(element, { page: buildChatHtmlDocument(input), key, tap })
    tap = undefined
  }

  const hear = (told: FrameNews) => {
    const now = performance.now()
    if (now - news.since > 1000) news = { since: now, count: 0 }
    if (++news.count > MOST_NEWS) return events.failed()
    if (told.ready && !isReady) {
      isReady = true
      clearTimeout(opening)
      write()
    }
    // scripts can report taps and presses that never happened, but they don't know the key
    const isReal = told.key === key
    if (told.tapped && isReal) events.tapped()
    if (told.pressed && isReal) passOnPress(element, told.pressed)
    const { height, picture } = told
    if (typeof height === 'number' && height > 0) events.measured(height, Boolean(told.complete))
    if (typeof picture === 'string') events.drawn(picture)
  }

  element.setAttribute('sandbox', 'allow-scripts')
  element.title = '卡片'
  element.src = frameAddress(first.mode)
  element.style.cssText = `display:block;width:100%;height:${first.height}px;border:0;color-scheme:normal`
  if (first.isAbove) element.style.cssText += ';position:absolute;top:0'
  place.append(element)
  const stop = listenToFrame(element, hear)
  const opening = setTimeout(events.failed, OPENING_LASTS)

  return {
    /** Whether the page shows the newest text. */
    isUpToDate: () => shown === input,
    /** Updates the page. */
    show(next: ChatHtmlInput) {
      input = next
      writing ??= setTimeout(write, WRITING_PAUSE)
    },
    resize(height: number) {
      element.style.height = `${height}px`
    },
    askForPicture: () => tellFrame(element, { picture: true }),
    close() {
      clearTimeout(opening)
      clearTimeout(writing)
      stop()
      element.remove()
    },
  }
}

/** Turns a long press on the page into one on its message. */
function passOnPress(frame: HTMLIFrameElement, pressed: unknown) {
  const { x, y } = asJsonObject(pressed) ?? {}
  if (typeof x !== 'number' || typeof y !== 'number') return
  const { left, top, width, height } = frame.getBoundingClientRect()
  const place = {
    bubbles: true,
    clientX: left + Math.min(Math.max(x, 0), width),
    clientY: top + Math.min(Math.max(y, 0), height),
  }
  frame.dispatchEvent(new PointerEvent('pointerdown', { ...place, isPrimary: false }))
  frame.dispatchEvent(new MouseEvent('contextmenu', place))
}
