import { apiErrorTextOr, hasCode } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { session } from '@/core/session'
import { isBindLimitError, loadPhoneBindingStatus, openBindPhonePage } from '@/shared/phoneBinding'
import { isMainlandPhone, sendCurrentPhoneCode, withoutBlanks } from '@/shared/phoneCodes'
import { hideSnack, showSnack, showToast, tellFailure } from '@/ui/feedback'
import { confirmPhoneChange, verifyPhoneChange } from './api'
import { tellChangeFailure } from './tellChangeFailure'
import { sendCodeToTypedPhone, WRONG_PHONE } from './typedPhone'

export interface PhoneChangeTools {
  /** The number already has as many accounts as allowed. Returns true if the user wants to try another number. */
  tellLimit(message: string): Promise<boolean>
  /** The number can't be bound for another reason. */
  tellConflict(message: string): Promise<unknown>
  /** All sessions have ended. Leads to the sign-in page. */
  tellDone(phone: string): Promise<unknown>
}

const firstState = {
  loading: true,
  saving: false,
  byPassword: false,
  /** The proof of the first step. If it is set, the page shows the second step. */
  ticket: undefined as string | undefined,
  oldCode: '',
  password: '',
  newPhone: '',
  newCode: '',
}

type Fields = Pick<typeof firstState, 'byPassword' | 'oldCode' | 'password' | 'newPhone' | 'newCode'>

const CHANGE_FAILED = {
  refused: '换绑失败，请稍后重试',
  unclear: '没有收到换绑结果，可能已经生效。需要重新登录时，请先试新手机号',
}

const hasSixCharacters = (code: string) => code.trim().length === 6

/** Changes the phone number of the account: the user first proves their identity, then the new number is bound. */
export function createPhoneChange(page: Pick<Page, 'alive'>, tools: PhoneChangeTools) {
  const state = stateHolder(firstState)

  /** Loads `phoneBindingStatus`, which the page shows. */
  async function load() {
    state.patch({ loading: true })
    try {
      await loadPhoneBindingStatus()
    } catch (error) {
      if (page.alive) tellFailure(error, '读取绑定状态失败')
    } finally {
      state.patch({ loading: false })
    }
  }

  async function verify() {
    const { byPassword, oldCode, password } = state.get()
    if (byPassword && !password) return showSnack('请输入登录密码')
    if (!byPassword && !hasSixCharacters(oldCode)) return showSnack('请输入 6 位验证码')
    hideSnack()
    state.patch({ saving: true })
    try {
      const ticket = await verifyPhoneChange(byPassword ? 'password' : 'sms', oldCode.trim(), password)
      state.patch({ ticket })
    } catch (error) {
      if (page.alive) tellFailure(error, '验证失败，请稍后重试')
    } finally {
      state.patch({ saving: false })
    }
  }

  async function confirm(ticket: string) {
    const { newPhone, newCode } = state.get()
    if (!isMainlandPhone(newPhone)) return showSnack(WRONG_PHONE)
    if (!hasSixCharacters(newCode)) return showSnack('请输入 6 位验证码')
    hideSnack()
    state.patch({ saving: true })
    const user = session.generation()
    const outcome = await confirmPhoneChange(ticket, withoutBlanks(newPhone), newCode.trim()).then(
      (phone) => ({ phone }),
      (error: unknown) => ({ error }),
    )
    state.patch({ saving: false })
    if ('phone' in outcome) {
      // the change ends all sessions, so another request may already have opened the sign-in page
      if (page.alive) await tools.tellDone(outcome.phone)
      else showToast(`换绑成功，现在绑定的是 ${outcome.phone}`, { long: true })
    } else if (user !== session.generation()) {
      // an earlier attempt, whose answer was lost, has probably changed the number and so ended the session
      showSnack(CHANGE_FAILED.unclear)
    } else if (page.alive) await explainRefusal(outcome.error)
    else tellChangeFailure(outcome.error, CHANGE_FAILED)
  }

  async function explainRefusal(error: unknown) {
    const message = apiErrorTextOr(error, CHANGE_FAILED.refused)
    if (hasCode(error, 401)) {
      // the proof has expired, so the user only repeats the first step
      state.patch({ ticket: undefined, oldCode: '', newCode: '' })
      showSnack(message)
    } else if (isBindLimitError(error)) {
      if (await tools.tellLimit(message)) state.patch({ newPhone: '', newCode: '' })
    } else if (hasCode(error, 409)) await tools.tellConflict(message)
    else tellChangeFailure(error, CHANGE_FAILED)
  }

  return {
    state,
    load,
    edit: (change: Partial<Fields>) => state.patch(change),
    sendOldCode: async () => (await sendCurrentPhoneCode()).cooldown,
    sendNewCode: () => sendCodeToTypedPhone(state.get().newPhone),

    async bindFirst() {
      if ((await openBindPhonePage(false)) && page.alive) await load()
    },

    async submit() {
      const { saving, ticket } = state.get()
      if (!saving) await (ticket ? confirm(ticket) : verify())
    },
  }
}
