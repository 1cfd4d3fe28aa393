import { lazyScreen, router } from '@/core/router'

const AppLockPage = lazyScreen(() => import('./AppLockPage'))

/** Where the user sees which apps agents have locked, and decides whether they may. */
export async function openAppLockPage(): Promise<void> {
  await router.pushPage(<AppLockPage />, { look: 'phone' })
}
