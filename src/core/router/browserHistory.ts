import type { Layer, Stack } from './stack'

/** What each entry of the tab's history carries. */
interface Mark {
  /** Its place, counted from the first entry that the app made in this tab. */
  readonly at: number
  readonly pageKey: string
  /** The plain part of the page's argument. */
  readonly args?: unknown
}

/** The parts of `window` in use, so that tests can stand in for them. */
export interface HistoryHost {
  readonly history: Pick<History, 'state' | 'go' | 'pushState' | 'replaceState'>
  readonly location: Pick<Location, 'pathname' | 'search'>
  readonly navigator?: { readonly vendor: string; readonly userActivation?: Pick<UserActivation, 'isActive'> }
  addEventListener(
    type: 'popstate',
    listener: (event: Pick<PopStateEvent, 'state' | 'hasUAVisualTransition'>) => void,
    options?: { once: boolean },
  ): void
}

/** What the page in the address bar had been given before a reload. To be read before anything opens. */
export const readKeptArguments = ({ history }: Pick<HistoryHost, 'history'>): unknown =>
  (history.state as Mark | null)?.args

/** A step that the browser refuses sends no event. */
const LONGEST_STEP_MS = 500

/** For a step whose event is to open what lies there; answers whether it came. */
const takeStep = (host: HistoryHost, by: number) =>
  new Promise<boolean>((resolve) => {
    host.addEventListener('popstate', () => resolve(true), { once: true })
    setTimeout(() => resolve(false), LONGEST_STEP_MS)
    host.history.go(by)
  })

/**
 * Opens what a reload or the back key leads to. A page that can't come back without what it was given makes way for the
 * one from which it was opened.
 */
export async function reopenAddress(stack: Stack, host: HistoryHost, address: string, keptArgs: unknown) {
  const isFirst = !(host.history.state as Mark | null)?.at
  if (isFirst || stack.canReopen(address, keptArgs) || !(await takeStep(host, -1))) stack.openAddress(address, keptArgs)
}

/**
 * Keeps the tab's history in step with the stack: one entry for every page and overlay, so that each press of the
 * back key reaches the app. However far the browser goes back (it skips entries that were made without a touch), it
 * counts as one press; then the history follows the stack again. Forward leads nowhere. What was opened before a
 * reload is opened anew from its address.
 */
export function followInHistory(
  stack: Stack,
  host: HistoryHost,
  openAddress: (address: string, keptArgs: unknown) => void = stack.openAddress,
) {
  const { history, location } = host
  const readMark = () => history.state as Mark | null
  /** Where the stack begins in the tab's history; below lies what was opened before a reload. */
  let base = readMark()?.at ?? 0
  /** The page that a reload brought back: entries of its overlays may lie below `base`. */
  let reloaded = readMark()?.pageKey
  let at = 0
  let known: string[] = []
  /**
   * Safari's back key skips what was made without a touch, whatever stands there later: it would leave the app. Others look
   * at what was done there since. There a step back and forth would only make frames forget what they showed.
   */
  const isStrict = host.navigator?.vendor.startsWith('Apple') === true
  /** Whether each entry was made without a touch. */
  const untouched: boolean[] = []
  const isTouched = () => host.navigator?.userActivation?.isActive !== false
  const nameOf = ({ key, location: address }: Layer) => `${key} ${address}`
  let running = false
  let land: (() => void) | undefined

  const step = (by: number) =>
    new Promise<void>((resolve) => {
      const timer = setTimeout(() => land?.(), LONGEST_STEP_MS)
      land = () => {
        clearTimeout(timer)
        land = undefined
        at = (readMark()?.at ?? base) - base
        resolve()
      }
      history.go(by)
    })

  function write(spot: number, layer: Layer) {
    // Without a location the address and its argument stay as they are, to be opened later.
    const args = layer.location ? layer.keptArgs : readMark()?.args
    const mark: Mark = { at: base + spot, pageKey: layer.pageKey, args }
    const url = layer.location || null
    if (at === spot) history.replaceState(mark, '', url)
    else {
      history.pushState(mark, '', url)
      untouched[spot] = !isTouched()
    }
    known.length = spot
    known[spot] = nameOf(layer)
    at = spot
  }

  async function follow() {
    if (running) return
    running = true
    // Changes made in one go (a page closed and another opened) become one change of the history.
    await Promise.resolve()
    try {
      await catchUp()
    } catch (error) {
      // Safari refuses more than a hundred entries in a few seconds: the next change makes up for it.
      console.debug(error)
    }
    running = false
  }

  async function catchUp() {
    for (let tries = 0; tries < 50; tries++) {
      const layers = stack.layers()
      let same = 0
      const names = layers.map(nameOf)
      while (same < layers.length && known[same] === names[same]) same++
      const next = layers[same]
      const isSkipped = isStrict && at === same && same > 0 && untouched[same] && isTouched()
      if (next && !isSkipped && (at === same || at === same - 1)) write(same, next)
      else {
        const wanted = !next ? layers.length - 1 : at > same ? same : same - 1
        if (at === wanted || layers.length === 0) break
        const before = at
        // a browser that refuses this step gives the page the old entry after all
        if (isSkipped) untouched[same] = false
        await step(wanted - at)
        if (at === before && !isSkipped) break
      }
    }
  }

  async function onPopState(state: unknown, isShown: boolean) {
    if (land) return land()
    const mark = state as Mark | null
    if (!mark) return
    const now = mark.at - base
    if (now < 0) {
      base += now
      at = 0
      known = []
      // The entry of an overlay that was open before the reload: the press was meant for the page.
      if (mark.pageKey === reloaded) return history.go(-1)
      reloaded = mark.pageKey
      return openAddress(location.pathname + location.search, mark.args)
    }
    const isBack = now < at
    at = now
    if (isBack && !(await stack.pressBack(isShown))) {
      history.go(-1)
      // Still here: this was the tab's first entry.
      await new Promise((resolve) => setTimeout(resolve, LONGEST_STEP_MS))
    }
    await follow()
  }

  stack.onLayers(() => void follow())
  stack.onBottomLeft(() => (base > 0 ? takeStep(host, -1 - at) : undefined))
  host.addEventListener('popstate', (event) => void onPopState(event.state, event.hasUAVisualTransition))
}
