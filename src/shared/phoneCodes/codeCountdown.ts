import { useEffect } from 'react'
import { holderFamily, stateHolder, useHolder } from '@/core/holders'
import { maskPhone, normalizePhone } from './phoneNumber'

/** Sends a code. Returns the seconds until the next one can be requested, or undefined if none was sent. */
export type CodeRequest = () => Promise<number | undefined>

/**
 * Limits how often a code can be requested. The remaining time comes from the clock, because the timers of hidden pages
 * are slow or stop.
 */
export function createCodeCountdown(now: () => number = Date.now) {
  const state = stateHolder({ sending: false, remaining: 0 })
  let endsAt = 0
  /** The number of visible buttons. When one form replaces another, both are visible for a moment. */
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
    /** Rejects if the request fails. Another code can then be requested at once. */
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
    /** Updates the countdown while a button is visible. Returns a function that ends this. */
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
 * The service has one limit per number, so all forms with the same number share a countdown. The key is the masked
 * number, because the account's own number is only known like that.
 */
const countdowns = holderFamily(() => createCodeCountdown(), nameNumber)

function nameNumber(phone: string): string {
  const masked = maskPhone(normalizePhone(phone) ?? phone)
  // all incomplete numbers share one countdown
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
