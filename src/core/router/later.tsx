import { type ComponentType, createElement, useEffect, useState } from 'react'

/**
 * A screen whose code loads when it is first opened. Like React.lazy, but without its wait: React holds back for
 * 300 ms what follows a fallback.
 */
export function later<P extends object>(load: () => Promise<{ default: ComponentType<P> }>) {
  let known: ComponentType<P> | undefined
  const ready = async () => {
    known ??= (await load()).default
    return known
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
