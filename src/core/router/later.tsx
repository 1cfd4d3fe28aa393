import {
  type ComponentType,
  createContext,
  createElement,
  type ReactNode,
  useContext,
  useEffect,
  useState,
} from 'react'

/** The code of a screen did not arrive: no network, or the app was renewed and its old files are gone. */
export class ScreenLoadFailure extends Error {
  override name = 'ScreenLoadFailure'
  constructor(
    cause: unknown,
    /** How many times in a row. */
    readonly times: number,
  ) {
    super('the code of a screen did not load', { cause })
  }
}

/** Loads the code of such a screen before it is opened; any other component is there already. */
export function loadAhead(screen: (ComponentType & { ready?: () => Promise<unknown> }) | undefined) {
  // offline: the screen asks for it again when it is opened
  screen?.ready?.().catch(console.debug)
}

/** So long a page may stay empty: what comes sooner would only flicker. */
const EMPTY_MS = 200

/** What a page shows while its code is on the way. Parts of a page that load later have nothing of the kind. */
export const WaitingView = createContext<ReactNode>(null)

/**
 * A screen whose code loads when it is first opened. Like React.lazy, but without its wait: React holds back for
 * 300 ms what follows a fallback.
 */
export function later<P extends object>(load: () => Promise<{ default: ComponentType<P> }>) {
  let known: ComponentType<P> | undefined
  let failures = 0
  const ready = async () => {
    try {
      known ??= (await load()).default
      return known
    } catch (error) {
      throw new ScreenLoadFailure(error, ++failures)
    }
  }
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each screen, outside components
  function Later(props: P) {
    const waiting = useContext(WaitingView)
    const [isSlow, setSlow] = useState(false)
    const [state, setState] = useState<{ Screen?: ComponentType<P>; error?: unknown }>({ Screen: known })
    useEffect(() => {
      // it may have come since this was drawn, or while the page was covered: then nobody has drawn it yet
      if (known) return setState((now) => (now.Screen ? now : { Screen: known }))
      let isWanted = true
      const patience = setTimeout(() => setSlow(true), EMPTY_MS)
      ready().then(
        (Screen) => isWanted && setState({ Screen }),
        (error: unknown) => isWanted && setState({ error }),
      )
      return () => {
        isWanted = false
        clearTimeout(patience)
      }
    }, [])
    if (state.error) throw state.error
    const Screen = state.Screen ?? known
    if (!Screen) return isSlow ? waiting : null
    return <WaitingView value={null}>{createElement(Screen, props)}</WaitingView>
  }
  return Object.assign(Later, { ready })
}
