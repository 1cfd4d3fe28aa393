import { newRequestId } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { type FrameNews, frameAddress, listenToFrame, type Point, tellFrame } from '@/shared/frames'
import { reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import { buildChatHtmlDocument, type ChatHtmlInput } from './chatHtmlDocument'
import { chooseFrameMode, isStillContent, isTooLarge } from './contentChecks'
import { htmlHeightCache, type PagePicture, snapshotMemoryCache } from './pageMemory'
import { screenWidth } from './screenHeight'
import { type SnapshotFile, snapshotFiles } from './snapshotFiles'
import { stuckPages } from './stuckPages'

/** Bubbles from what must stay in its place after a tap in a card: the reader wants to go on there. */
export const CARD_TAP = 'cardtap'

const FIRST_HEIGHT = 60
const MOST_HEIGHT = 30_000
/** Changes of height that one text or tap may cause: a page whose height depends on its frame's would never end. */
const MOST_CHANGES = 30
/** Messages in a second; a page that sends more is shut. */
const MOST_NEWS = 200
const PUSH_PAUSE = 200
const PICTURE_PAUSE = 400
/** So long a tap counts as the reason why the page grows. */
const TAP_LASTS = 5000
/** The browser tells nobody that a frame's page didn't come. */
const OPENING_LASTS = 10_000
const PAINTING_LASTS = 1500

export interface HtmlCardState {
  /** Of the whole page, folded or not. */
  readonly height: number
  readonly expanded: boolean
  /** The page can't be shown: its words are. */
  readonly isText: boolean
  /** Only because the app has once stopped while it opened. */
  readonly isSuspect: boolean
  /** A picture stands for it. */
  readonly rests: boolean
}

export interface HtmlCard {
  readonly state: Watchable<HtmlCardState>
  /** Opens the page in an element; answers the way to close it. */
  attach(element: HTMLElement): () => void
  toggleExpanded(): void
  /** Shows the page instead of its words, as the reader asks for it. */
  openSuspect(): void
  /** False when there is a picture of it at this width, or can't be one. */
  needsDrawing(width: number): boolean
  /** New inputs of a living card. A text that only grew goes into the page that stands there. */
  update(input: ChatHtmlInput, foldedHeight: number): void
}

/**
 * Cards of one kind are as wide as each other. To ask each for its width would make the browser lay out the whole list for
 * every row that comes into sight.
 */
const widths = new Map<string, number>()

const modeOf = ({ html, scriptsAllowed, introMode, growing }: ChatHtmlInput) =>
  chooseFrameMode(html, scriptsAllowed, introMode, growing)

const isSameInput = (one: ChatHtmlInput, other: ChatHtmlInput) =>
  one.html === other.html &&
  one.textColor === other.textColor &&
  one.viewportHeight === other.viewportHeight &&
  one.scriptsAllowed === other.scriptsAllowed &&
  one.introMode === other.introMode

const judge = (html: string) => {
  const isSuspect = stuckPages.has(html)
  return { isSuspect, isText: isSuspect || isTooLarge(html) }
}

/** What a picture of the page depends on. */
const pictureKey = ({ html, textColor, viewportHeight, introMode }: ChatHtmlInput, width: number) =>
  [textColor, viewportHeight, introMode, width, html].join('|')

/**
 * A stranger's HTML inside a list: a frame of its own, and once that rests, a picture of it until somebody taps. Its
 * elements are made by hand, because a frame that React moved would load anew.
 */
export function createHtmlCard(
  first: ChatHtmlInput,
  firstFoldedHeight: number,
  /** How long its page must have been at rest before a picture takes its place. */
  picturePause = PICTURE_PAUSE,
): HtmlCard {
  let place: HTMLElement
  let input = first
  let foldedHeight = firstFoldedHeight
  let mode = modeOf(input)
  let frame:
    | { element: HTMLIFrameElement; isReady: boolean; key: string; shown?: ChatHtmlInput; stop(): void }
    | undefined
  let picture: { element: HTMLImageElement; source: PagePicture } | undefined
  let isTouched = false
  let tap: { point?: Point; at: number; height: number } | undefined
  let changes = 0
  let news = { since: 0, count: 0 }
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  const kind = `${first.introMode} ${firstFoldedHeight} ${screenWidth()}`
  let width = 0

  const state = stateHolder<HtmlCardState>({
    height: htmlHeightCache.get(input.html) ?? FIRST_HEIGHT,
    expanded: false,
    ...judge(input.html),
    rests: false,
  })

  const later = (name: string, delay: number, run: () => void) => {
    clearTimeout(timers.get(name))
    timers.set(name, setTimeout(run, delay))
  }
  const cancel = (name: string) => {
    clearTimeout(timers.get(name))
    timers.delete(name)
  }

  const closeFrame = () => {
    frame?.stop()
    frame?.element.remove()
    frame = undefined
    cancel('opening')
    cancel('push')
    cancel('picture')
  }
  const removePicture = () => {
    picture?.element.remove()
    picture = undefined
    cancel('painting')
  }
  const giveUp = () => {
    closeFrame()
    removePicture()
    state.patch({ isText: true })
  }

  const setHeight = (height: number) => {
    const known = state.get()
    if (Math.abs(height - known.height) <= 1) return
    const recent = tap && performance.now() - tap.at < TAP_LASTS ? tap : undefined
    const grewByTap = recent && height > recent.height + 8 && height > foldedHeight + 1
    state.patch({ height, expanded: known.expanded || Boolean(grewByTap) })
    if (frame) frame.element.style.height = `${height}px`
    if (!isTouched) htmlHeightCache.put(input.html, height)
  }

  const push = () => {
    cancel('push')
    if (!frame?.isReady || frame.shown === input) return
    frame.shown = input
    changes = 0
    stuckPages.noteOpening(input.html)
    tellFrame(frame.element, { page: buildChatHtmlDocument(input), key: frame.key, tap: tap?.point })
    if (tap) tap.point = undefined
  }

  const noteTap = (point?: Point) => {
    tap = { point, at: performance.now(), height: state.get().height }
    isTouched = true
    changes = 0
    cancel('picture')
    place.dispatchEvent(new CustomEvent(CARD_TAP, { bubbles: true }))
  }

  const hear = (told: FrameNews) => {
    const now = performance.now()
    if (now - news.since > 1000) news = { since: now, count: 0 }
    if (++news.count > MOST_NEWS) return giveUp()
    if (!frame) return
    if (told.ready && !frame.isReady) {
      frame.isReady = true
      cancel('opening')
      push()
    }
    // scripts can claim taps and presses that nobody made
    const isReal = told.key === frame.key
    if (told.tapped && isReal) noteTap()
    if (told.pressed && isReal) passOnPress(frame.element, told.pressed)
    const { height } = told
    if (typeof height === 'number' && height > 0 && ++changes < MOST_CHANGES) {
      setHeight(Math.min(Math.ceil(height), MOST_HEIGHT))
      if (picture) later('painting', 60, removePicture)
      if (told.complete) later('picture', picturePause, askForPicture)
    }
    if (typeof told.picture === 'string') void rest(told.picture)
  }

  const openFrame = () => {
    const element = document.createElement('iframe')
    element.setAttribute('sandbox', 'allow-scripts')
    element.title = '卡片'
    element.src = frameAddress(mode)
    // over the picture, until there is something to see
    element.style.cssText = `display:block;width:100%;height:${state.get().height}px;border:0;color-scheme:normal`
    if (picture) element.style.cssText += ';position:absolute;top:0'
    place.append(element)
    frame = { element, isReady: false, key: newRequestId(), stop: listenToFrame(element, hear) }
    later('opening', OPENING_LASTS, giveUp)
    state.patch({ rests: false })
  }

  const mayRest = () => !isTouched && frame?.shown === input && isStillContent(input.html, mode)
  const askForPicture = () => {
    if (frame && mayRest()) tellFrame(frame.element, { picture: true })
  }

  const showPicture = (source: PagePicture, element: HTMLImageElement) => {
    picture = { element, source }
    element.style.cssText = `display:block;width:100%;height:${source.height}px`
    element.onclick = (event) => {
      // as with a tap on the page itself, nobody around it hears of this one
      event.stopPropagation()
      if (frame) return
      const { offsetX: x, offsetY: y } = event
      noteTap({ x, y })
      showRipple(place, { x, y })
      later('painting', PAINTING_LASTS, removePicture)
      openFrame()
    }
    place.append(element)
    setHeight(source.height)
    state.patch({ rests: true })
  }

  /** Whoever can't see it hears its words. */
  const makeImage = (url: string) =>
    Object.assign(new Image(), { src: url, alt: reduceHtmlToText(input.html), draggable: false })

  const drawPicture = async ({ url }: PagePicture) => {
    const element = makeImage(url)
    // text that is no well-formed XML gives no picture: the page stays
    return (await element.decode().then(
      () => true,
      () => false,
    ))
      ? element
      : undefined
  }

  async function rest(page: string) {
    if (!mayRest()) return
    const key = pictureKey(input, width)
    const { height } = state.get()
    const size = `width="${width}" height="${height}"`
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><foreignObject ${size}>${page}</foreignObject></svg>`
    const source = snapshotMemoryCache.put(key, svg, height)
    const element = await drawPicture(source)
    if (!element) return snapshotMemoryCache.drop(key)
    if (!frame || !mayRest() || state.get().height !== height) return
    showPicture(source, element)
    closeFrame()
    void snapshotFiles.write(key, svg, height)
  }

  const showKnownPicture = (known: PagePicture) => showPicture(known, makeImage(known.url))

  /** A picture of an earlier run: the card has its height at once and the picture a moment later. */
  const openFile = async (key: string, file: SnapshotFile) => {
    const wanted = input
    setHeight(file.height)
    const svg = await snapshotFiles.read(file)
    if (input !== wanted || frame || picture || !place.isConnected) return
    if (svg) showKnownPicture(snapshotMemoryCache.put(key, svg, file.height))
    else openFrame()
  }

  const open = () => {
    if (state.get().isText) return
    if (!isStillContent(input.html, mode)) return openFrame()
    const key = pictureKey(input, width)
    const known = snapshotMemoryCache.take(key)
    if (known) return showKnownPicture(known)
    const file = snapshotFiles.find(key)
    if (file) void openFile(key, file)
    else openFrame()
  }

  const reopen = () => {
    closeFrame()
    removePicture()
    isTouched = false
    tap = undefined
    changes = 0
    state.patch({
      height: htmlHeightCache.get(input.html) ?? state.get().height,
      ...judge(input.html),
    })
    open()
  }

  return {
    state,
    attach(element) {
      place = element
      width = widths.get(kind) ?? place.clientWidth
      open()
      // a page fits itself into another width, a picture of it doesn't
      const observer = new ResizeObserver(() => {
        if (place.clientWidth === 0) return
        widths.set(kind, place.clientWidth)
        if (place.clientWidth === width) return
        width = place.clientWidth
        if (picture && !frame) reopen()
      })
      observer.observe(place)
      return () => {
        observer.disconnect()
        closeFrame()
        removePicture()
      }
    },
    needsDrawing(width) {
      const key = pictureKey(input, width)
      return !state.get().isText && isStillContent(input.html, mode) && !snapshotMemoryCache.has(key)
    },
    openSuspect() {
      stuckPages.trust(input.html)
      reopen()
    },
    toggleExpanded() {
      tap = undefined
      state.patch({ expanded: !state.get().expanded })
    },
    update(next, nextFoldedHeight) {
      foldedHeight = nextFoldedHeight
      const nextMode = modeOf(next)
      if (nextMode === mode && isSameInput(next, input)) return
      const takesText = nextMode === mode && mode !== 'scripts' && frame && !isTooLarge(next.html)
      input = next
      mode = nextMode
      if (!takesText) return reopen()
      // a reply that streams in changes many times a second
      cancel('picture')
      if (!timers.has('push')) later('push', PUSH_PAUSE, push)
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

/** Shows where the finger was until the page is there. */
function showRipple(place: HTMLElement, { x, y }: Point) {
  const ripple = document.createElement('span')
  ripple.style.cssText = `position:absolute;z-index:1;left:${x - 28}px;top:${y - 28}px;width:56px;height:56px;border-radius:50%;background:#fff;pointer-events:none`
  place.append(ripple)
  const frames = [
    { opacity: 0.32, transform: 'scale(0.35)' },
    { opacity: 0, transform: 'scale(1)' },
  ]
  const remove = () => ripple.remove()
  ripple.animate(frames, { duration: 520, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' }).finished.then(remove, remove)
}
