import { useEffect } from 'react'
import { holderFamily, stateHolder, useHolder } from '@/core/holders'
import { maskPhone, normalizePhone } from './phoneNumber'

/** Sends a code; answers the seconds until the next one may be asked for, or nothing when none was sent. */
export type CodeRequest = () => Promise<number | undefined>

/**
 * One code at a time, and the next only after a while. What is left follows the clock: a hidden page's timer is slow
 * or stands still.
 */
export function createCodeCountdown(now: () => number = Date.now) {
  const state = stateHolder({ sending: false, remaining: 0 })
  let endsAt = 0
  /** Of a form that leaves and the one that comes, both show it for a moment. */
  let shown = 0
  let timer: ReturnType<typeof setInterval> | undefined

  const tick = () => {
    const remaining = Math.max(0, Math.round((endsAt - now()) / 1000))
    state.patch({ remaining })
    if (remaining === 0) clearInterval(timer)
  }
  const run = () => {
    clearInterval(timer)
    if (shown > 0) timer = setInterval(tick, 1000)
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
      shown++
      run()
      return () => {
        shown--
        if (shown === 0) clearInterval(timer)
      }
    },
  }
}

/**
 * The service counts by number, so every form that sends to the same one shows the same countdown. The account's own
 * number is only known masked.
 */
const countdowns = holderFamily(() => createCodeCountdown(), nameNumber)

function nameNumber(phone: string): string {
  const masked = maskPhone(normalizePhone(phone) ?? phone)
  // what is still being typed is no number yet
  return masked.includes('*') ? masked : ''
}

export function useCodeCountdown(phone: string) {
  const countdown = countdowns.of(phone)
  const { sending, remaining } = useHolder(countdown.state)
  useEffect(() => countdown.show(), [countdown])
  return {
    sending,
    canSend: !sending && remaining === 0,
    label: remaining > 0 ? `${remaining}s 后重发` : '获取验证码',
    send: countdown.send,
  }
}
