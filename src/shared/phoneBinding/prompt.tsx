import { phoneBindMessage } from '@/core/api'
import { waitForNavigator } from '@/core/router'
import { showAppDialog } from '@/ui/sheets'
import { phoneBindingPage } from './bindingPage'
import { createBindingPrompt } from './bindingPrompt'
import { PhoneBindingDialog } from './PhoneBindingDialog'

const bindingPrompt = createBindingPrompt({
  ask: async (texts) =>
    (await showAppDialog<boolean>(({ close }) => <PhoneBindingDialog {...texts} onAnswer={close} />)) ?? false,
  openPage: (force) => phoneBindingPage.open(force),
  now: () => performance.now(),
})

export const { openBindPhonePage, isBinding: isBindingPhone } = bindingPrompt

/** Tells the user that something needs a phone number. Returns true if they have bound one. */
export async function showPhoneBindingPrompt(message = ''): Promise<boolean> {
  if (!(await waitForNavigator())) return false
  const texts = { title: '需要先绑定手机号', message: message.trim() || phoneBindMessage(undefined) }
  return bindingPrompt.show(texts, { respectCooldown: true })
}

/** After the start, tells guests what they can do without a phone number. */
export const showGuestPrompt = (): Promise<boolean> =>
  bindingPrompt.show({
    title: '你现在是游客身份',
    message:
      '可以先随便逛逛；聊天、发帖、评论、创作等操作需要先绑定手机号。\n也可以稍后在「我的 - 设置 - 账号与安全」里绑定。',
  })
