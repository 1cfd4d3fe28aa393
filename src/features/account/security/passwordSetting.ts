import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { sendCurrentPhoneCode } from '@/shared/phoneCodes'
import { hideSnack, showSnack, tellFailure } from '@/ui/feedback'
import { fetchPasswordStatus, setPasswordBySms } from './api'
import { type CodeAndPassword, createPasswordComplaint, validateSetPasswordForm } from './newPassword'

const firstState = {
  loading: true,
  saving: false,
  /** Assumed until the service has answered. */
  hasPhone: true,
  hasPassword: false,
  phone: '',
  /**
   * The number that has received the last code. It isn't stored in `phone`, because the button only counts down for the
   * number that it was tapped with.
   */
  sentTo: '',
  code: '',
  password: '',
  confirmation: '',
}

/** Sets the password of the signed-in account with a code that is texted to its phone. */
export function createPasswordSetting(
  page: Pick<Page, 'alive' | 'close'>,
  tellDone: (title: string, message: string) => Promise<unknown>,
) {
  const state = stateHolder(firstState)
  const complain = createPasswordComplaint('设置失败，请稍后重试')
  const tell = (error: unknown, fallback: string) => {
    if (page.alive) tellFailure(error, fallback)
  }

  async function load() {
    try {
      state.patch(await fetchPasswordStatus())
    } catch (error) {
      tell(error, '账号信息加载失败，请稍后再试')
    } finally {
      state.patch({ loading: false })
    }
  }

  return {
    state,
    load,
    edit: (change: Partial<CodeAndPassword>) => state.patch(change),

    async sendCode() {
      const { cooldown, phone } = await sendCurrentPhoneCode()
      state.patch({ sentTo: phone })
      return cooldown
    },

    async submit() {
      const form = state.get()
      if (form.saving || form.loading || !form.hasPhone) return
      const complaint = validateSetPasswordForm(form)
      if (complaint) return showSnack(complaint)
      hideSnack()
      state.patch({ saving: true })
      try {
        await setPasswordBySms(form.code.trim(), form.password)
        if (!page.alive) return
        const title = form.hasPassword ? '密码已修改' : '密码已设置'
        await tellDone(title, `以后可以用「${form.sentTo || form.phone || '手机号'} + 密码」登录。`)
        page.close()
      } catch (error) {
        if (page.alive) complain(error, form.code.trim())
      } finally {
        state.patch({ saving: false })
      }
    },
  }
}
