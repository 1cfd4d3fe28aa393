import { asJsonObject, readInt, readText } from '@/core/json'
import { settings } from '@/core/settings'
import { hasHost, nativeChannel } from '@/platform/host'
import { WordedError } from '@/platform/wordedError'
import type { OAuthPlatform } from './signInState'

export type ThirdPartyAnswer =
  /** The error code is 0 for success and -2 if the user has cancelled. */
  | { readonly provider: 'wechat'; readonly errorCode: number; readonly code: string; readonly state: string }
  | { readonly provider: 'qq'; readonly accessToken: string; readonly openId: string }

/** The connection to the apps of the other companies. They answer some time after the start. */
export interface ThirdPartyBridge {
  /** Throws if the other app can't be opened, which is always the case in a browser. The answer contains `state`. */
  start(provider: OAuthPlatform, state: string): Promise<void>
  onAnswer(listener: (answer: ThirdPartyAnswer) => void): () => void
}

const qq = nativeChannel('com.tidewell/qq')
const wechat = nativeChannel('com.tidewell/wechat')

export const thirdPartyBridge: ThirdPartyBridge = {
  async start(provider, state) {
    if (!hasHost()) throw new WordedError('微信和 QQ 登录只能在澜汀 App 里用，这里请用手机号登录')
    if (provider === 'qq') {
      await qq.invoke('grantPermission', { granted: true })
      await qq.invoke('registerApp', { appId: settings.qqAppId, universalLink: settings.qqUniversalLink })
      await qq.invoke('signIn', { scope: 'get_simple_userinfo', qrcode: false })
    } else {
      await wechat.invoke('registerApp', { appId: settings.wechatAppId, universalLink: '' })
      await wechat.invoke('authorise', { scope: 'snsapi_userinfo', state, type: 0 })
    }
  },
  onAnswer(listener) {
    // Both channels also report other events, such as the end of a payment.
    const stopQq = qq.listen((method, args) => {
      const answer = asJsonObject(args)
      if (method !== 'signedIn' || !answer) return
      listener({ provider: 'qq', accessToken: readText(answer.access_token), openId: readText(answer.openid) })
    })
    const stopWeChat = wechat.listen((method, args) => {
      const answer = asJsonObject(args)
      if (method !== 'authorised' || !answer) return
      const { errorCode, code, state } = answer
      listener({ provider: 'wechat', errorCode: readInt(errorCode, -1), code: readText(code), state: readText(state) })
    })
    return () => {
      stopQq()
      stopWeChat()
    }
  },
}
