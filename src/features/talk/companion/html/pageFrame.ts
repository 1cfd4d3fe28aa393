import { newRequestId } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type FrameMode, type FrameNews, frameAddress, listenToFrame, type Point, tellFrame } from '@/shared/frames'
import { buildChatHtmlDocument, type ChatHtmlInput } from './chatHtmlDocument'
import { stuckPages } from './stuckPages'

/** Messages in a second; a page that sends more is shut. */
const MOST_NEWS = 200
/** A reply that streams in changes many times a second. */
const WRITING_PAUSE = 200
/** The browser tells nobody that a frame's page didn't come. */
const OPENING_LASTS = 10_000

/** What a page does, as far as it can be believed. */
export interface PageEvents {
  written(): void
  measured(height: number, isComplete: boolean): void
  tapped(): void
  /** As it was asked to: well-formed text. */
  drawn(page: string): void
  /** It doesn't come, or never stops talking. */
  failed(): void
}

interface PageFrameInput {
  readonly mode: FrameMode
  readonly input: ChatHtmlInput
  readonly height: number
  /** Where the reader has tapped before it was there. */
  readonly tap?: Point | undefined
  /** It lies over what stands there, until there is something to see. */
  readonly isAbove: boolean
}

export type PageFrame = ReturnType<typeof openPageFrame>

/** Opens a stranger's page in a frame of its own at the end of `place`. */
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
    // scripts can claim taps and presses that nobody made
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
    /** Whether the page has the newest text. */
    isUpToDate: () => shown === input,
    /** Puts another text into the page. */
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

/** A long press on the page is one on the message that it belongs to. */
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
