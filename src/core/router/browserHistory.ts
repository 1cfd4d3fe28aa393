import type { Layer } from './entries'
import type { Stack } from './stack'

/** The parts of `window` in use, so that tests can stand in for them. */
export interface HistoryHost {
  readonly history: Pick<History, 'state' | 'go' | 'pushState' | 'replaceState'>
  /** Gives the app's entries names. Older versions of Safari have none. */
  readonly navigation?: Pick<Navigation, 'entries' | 'currentEntry' | 'traverseTo'>
  readonly navigator?: { readonly vendor: string; readonly userActivation?: Pick<UserActivation, 'isActive'> }
  addEventListener(
    type: 'popstate',
    listener: (event: Pick<PopStateEvent, 'state' | 'hasUAVisualTransition'>) => void,
  ): void
  addEventListener(type: 'click', listener: () => void): void
}

/** Each entry of the tab's history carries the layers up to its own, from the bottom up: a reload finds them there. */
const layersIn = (state: unknown) => (state as { layers?: readonly Written[] } | null)?.layers

/** A layer as it stands in the history. */
interface Written extends Layer {
  /** Its entry was made without a touch. */
  readonly isUntouched?: boolean
}

/** A step that the browser refuses, or that only leads a frame back, sends no event. */
const LONGEST_STEP_MS = 500
const MOST_REFUSALS = 10

/** To another entry of the app, past the steps of a frame. Without names for them it takes a try for each. */
function goPastSteps({ history, navigation }: HistoryHost, by: number) {
  const target = navigation?.entries()[(navigation.currentEntry?.index ?? 0) + by]
  if (!navigation || !target) return history.go(by)
  const { committed, finished } = navigation.traverseTo(target.key)
  for (const outcome of [committed, finished]) outcome?.catch(console.debug)
}

/**
 * What brings the history, where the entry `at` is the current one, nearer to the layers; nothing when they agree. An
 * entry is written in its own place or made anew from the one below it, always so when it `isSpoilt`.
 */
function findNextMove(
  written: readonly Written[],
  at: number,
  wanted: readonly Layer[],
  isSpoilt: (entry: Written) => boolean,
): { write: number } | { step: number } | undefined {
  const isGood = (place: number) => place === 0 || !written[place] || !isSpoilt(written[place])
  const isWritten = ({ key, location }: Layer, place: number) =>
    written[place]?.key === key && written[place].location === location && isGood(place)
  const differs = wanted.findIndex((layer, place) => !isWritten(layer, place))
  if (differs < 0) return at === wanted.length - 1 || wanted.length === 0 ? undefined : { step: wanted.length - 1 - at }
  // written over, the last step of a frame would leave the others below it
  const canReuse = isGood(at) && (at === 0 || !written[at]?.hasSteps)
  if (at === differs - 1 || (at === differs && canReuse)) return { write: differs }
  return { step: (at > differs ? differs : differs - 1) - at }
}

/**
 * Keeps the tab's history in step with the stack: one entry for every page and overlay, so that each press of the back
 * key reaches the app. Nothing else in the app moves the history. However far the browser goes back (it skips entries
 * that were made without a touch), it counts as one press; then the history follows the stack again. Forward leads nowhere.
 */
export function followInHistory(stack: Stack, host: HistoryHost) {
  const { history, navigator } = host
  let written: readonly Written[] = layersIn(history.state) ?? []
  let at = Math.max(written.length - 1, 0)
  stack.inherit(written)
  /**
   * Safari's back key skips what was made without a touch, whatever stands there later: it would leave the app. So the next
   * touch makes it anew. Others look at what was done there since: a step back and forth would only make frames forget what
   * they showed.
   */
  const isStrict = navigator?.vendor.startsWith('Apple') === true
  const isTouched = () => navigator?.userActivation?.isActive !== false
  const isSpoilt = ({ isUntouched }: Written) => isStrict && isUntouched === true && isTouched()
  let isMoving = false
  /** Ends the step that is under way, with the state that it led to: Safari's `history.state` may still be the old one. */
  let land: ((state: unknown) => void) | undefined

  /** Answers whether it led to another entry of the app. */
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

  function write(place: number, layers: readonly Layer[]) {
    const layer = layers[place] as Layer
    const isUntouched = at === place ? written[place]?.isUntouched : !isTouched()
    const next = [...written.slice(0, place), { ...layer, isUntouched }]
    const state = { layers: next }
    // before there is any location the address stays, to be opened later
    const url = layer.location || null
    if (at === place) history.replaceState(state, '', url)
    else history.pushState(state, '', url)
    written = next
    at = place
  }

  async function catchUp() {
    for (let refusals = 0; refusals < MOST_REFUSALS; ) {
      const layers = stack.layers()
      const move = findNextMove(written, at, layers, isSpoilt)
      if (!move) return
      if ('write' in move) write(move.write, layers)
      else if (!(await step(move.step))) {
        refusals++
        // what lay ahead is gone, and a browser that refuses to go back gives the page the old entry after all
        written = written.slice(0, at + 1).map((entry) => ({ ...entry, isUntouched: false }))
      }
    }
  }

  async function follow() {
    if (isMoving) return
    isMoving = true
    // Changes made in one go (a page closed and another opened) become one change of the history.
    await Promise.resolve()
    try {
      await catchUp()
    } catch (error) {
      // Safari refuses more than a hundred entries in a few seconds: the next change makes up for it.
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
      // from where it is by now: a dialog that asked whether to leave has an entry of its own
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
