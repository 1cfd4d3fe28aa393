import { asyncHolder, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { type Page, router } from '@/core/router'
import { contacts } from '@/features/phone/friends'
import { userProfile } from '@/shared/people/userProfile'
import { fetchSpaceFeed } from '../api'
import { findPosts, spacePosts } from '../spacePosts'

/** Ids of the newest posts. It outlives its page, which is left and opened again with each change between the tabs. */
export const spaceFeed = perUser(() => asyncHolder(() => spacePosts.load(fetchSpaceFeed)))

/** When the user last published something, by the clock of the device. */
export const lastPublished = perUser(() => stateHolder(0))

/** So long agents react to a new post. */
const LAST_REACTION_MS = 15_000

export function openSpaceFeed(page: Pick<Page, 'alive' | 'onClose'>) {
  let stop = () => {}
  page.onClose(() => stop())
  /** The newest post of the user fills up while they look at it. */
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
    /** True when there is a new post, at the top. */
    async write(): Promise<boolean> {
      const before = lastPublished.get()
      await router.push('/dezIVDynamicPublish')
      if (lastPublished.get() !== before) return true
      // an older post may have found new readers meanwhile
      await followOwnPost()
      return false
    },
  }
}
