import { useEffect, useEffectEvent } from 'react'
import { onAppLifecycle } from '@/core/appLife'
import { onNetworkReturn } from '@/platform/network'

/**
 * Loads again what has failed as soon as the phone has a network, or the user comes back to the app: nobody should have
 * to tap for that.
 */
export function useNetworkReturn(retry: () => void) {
  const tryAgain = useEffectEvent(retry)
  useEffect(() => {
    const stops = [
      onNetworkReturn(() => tryAgain()),
      // the service may have been out of order
      onAppLifecycle((state) => {
        if (state === 'resumed') tryAgain()
      }),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
}
