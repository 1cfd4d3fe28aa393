import { lazyScreen, router } from '@/core/router'
import { phoneBindingPage } from '@/shared/phoneBinding/bindingPage'

export { readCachedLoginOptions } from './loginOptions'

const BindPhonePage = lazyScreen(() => import('./BindPhonePage'))

/** Gives the lower layers their way to the page where a number is bound. The app calls it at start. */
export function connectSignIn() {
  phoneBindingPage.open = async (forced) =>
    (await router.pushPage<boolean>(<BindPhonePage forced={forced} />, { fullScreen: true })) === true
}
