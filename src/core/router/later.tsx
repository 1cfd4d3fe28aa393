import { type ComponentType, createElement, useEffect, useState } from 'react'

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
    const [state, setState] = useState<{ Screen?: ComponentType<P>; error?: unknown }>({ Screen: known })
    useEffect(() => {
      if (known) return
      let isWanted = true
      ready().then(
        (Screen) => isWanted && setState({ Screen }),
        (error: unknown) => isWanted && setState({ error }),
      )
      return () => {
        isWanted = false
      }
    }, [])
    if (state.error) throw state.error
    const Screen = state.Screen ?? known
    return Screen ? createElement(Screen, props) : null
  }
  return Object.assign(Later, { ready })
}
