import { asyncHolder, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { type Page, router } from '@/core/router'
import { contacts } from '@/features/phone/friends'
import { userProfile } from '@/shared/people/userProfile'
import { fetchSpaceFeed } from '../api'
import { findPosts, spacePosts } from '../spacePosts'

/**
 * The ids of the newest posts. They outlive the page, because each change between the messenger's tabs closes and opens
 * it.
 */
export const spaceFeed = perUser(() => asyncHolder(() => spacePosts.load(fetchSpaceFeed)))

/** When the user last published something, in device time. */
export const lastPublished = perUser(() => stateHolder(0))

/** For how long agents react to a new post. */
const LAST_REACTION_MS = 15_000

export function openSpaceFeed(page: Pick<Page, 'alive' | 'onClose'>) {
  let stop = () => {}
  page.onClose(() => stop())
  /** Loads the posts, and then keeps loading the user's newest one to show new reactions. */
  async function followOwnPost() {
    await spaceFeed.refresh()
    stop()
    const own = findPosts(spaceFeed.state.get().value ?? [], spacePosts.state.get()).find(({ isMine }) => isMine)
    if (own && page.alive) stop = spacePosts.follow(own.id)
  }
  page.onClose(lastPublished.watch(() => void followOwnPost()))
  if (Date.now() - lastPublished.get() < LAST_REACTION_MS) void followOwnPost()
  else void spaceFeed.refresh()
  void userProfile.ensure()
  void contacts.renewQuietly()

  return {
    refresh: () => Promise.all([spaceFeed.refresh(), userProfile.refresh(), contacts.renewQuietly()]),
    /** Returns true if the user has published a new post. */
    async write(): Promise<boolean> {
      const before = lastPublished.get()
      await router.push('/dezIVDynamicPublish')
      if (lastPublished.get() !== before) return true
      // there may be new reactions to an older post
      await followOwnPost()
      return false
    },
  }
}
