import { useState } from 'react'
import { type HapticKind, haptic } from '@/platform/phone'

/** Which of several cards lies under the finger. A finger on the next one takes the highlight along. */
export function usePressed(feel: HapticKind) {
  const [pressed, setPressed] = useState<string>()
  const release = (name: string) => setPressed((now) => (now === name ? undefined : now))
  return {
    isPressed: (name: string) => name === pressed,
    bind: (name: string) => ({
      onPointerDown() {
        haptic(feel)
        setPressed(name)
      },
      onPointerUp: () => release(name),
      onPointerCancel: () => release(name),
      onPointerLeave: () => release(name),
    }),
  }
}

export type PressHandlers = ReturnType<ReturnType<typeof usePressed>['bind']>
