import { useEffect, useEffectEvent } from 'react'
import { onNetworkReturn } from '@/platform/network'

/** Loads again what has failed as soon as the phone has a network: nobody should have to tap for that. */
export function useNetworkReturn(retry: () => void) {
  const tryAgain = useEffectEvent(retry)
  useEffect(() => onNetworkReturn(() => tryAgain()), [])
}
