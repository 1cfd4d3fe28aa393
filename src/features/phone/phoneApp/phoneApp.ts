import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { isMainlandPhone, withoutBlanks } from '@/shared/phoneCodes'
import { endedCalls, fetchPhoneContacts, WRONG_NUMBER } from '@/shared/phoneContacts'
import { hideSnack, showSnack, tellFailure } from '@/ui/feedback'
import { fetchPhoneCalls } from './api'

export const LOAD_FAILED = '电话数据加载失败'
const LONGEST_NUMBER = 11

type OpenCall = (call: { phone_number: string; display_name?: string; avatar_url?: string }) => Promise<unknown>

/** Recent calls, contacts and the number that is being typed. `openCall` resolves when the call's page has closed. */
export function createPhoneApp(
  page: Pick<Page, 'alive' | 'onClose'>,
  openCall: OpenCall = (call) => router.push('/simPhoneOutgoingCall', call),
) {
  const lists = asyncHolder(async () => {
    const [calls, contacts] = await Promise.all([fetchPhoneCalls(), fetchPhoneContacts()])
    return { calls, contacts }
  })
  const typed = stateHolder('')
  const dialing = stateHolder(false)

  /** Keeps the old lists while they are loading and after a failure. */
  async function refresh() {
    await lists.refresh()
    const { error, loaded } = lists.state.get()
    if (error && loaded && page.alive) tellFailure(error, LOAD_FAILED)
  }

  // the user returns here before the service has recorded the call, so the lists are loaded again
  page.onClose(endedCalls.watch(() => void lists.refresh()))

  return {
    lists,
    refresh,
    typed: typed as Watchable<string>,
    dialing: dialing as Watchable<boolean>,

    type(digit: string) {
      // the user has read the message by now, and on a small phone it covers the keys
      hideSnack()
      typed.set((number) => (number.length < LONGEST_NUMBER ? number + digit : number))
    },
    removeLast() {
      haptic('selection')
      hideSnack()
      typed.set((number) => number.slice(0, -1))
    },

    async call(text: string) {
      const number = withoutBlanks(text)
      if (!isMainlandPhone(number)) return showSnack(WRONG_NUMBER)
      if (dialing.get()) return
      haptic('selection')
      // it would cover the button for hanging up
      hideSnack()
      dialing.set(true)
      const contact = lists.state.get().value?.contacts.find(({ phoneNumber }) => phoneNumber === number)
      try {
        await openCall({ phone_number: number, display_name: contact?.name, avatar_url: contact?.avatarUrl })
      } catch (error) {
        if (page.alive) tellFailure(error, '无法打开呼叫页面')
      } finally {
        dialing.set(false)
      }
      if (page.alive) await refresh()
    },
  }
}

export type PhoneApp = ReturnType<typeof createPhoneApp>
