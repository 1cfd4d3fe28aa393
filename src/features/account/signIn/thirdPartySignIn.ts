/*
 * Opens WeChat or QQ and later exchanges the app's answer for a sign-in. These are two separate
 * attempts: the first ends when the app has been opened, the second begins when the listener
 * receives an answer. For WeChat, expectedMark connects them.
 */
import { apiErrorTextUnless500, isFailureTold, newRequestId } from '@/core/api'
import type { Page } from '@/core/router'
import { showToast } from '@/ui/feedback'
import { loginWithQq, loginWithWeChat } from './api'
import type { Completion } from './completion'
import { loginOptions } from './loginOptions'
import type { SignInDesk } from './signInDesk'
import type { OAuthPlatform } from './signInState'
import type { ThirdPartyAnswer, ThirdPartyBridge } from './thirdParty'

const weChatUnavailableText = () =>
  `微信登录暂不可用或已达到官方登录限制，请使用手机号${loginOptions.get().qq ? '或 QQ ' : ''}登录`

/** Signs in with an account of another company. Its app opens and answers some time later. */
export function createThirdPartySignIn(
  page: Pick<Page, 'onClose'>,
  { isLoading, requireConsent, attempt, fail, state }: SignInDesk,
  { complete }: Completion,
  bridge: ThirdPartyBridge,
) {
  /** Sent to WeChat and returned in its answer, so that nobody can inject an answer of their own. */
  let expectedMark: string | undefined

  function failWeChat(text: string) {
    fail(text)
    showToast(text, { long: true })
  }

  const explainWeChat = (error: unknown) =>
    (isFailureTold(error) ? fail : failWeChat)(apiErrorTextUnless500(error, weChatUnavailableText()))

  // Checks the boxes again, as they can change while the other app is open. The toast depends on
  // `complete`, because the answer may still ask for another step.
  async function exchange(proof: OAuthPlatform, request: () => Promise<unknown>, onError: (error: unknown) => void) {
    if (isLoading() || !requireConsent()) return
    await attempt(async () => {
      if (await complete(await request(), { nextRoute: '/guide', proof })) showToast('登录成功！')
    }, onError)
  }

  function receiveQq({ accessToken, openId }: Extract<ThirdPartyAnswer, { provider: 'qq' }>) {
    void exchange(
      'qq',
      () => loginWithQq(accessToken, openId),
      (error) => fail(apiErrorTextUnless500(error, 'QQ 登录失败，请稍后重试')),
    )
  }

  // If "m1" is expected, "m1" passes with any error code and an empty mark passes with -2, but an
  // empty mark with 0 or a different mark is ignored.
  function receiveWeChat({ errorCode, code, state: mark }: Extract<ThirdPartyAnswer, { provider: 'wechat' }>) {
    // Some failures come back without the mark, but an answer with a code must have it.
    if (!expectedMark || (mark !== expectedMark && (mark || errorCode === 0))) return
    // A mark counts once, so a repeated answer is ignored.
    expectedMark = undefined
    if (errorCode !== 0 || !code) return failWeChat(errorCode === -2 ? '已取消微信登录' : weChatUnavailableText())
    void exchange('wechat', () => loginWithWeChat(code), explainWeChat)
  }

  // onAnswer returns the function that stops listening, which runs when the page closes.
  page.onClose(bridge.onAnswer((answer) => (answer.provider === 'wechat' ? receiveWeChat(answer) : receiveQq(answer))))

  return async function start(provider: OAuthPlatform) {
    if (isLoading() || !requireConsent()) return
    await attempt(
      async () => {
        const mark = newRequestId()
        // Set before the app opens, because an answer without an expected mark is dropped.
        if (provider === 'wechat') expectedMark = mark
        await bridge.start(provider, mark)
        // Must leave "loading" here, or `exchange` would refuse the answer.
        state.patch({ status: 'idle' })
      },
      provider === 'wechat'
        ? explainWeChat
        : (error) => fail(apiErrorTextUnless500(error, 'QQ 登录暂不可用，请稍后重试')),
    )
  }
}
