import { stateHolder, type Watchable } from '@/core/holders'
import type { Point } from '@/shared/frames'
import { reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import { advance, type CardCourse, type CardNews } from './cardCourse'
import type { ChatHtmlInput } from './chatHtmlDocument'
import { chooseFrameMode, isStillContent, isTooLarge } from './contentChecks'
import { openPageFrame, type PageFrame } from './pageFrame'
import { htmlHeightCache, type PagePicture, snapshotMemoryCache } from './pageMemory'
import { screenWidth } from './screenHeight'
import { type SnapshotFile, snapshotFiles } from './snapshotFiles'
import { stuckPages } from './stuckPages'

/** Bubbles from what must stay in its place after a tap in a card: the reader wants to go on there. */
export const CARD_TAP = 'cardtap'

const FIRST_HEIGHT = 60
const PICTURE_PAUSE = 400
/** A page that has come is drawn a moment later; one that hasn't told its height by then is shown as it is. */
const PAINTING_LASTS = 60
const LONGEST_PAINTING = 1500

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
  let width = 0
  let input = first
  let foldedHeight = firstFoldedHeight
  let mode = modeOf(input)
  let frame: PageFrame | undefined
  let picture: HTMLImageElement | undefined
  let drawing: ReturnType<typeof setTimeout> | undefined
  let painting: ReturnType<typeof setTimeout> | undefined
  const kind = `${first.introMode} ${firstFoldedHeight} ${screenWidth()}`

  const height = htmlHeightCache.get(input.html) ?? FIRST_HEIGHT
  const state = stateHolder<HtmlCardState>({ height, expanded: false, ...judge(input.html), rests: false })
  let course: CardCourse = { height, expanded: false, isTouched: false, changes: 0 }

  /** False when the news count for nothing. */
  const note = (news: CardNews): boolean => {
    const before = course
    course = advance(course, news)
    const { height, expanded, isTouched } = course
    if (height !== before.height) {
      frame?.resize(height)
      if (!isTouched) htmlHeightCache.put(input.html, height)
    }
    if (height !== before.height || expanded !== before.expanded) state.patch({ height, expanded })
    return course !== before
  }

  const recallHeight = () => note({ what: 'remembered', height: htmlHeightCache.get(input.html) ?? course.height })

  const closeFrame = () => {
    clearTimeout(drawing)
    frame?.close()
    frame = undefined
  }
  const removePicture = () => {
    clearTimeout(painting)
    picture?.remove()
    picture = undefined
  }
  /** The page lies over its picture until there is something to see. */
  const removePictureIn = (delay: number) => {
    clearTimeout(painting)
    if (picture) painting = setTimeout(removePicture, delay)
  }
  const giveUp = () => {
    closeFrame()
    removePicture()
    state.patch({ isText: true })
  }

  const noteTap = () => {
    note({ what: 'tapped', at: performance.now() })
    clearTimeout(drawing)
    place.dispatchEvent(new CustomEvent(CARD_TAP, { bubbles: true }))
  }

  const mayRest = () => !course.isTouched && frame?.isUpToDate() && isStillContent(input.html, mode)
  const askForPicture = () => {
    if (mayRest()) frame?.askForPicture()
  }

  const openFrame = (tap?: Point) => {
    const { height } = course
    frame = openPageFrame(
      place,
      { mode, input, height, tap, isAbove: picture !== undefined },
      {
        written: () => note({ what: 'written' }),
        tapped: noteTap,
        measured(told, isComplete) {
          if (!note({ what: 'measured', height: told, at: performance.now(), foldedHeight })) return
          removePictureIn(PAINTING_LASTS)
          if (!isComplete) return
          clearTimeout(drawing)
          drawing = setTimeout(askForPicture, picturePause)
        },
        drawn: (page) => void rest(page),
        failed: giveUp,
      },
    )
    state.patch({ rests: false })
  }

  /** Whoever can't see it hears its words. */
  const makeImage = ({ url }: PagePicture) =>
    Object.assign(new Image(), { src: url, alt: reduceHtmlToText(input.html), draggable: false })

  const showPicture = (source: PagePicture, element = makeImage(source)) => {
    picture = element
    element.style.cssText = `display:block;width:100%;height:${source.height}px`
    element.onclick = (event) => {
      // as with a tap on the page itself, nobody around it hears of this one
      event.stopPropagation()
      if (frame) return
      const tap = { x: event.offsetX, y: event.offsetY }
      noteTap()
      showRipple(place, tap)
      removePictureIn(LONGEST_PAINTING)
      openFrame(tap)
    }
    place.append(element)
    note({ what: 'remembered', height: source.height })
    state.patch({ rests: true })
  }

  async function rest(page: string) {
    if (!mayRest()) return
    const key = pictureKey(input, width)
    const { height } = course
    const size = `width="${width}" height="${height}"`
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><foreignObject ${size}>${page}</foreignObject></svg>`
    const source = snapshotMemoryCache.put(key, svg, height)
    const element = makeImage(source)
    try {
      await element.decode()
    } catch {
      // text that is no well-formed XML gives no picture: the page stays
      return snapshotMemoryCache.drop(key)
    }
    if (!mayRest() || course.height !== height) return
    showPicture(source, element)
    closeFrame()
    void snapshotFiles.write(key, svg, height)
  }

  /** A picture of an earlier run: the card has its height at once and the picture a moment later. */
  async function openFile(key: string, file: SnapshotFile) {
    const wanted = input
    note({ what: 'remembered', height: file.height })
    const svg = await snapshotFiles.read(file)
    if (input !== wanted || frame || picture || !place.isConnected) return
    if (svg) showPicture(snapshotMemoryCache.put(key, svg, file.height))
    else openFrame()
  }

  const open = () => {
    if (state.get().isText) return
    const key = pictureKey(input, width)
    const isStill = isStillContent(input.html, mode)
    const known = isStill && snapshotMemoryCache.take(key)
    const file = isStill && snapshotFiles.find(key)
    if (known) showPicture(known)
    else if (file) void openFile(key, file)
    else openFrame()
  }

  const reopen = () => {
    closeFrame()
    removePicture()
    note({ what: 'reopened' })
    recallHeight()
    state.patch(judge(input.html))
    open()
  }

  return {
    state,
    attach(element) {
      place = element
      width = widths.get(kind) ?? place.clientWidth
      recallHeight()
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
        // a reply that has just been written goes on in a card of its own
        if (!course.isTouched) htmlHeightCache.put(input.html, course.height)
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
    toggleExpanded: () => void note({ what: 'folded' }),
    update(next, nextFoldedHeight) {
      foldedHeight = nextFoldedHeight
      const nextMode = modeOf(next)
      if (nextMode === mode && isSameInput(next, input)) return
      const takesText = nextMode === mode && mode !== 'scripts' && !isTooLarge(next.html)
      input = next
      mode = nextMode
      if (!frame || !takesText) return reopen()
      clearTimeout(drawing)
      frame.show(input)
    },
  }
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
