import { useEffect, useState } from 'react'
import { stateHolder, useHolder } from '@/core/holders'

/** Sends a code; answers the seconds until the next one may be asked for, or nothing when none was sent. */
export type CodeRequest = () => Promise<number | undefined>

/**
 * One code at a time, and the next only after a while. What is left follows the clock: a hidden page's timer is slow
 * or stands still.
 */
export function createCodeCountdown(now: () => number = Date.now) {
  const state = stateHolder({ sending: false, remaining: 0 })
  let endsAt = 0
  let isShown = false
  let timer: ReturnType<typeof setInterval> | undefined

  const tick = () => {
    const remaining = Math.max(0, Math.round((endsAt - now()) / 1000))
    state.patch({ remaining })
    if (remaining === 0) clearInterval(timer)
  }
  const run = () => {
    clearInterval(timer)
    if (isShown) timer = setInterval(tick, 1000)
    tick()
  }
  return {
    state,
    /** Fails as the request does, and is free again then. */
    async send(request: CodeRequest): Promise<void> {
      const { sending, remaining } = state.get()
      if (sending || remaining > 0) return
      state.patch({ sending: true })
      try {
        endsAt = now() + ((await request()) ?? 0) * 1000
        run()
      } finally {
        state.patch({ sending: false })
      }
    },
    /** Counts while the button is on the screen; answers the way to stop. */
    show(): () => void {
      isShown = true
      run()
      return () => {
        isShown = false
        clearInterval(timer)
      }
    },
  }
}

export function useCodeCountdown() {
  const [countdown] = useState(() => createCodeCountdown())
  const { sending, remaining } = useHolder(countdown.state)
  useEffect(() => countdown.show(), [countdown])
  return {
    sending,
    canSend: !sending && remaining === 0,
    label: remaining > 0 ? `${remaining}s 后重发` : '获取验证码',
    send: countdown.send,
  }
}
