import type { Layer } from './entries'
import type { Stack } from './stack'

/** The parts of `window` that are used here, so that tests can replace them. */
export interface HistoryHost {
  readonly history: Pick<History, 'state' | 'go' | 'pushState' | 'replaceState'>
  /** Addresses history entries by key. Older versions of Safari don't have it. */
  readonly navigation?: Pick<Navigation, 'entries' | 'currentEntry' | 'traverseTo'>
  readonly navigator?: { readonly vendor: string; readonly userActivation?: Pick<UserActivation, 'isActive'> }
  addEventListener(
    type: 'popstate',
    listener: (event: Pick<PopStateEvent, 'state' | 'hasUAVisualTransition'>) => void,
  ): void
  addEventListener(type: 'click', listener: () => void): void
}

/** Each history entry stores all layers up to its own, so that they can be restored after a reload. */
const layersIn = (state: unknown) => (state as { layers?: readonly Written[] } | null)?.layers

/** A layer as it is stored in the history. */
interface Written extends Layer {
  /** The entry was made without a user gesture. Browsers skip such entries when going back. */
  readonly isUntouched?: boolean
}

/** A step sends no event when the browser refuses it or when it only moves a frame: then we go on after this time. */
const LONGEST_STEP_MS = 500
const MOST_REFUSALS = 10

/**
 * Moves to another entry of the app and skips those made by a frame. Without the Navigation API each step may have to
 * be tried several times.
 */
function goPastSteps({ history, navigation }: HistoryHost, by: number) {
  const target = navigation?.entries()[(navigation.currentEntry?.index ?? 0) + by]
  if (!navigation || !target) return history.go(by)
  const { committed, finished } = navigation.traverseTo(target.key)
  for (const outcome of [committed, finished]) outcome?.catch(console.debug)
}

/**
 * The next change that makes the tab's history match the layers; undefined when it does. `at` is the current entry. An
 * entry can be overwritten when it is the current one, or pushed anew from the entry below it. Entries that are
 * `isSpoilt` must be pushed anew.
 */
function findNextMove(
  written: readonly Written[],
  at: number,
  wanted: readonly Layer[],
  isSpoilt: (entry: Written) => boolean,
): { write: number } | { step: number } | undefined {
  const isGood = (index: number) => index === 0 || !written[index] || !isSpoilt(written[index])
  const isWritten = ({ key, location }: Layer, index: number) =>
    written[index]?.key === key && written[index].location === location && isGood(index)
  const differs = wanted.findIndex((layer, index) => !isWritten(layer, index))
  if (differs < 0) return at === wanted.length - 1 || wanted.length === 0 ? undefined : { step: wanted.length - 1 - at }
  // if this entry were overwritten, earlier steps of its frame would remain below it
  const canReuse = isGood(at) && (at === 0 || !written[at]?.hasSteps)
  if (at === differs - 1 || (at === differs && canReuse)) return { write: differs }
  return { step: (at > differs ? differs : differs - 1) - at }
}

/**
 * Keeps the tab's history in step with the stack: one entry for every page and overlay, so that each press of the back
 * key reaches the app. Nothing else in the app may change the history. Browsers skip entries made without a user
 * gesture: however many entries one press skips, it closes one layer, and then the history is corrected. Going forward
 * has no effect.
 */
export function followInHistory(stack: Stack, host: HistoryHost) {
  const { history, navigator } = host
  let written: readonly Written[] = layersIn(history.state) ?? []
  let at = Math.max(written.length - 1, 0)
  stack.inherit(written)
  /**
   * Safari's back key always skips entries that were made without a user gesture, and would leave the app. So they are
   * made anew at the next tap. Other browsers also count gestures made later on the page, so there this isn't needed,
   * and going back and forth would only make frames lose their content.
   */
  const isStrict = navigator?.vendor.startsWith('Apple') === true
  const isTouched = () => navigator?.userActivation?.isActive !== false
  const isSpoilt = ({ isUntouched }: Written) => isStrict && isUntouched === true && isTouched()
  let isMoving = false
  /**
   * Ends the running step. It gets the state from the event, because Safari's `history.state` may still be the old one.
   */
  let land: ((state: unknown) => void) | undefined

  /** Resolves to whether another entry of the app is current now. */
  const step = (by: number) =>
    new Promise<boolean>((resolve) => {
      const timer = setTimeout(() => land?.(history.state), LONGEST_STEP_MS)
      land = (state) => {
        clearTimeout(timer)
        land = undefined
        const before = at
        at = (layersIn(state)?.length ?? 1) - 1
        resolve(at !== before)
      }
      if (written[at]?.hasSteps) goPastSteps(host, by)
      else history.go(by)
    })

  function write(index: number, layers: readonly Layer[]) {
    const layer = layers[index] as Layer
    const isUntouched = at === index ? written[index]?.isUntouched : !isTouched()
    const next = [...written.slice(0, index), { ...layer, isUntouched }]
    const state = { layers: next }
    // pages without a location leave the address as it is: it will be opened later
    const url = layer.location || null
    if (at === index) history.replaceState(state, '', url)
    else history.pushState(state, '', url)
    written = next
    at = index
  }

  async function catchUp() {
    for (let refusals = 0; refusals < MOST_REFUSALS; ) {
      const layers = stack.layers()
      const move = findNextMove(written, at, layers, isSpoilt)
      if (!move) return
      if ('write' in move) write(move.write, layers)
      else if (!(await step(move.step))) {
        refusals++
        // entries ahead are lost, and where the browser refuses to go back, the old entry must do
        written = written.slice(0, at + 1).map((entry) => ({ ...entry, isUntouched: false }))
      }
    }
  }

  async function follow() {
    if (isMoving) return
    isMoving = true
    // wait a moment, so that closing one page and opening another becomes a single change of the history
    await Promise.resolve()
    try {
      await catchUp()
    } catch (error) {
      // Safari allows only a hundred changes in a few seconds. The next change of the stack repeats what was refused.
      console.debug(error)
    }
    isMoving = false
  }

  async function onPopState(state: unknown, isShown: boolean) {
    if (land) return land(state)
    const layers = layersIn(state)
    if (!layers) return
    const now = layers.length - 1
    const isBack = now < at
    at = now
    if (isBack && !(await stack.pressBack(isShown))) {
      // From its position now: a dialog that asked whether to leave has added an entry.
      history.go(-1 - at)
      // Still here: this was the tab's first entry.
      await new Promise((resolve) => setTimeout(resolve, LONGEST_STEP_MS))
    }
    await follow()
  }

  stack.mirrorIn({
    follow: () => void follow(),
    stepBack() {
      if (!isMoving) history.go(-1)
    },
  })
  if (isStrict) host.addEventListener('click', () => void follow())
  host.addEventListener('popstate', (event) => void onPopState(event.state, event.hasUAVisualTransition))
}
