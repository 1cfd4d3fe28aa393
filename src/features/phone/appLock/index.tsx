import { lazyScreen, router } from '@/core/router'

const AppLockPage = lazyScreen(() => import('./AppLockPage'))

/** Shows which apps agents have locked. The user can unlock them there or switch app lock off. */
export async function openAppLockPage(): Promise<void> {
  await router.pushPage(<AppLockPage />, { look: 'phone' })
}
