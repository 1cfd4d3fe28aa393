import { useState } from 'react'
import { type HapticKind, haptic } from '@/platform/phone'

/** Says which of several cards is being pressed. If a second finger presses another one, only that one counts. */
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
