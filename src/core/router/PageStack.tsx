import {
  Activity,
  Component,
  type ComponentType,
  type FocusEvent,
  memo,
  type ReactNode,
  type RefObject,
  useDeferredValue,
  useLayoutEffect,
  useRef,
} from 'react'
import { afterPaint } from '../afterPaint'
import { useHolder } from '../holders'
import type { OverlayEntry, PageEntry } from './entries'
import { PageScope } from './hooks'
import { useKeptLayout } from './keptLayout'
import { WaitingView } from './later'
import { playMotion } from './motion'
import styles from './PageStack.module.css'
import { useSecondTapGuard } from './secondTap'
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

/** What throws while it is drawn takes only itself down. */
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

/** `render` runs in a component of its own, so that what it throws stays within the boundary. */
const OverlayContent = ({ entry }: { entry: OverlayEntry }) => entry.render(entry.overlay)

/**
 * Gives the focus to a page that comes to the top, so that keys and screen readers follow, and on a return to what had
 * it before; also when a sheet or menu has gone that doesn't give it back itself. A text field doesn't get it back: that
 * would bring the keyboard up again.
 */
function useFocus(box: RefObject<HTMLElement | null>, isTop: boolean, hasOverlay: boolean) {
  /** What had it last, then what had opened the overlay with that. */
  const before = useRef<readonly HTMLElement[]>([])
  useLayoutEffect(() => {
    const element = box.current
    if (!isTop || !element) return
    const { activeElement } = document
    // A browser lays the page out to give it the focus, as its first frame does anyway. Until then nobody has it.
    if (activeElement instanceof HTMLElement && !element.contains(activeElement)) activeElement.blur()
    const stop = afterPaint(() => {
      if (element.contains(document.activeElement)) return
      const last = before.current.find(({ isConnected }) => isConnected) ?? element
      last.focus({ preventScroll: true })
    })
    return () => {
      stop()
      const now = document.activeElement
      // whoever goes on at once finds the same on their return
      if (!now || now === document.body) return
      const canReturn = now instanceof HTMLElement && element.contains(now) && !now.matches('input, textarea')
      before.current = canReturn ? [now, ...(hasOverlay ? before.current.slice(-1) : [])] : []
    }
  }, [box, isTop, hasOverlay])
}

/**
 * For a page on its way out, or under one that comes in: it has kept its words already, or can't be seen. What wants
 * the focus there now (an answer that lets people write on, the tab key) leaves it where it was.
 */
function refuseFocus(event: FocusEvent<HTMLElement>) {
  event.stopPropagation()
  const { target, relatedTarget: before, currentTarget: page } = event
  if (before instanceof HTMLElement && !page.contains(before)) before.focus({ preventScroll: true })
  else target.blur()
}

/** The focus stays in an open sheet or dialog. (`inert` would style the whole page anew while the sheet comes in.) */
function focusOverlay(page: HTMLElement | null) {
  page?.querySelector<HTMLElement>(':scope > :last-child [role=dialog]')?.focus({ preventScroll: true })
}

interface PageViewProps {
  readonly entry: PageEntry
  readonly stack: Stack
  /** The page that it comes over or uncovers. */
  readonly below: PageEntry | undefined
  readonly covered: boolean
  readonly hidden: boolean
  readonly isLast: boolean
  readonly failed: ComponentType<FailedPageProps>
  /** For a page whose code takes its time; without it the page stays empty. */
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
      // One that gives way to another page stays as it is until that one has come in.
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
    // one that another page fades away from is drawn once that has begun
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
  // `below` matters only at the moment when a way in or out begins.
  (old, now) =>
    old.entry === now.entry && old.covered === now.covered && old.hidden === now.hidden && old.isLast === now.isLast,
)

/** Draws the stack. Covered pages stay mounted with their scroll and state; their effects rest until they return. */
export function PageStack({ stack, ...views }: Pick<PageViewProps, 'stack' | 'failed' | 'waiting'>) {
  const entries = useHolder(stack.pages)
  const top = entries.findLastIndex((entry) => !entry.leaving)
  const covering = entries.findLastIndex((entry) => !entry.leaving && entry.arrived)
  const overlay = entries[top]?.overlays.findLast((other) => !other.overlay.leaving)
  const isChanging = entries.some(({ leaving, arrived, overlays }, i) => {
    return leaving || (i === top && !arrived) || overlays.some((other) => other.overlay.leaving)
  })
  return (
    <div className={styles.stack} {...useSecondTapGuard(overlay?.key ?? entries[top]?.key, isChanging)}>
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
