import { lazyScreen, router } from '@/core/router'
import { phoneBindingPage } from '@/shared/phoneBinding/bindingPage'

export { readCachedLoginOptions } from './loginOptions'

const BindPhonePage = lazyScreen(() => import('./BindPhonePage'))

/** Lets shared code open the page on which a phone number is bound. Called once when the app starts. */
export function connectSignIn() {
  phoneBindingPage.open = async (forced) =>
    (await router.pushPage<boolean>(<BindPhonePage forced={forced} />, { fullScreen: true })) === true
}
