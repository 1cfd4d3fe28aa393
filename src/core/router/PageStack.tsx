import {
  Activity,
  Component,
  type ComponentType,
  type FocusEvent,
  memo,
  type ReactNode,
  type RefObject,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react'
import { afterPaint } from '../afterPaint'
import { useHolder } from '../holders'
import type { OverlayEntry, PageEntry } from './entries'
import { guardTaps } from './guardTaps'
import { PageScope } from './hooks'
import { useKeptLayout } from './keptLayout'
import { WaitingView } from './lazyScreen'
import { playMotion } from './motion'
import styles from './PageStack.module.css'
import type { Stack } from './stack'

export interface FailedPageProps {
  readonly error: unknown
  retry(): void
  leave(): void
}

export interface WaitingPageProps {
  readonly title: string | undefined
}

interface BoundaryProps {
  readonly children: ReactNode
  readonly failed: (error: unknown, retry: () => void) => ReactNode
}

/**
 * If its children throw an error while rendering, `failed` is shown in their place, and the rest of the app goes on.
 */
export class Boundary extends Component<BoundaryProps, { failure?: { error: unknown } }> {
  override state: { failure?: { error: unknown } } = {}

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } }
  }

  override render() {
    const { failure } = this.state
    if (!failure) return this.props.children
    return this.props.failed(failure.error, () => this.setState({ failure: undefined }))
  }
}

function CloseFailedOverlay({ entry }: { entry: OverlayEntry }) {
  useLayoutEffect(() => {
    entry.overlay.close()
    entry.overlay.gone()
  }, [entry])
  return null
}

const OverlayView = memo(function OverlayView({ entry, page }: { entry: OverlayEntry; page: PageEntry['life'] }) {
  return (
    <PageScope value={{ ...page.scope, guards: entry.guards }}>
      <Boundary failed={() => <CloseFailedOverlay entry={entry} />}>
        <OverlayContent entry={entry} />
      </Boundary>
    </PageScope>
  )
})

/** `render` is called in a separate component, so that the boundary catches its errors. */
const OverlayContent = ({ entry }: { entry: OverlayEntry }) => entry.render(entry.overlay)

/**
 * Gives the focus to the page on top, for the keyboard and screen readers. When the page is shown again or an overlay
 * has closed, the element that had the focus gets it back, except text fields, which would open the keyboard.
 */
function useFocus(box: RefObject<HTMLElement | null>, isTop: boolean, hasOverlay: boolean) {
  /** The element that last had the focus, then the one that opened the overlay with it. */
  const before = useRef<readonly HTMLElement[]>([])
  useLayoutEffect(() => {
    const element = box.current
    if (!isTop || !element) return
    const { activeElement } = document
    // Focusing causes a layout, so this waits for the first frame, which needs one anyway. Until then nothing has the
    // focus.
    if (activeElement instanceof HTMLElement && !element.contains(activeElement)) activeElement.blur()
    const stop = afterPaint(() => {
      if (element.contains(document.activeElement)) return
      const last = before.current.find(({ isConnected }) => isConnected) ?? element
      last.focus({ preventScroll: true })
    })
    return () => {
      stop()
      const now = document.activeElement
      // nothing new has had the focus, so keep the elements from before
      if (!now || now === document.body) return
      const canReturn = now instanceof HTMLElement && element.contains(now) && !now.matches('input, textarea')
      before.current = canReturn ? [now, ...(hasOverlay ? before.current.slice(-1) : [])] : []
    }
  }, [box, isTop, hasOverlay])
}

/**
 * For pages that are closing or being covered. If anything on them asks for the focus now, such as a chat whose answer
 * has arrived, the focus stays where it was.
 */
function refuseFocus(event: FocusEvent<HTMLElement>) {
  event.stopPropagation()
  const { target, relatedTarget: before, currentTarget: page } = event
  if (before instanceof HTMLElement && !page.contains(before)) before.focus({ preventScroll: true })
  else target.blur()
}

/**
 * Keeps the focus in an open sheet or dialog. (Not with `inert`, which would compute the styles of the whole page again
 * while the sheet opens.)
 */
function focusOverlay(page: HTMLElement | null) {
  page?.querySelector<HTMLElement>(':scope > :last-child [role=dialog]')?.focus({ preventScroll: true })
}

/**
 * Escape closes what the back key would close on a page, but not the page itself. Wherever the focus is: a button that
 * is switched off while it works has lost it.
 */
