import { type AppLocation, router, usePage } from '@/core/router'
import { userProfile } from '@/shared/people/userProfile'

/** Opens a place where the profile may change, and shows it anew afterwards. */
export function useVisit() {
  const page = usePage()
  return async (location: AppLocation) => {
    await router.push(location)
    if (page.alive) void userProfile.refresh()
  }
}
