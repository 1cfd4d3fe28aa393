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

/** Event that bubbles from the element that must stay in its place after a tap in a card. `TalkList` listens to it. */
export const CARD_TAP = 'cardtap'

const FIRST_HEIGHT = 60
const PICTURE_PAUSE = 400
/** How long a picture stays behind the page that replaces it: after the page has reported its height, and at most. */
const PAINTING_LASTS = 60
const LONGEST_PAINTING = 1500

export interface HtmlCardState {
  /** The height of the whole page, even if it is folded. */
  readonly height: number
  readonly expanded: boolean
  /** The page can't be shown, only its text. */
  readonly isText: boolean
  /** The page isn't shown because the app once hung while opening it. The user can open it anyway. */
  readonly isSuspect: boolean
  /** A picture is shown in place of the page. */
  readonly rests: boolean
}

export interface HtmlCard {
  readonly state: Watchable<HtmlCardState>
  /** Shows the card in an element. Returns a function that removes it. */
  attach(element: HTMLElement): () => void
  toggleExpanded(): void
  /** Shows the page although it may block the app, because the user has asked for it. */
  openSuspect(): void
  /** Whether a picture of this width can be drawn and doesn't exist yet. */
  needsDrawing(width: number): boolean
  /** Call this when the inputs have changed. If possible, the open page is updated and doesn't load again. */
  update(input: ChatHtmlInput, foldedHeight: number): void
}

/**
 * Widths by kind of card. Measuring each card would make the browser lay out the whole list for every row that appears.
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

/** Contains everything that changes the picture of a page. */
const pictureKey = ({ html, textColor, viewportHeight, introMode }: ChatHtmlInput, width: number) =>
  [textColor, viewportHeight, introMode, width, html].join('|')

/**
 * Shows an author's HTML inside a list: in a frame, and once nothing changes anymore, as a picture until the user taps
 * it. The elements are created without React, because a frame loads again when React moves it.
 */
export function createHtmlCard(
  first: ChatHtmlInput,
  firstFoldedHeight: number,
  /** How long the page must stay unchanged before a picture replaces it. */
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

  /** Returns false if the event was ignored. */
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
  /** The page opens in front of its picture, which can be removed once the page has been painted. */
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

  const makeImage = ({ url }: PagePicture) =>
    Object.assign(new Image(), { src: url, alt: reduceHtmlToText(input.html), draggable: false })

  const showPicture = (source: PagePicture, element = makeImage(source)) => {
    picture = element
    element.style.cssText = `display:block;width:100%;height:${source.height}px`
    element.onclick = (event) => {
      // taps on the page itself aren't noticed by the elements around it either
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
      // the page isn't well-formed XML, so it can't be drawn and stays as it is
      return snapshotMemoryCache.drop(key)
    }
    if (!mayRest() || course.height !== height) return
    showPicture(source, element)
    closeFrame()
    void snapshotFiles.write(key, svg, height)
  }

  /** Shows a picture that was stored before a restart. The card gets its height at once. */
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
      // a page adapts to the new width, but a picture doesn't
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
        // when a reply is complete, a new card replaces this one and starts with this height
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

/** Shows that the tap was noticed while the page is loading. */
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