function useEscape(stack: Stack) {
  useEffect(() => {
    const follow = ({ key, isComposing, repeat }: KeyboardEvent) => {
      const page = stack.pages.get().findLast((entry) => !entry.leaving)
      const hasOverlay = page?.overlays.some((other) => !other.overlay.leaving)
      if (key === 'Escape' && !isComposing && !repeat && hasOverlay) void stack.pressBack()
    }
    document.addEventListener('keydown', follow)
    return () => document.removeEventListener('keydown', follow)
  }, [stack])
}

interface PageViewProps {
  readonly entry: PageEntry
  readonly stack: Stack
  /** The page below, which is covered or uncovered. */
  readonly below: PageEntry | undefined
  readonly covered: boolean
  readonly hidden: boolean
  readonly isLast: boolean
  readonly failed: ComponentType<FailedPageProps>
  /** Shown while a page's code is loading; without it the page stays empty. */
  readonly waiting?: ComponentType<WaitingPageProps>
}

const PageView = memo(
  function PageView({ entry, stack, below, covered, hidden, isLast, failed: Failed, waiting: Waiting }: PageViewProps) {
    const box = useRef<HTMLDivElement>(null)
    const { key, leaving, life, overlays, presentation } = entry
    const surroundings = useRef({ below, isLast })
    surroundings.current = { below, isLast }

    useLayoutEffect(() => {
      const element = box.current
      const { below, isLast } = surroundings.current
      // a page that is replaced by another one doesn't move until that has opened
      if (!element || (leaving && !isLast)) return
      const under = element.previousElementSibling
      const moves =
        below && under
          ? playMotion(
              { element, presentation },
              { element: under, presentation: below.presentation },
              leaving ? 'reverse' : 'forward',
            )
          : undefined
      if (!moves) return stack.settle(key)
      let isPlaying = true
      moves[0]?.finished.then(
        () => {
          if (!isPlaying) return
          stack.settle(key)
          for (const move of moves) move.cancel()
        },
        () => {},
      )
      return () => {
        isPlaying = false
        for (const move of moves) move.cancel()
      }
    }, [key, leaving, presentation, stack])

    useFocus(box, !covered && !leaving, overlays.length > 0)

    useKeptLayout(box, hidden)
    const hasOverlay = overlays.some((other) => !other.overlay.leaving)
    // if the old page fades out, the new one is rendered after the animation has begun
    const view = useDeferredValue(entry.view, isLast ? entry.view : null)

    return (
      <section
        ref={box}
        tabIndex={-1}
        aria-label={entry.title}
        className={presentation === 'call' ? `${styles.page} ${styles.call}` : styles.page}
        data-look={entry.look}
        data-location={entry.location}
        data-hidden={hidden || undefined}
        onFocusCapture={covered || leaving ? refuseFocus : undefined}
      >
        <Activity mode={hidden ? 'hidden' : 'visible'}>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: it only leads the focus on */}
          <div className={styles.screen} onFocus={hasOverlay ? () => focusOverlay(box.current) : undefined}>
            <PageScope value={life.scope}>
              <Boundary failed={(error, retry) => <Failed error={error} retry={retry} leave={() => life.close()} />}>
                <WaitingView value={Waiting && <Waiting title={entry.title} />}>{view}</WaitingView>
              </Boundary>
            </PageScope>
          </div>
          {overlays.map((overlay) => (
            <OverlayView key={overlay.key} entry={overlay} page={life} />
          ))}
        </Activity>
        {(covered || leaving) && !hidden && <div className={styles.shield} data-shield />}
      </section>
    )
  },
  // `below` is left out, because it only matters when an animation begins
  (old, now) =>
    old.entry === now.entry && old.covered === now.covered && old.hidden === now.hidden && old.isLast === now.isLast,
)

const isMoving = ({ leaving, arrived, overlays }: PageEntry) =>
  leaving || !arrived || overlays.some(({ overlay }) => overlay.leaving)

/**
 * Renders the stack. Covered pages keep their scroll position and state, but their effects stop until they are shown
 * again.
 */
export function PageStack({ stack, ...views }: Pick<PageViewProps, 'stack' | 'failed' | 'waiting'>) {
  useEscape(stack)
  const entries = useHolder(stack.pages)
  const top = entries.findLastIndex((entry) => !entry.leaving)
  const covering = entries.findLastIndex((entry) => !entry.leaving && entry.arrived)
  useEffect(() => guardTaps(() => stack.pages.get().some(isMoving)), [stack])
  return (
    <div className={styles.stack}>
      {entries.map((entry, i) => (
        <PageView
          key={entry.key}
          entry={entry}
          stack={stack}
          below={entries[i - 1]}
          covered={i < top}
          hidden={i < covering}
          isLast={i === entries.length - 1}
          {...views}
        />
      ))}
    </div>
  )
}
