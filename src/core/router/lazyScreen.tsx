import {
  type ComponentType,
  createContext,
  createElement,
  type ReactNode,
  useContext,
  useEffect,
  useState,
} from 'react'

/**
 * The code of a screen couldn't be loaded: there is no network, or the server has a new version without the old files.
 */
export class ScreenLoadFailure extends Error {
  override name = 'ScreenLoadFailure'
  constructor(
    cause: unknown,
    /** The number of failed tries. */
    readonly times: number,
  ) {
    super('the code of a screen did not load', { cause })
  }
}

/** Loads the code of a `lazyScreen` in advance. Does nothing for other components. */
export function loadAhead(screen: (ComponentType & { ready?: () => Promise<unknown> }) | undefined) {
  // offline: it is loaded when the screen is opened
  screen?.ready?.().catch(console.debug)
}

/** For this long a page stays empty, because a loading view would only flicker. */
const EMPTY_MS = 200

/** What a page shows while its code is loading. Parts of a page that load later show nothing. */
export const WaitingView = createContext<ReactNode>(null)

/**
 * A screen whose code is loaded when it is first opened. Like `React.lazy`, but without the 300 ms that React waits
 * after showing a fallback.
 */
export function lazyScreen<P extends object>(load: () => Promise<{ default: ComponentType<P> }>) {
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
  function LazyScreen(props: P) {
    const waiting = useContext(WaitingView)
    const [isSlow, setSlow] = useState(false)
    const [state, setState] = useState<{ Screen?: ComponentType<P>; error?: unknown }>({ Screen: known })
    useEffect(() => {
      // the code may have been loaded since the first render, or while the page was covered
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
  return Object.assign(LazyScreen, { ready })
}
