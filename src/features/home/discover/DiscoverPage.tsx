/*
 * Puts the discover page together: header, banners, shortcuts and tab bar, and below them the list
 * of the selected tab. The selected tab is kept in a module-wide holder that also writes itself to
 * tabMemory, while the story list and the scroll position belong to the page's memory. The lists
 * of the square and the community are shared modules. All tabs scroll in one area, so changing
 * tabs, refreshing and publishing each have to deal with the scroll position or the right list
 * themselves.
 */
import { useEffect, useRef } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import { type AppLocation, router, usePage, usePageMemory } from '@/core/router'
import { CommunityTab, communityFeed } from '@/features/community/posts'
import { homeBannersProvider } from '@/features/notices/systemNotices'
import { tabMemory } from '@/platform/tabMemory'
import { createStoryList, StoryBrowser } from '@/shared/stories'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { useSteps } from '@/ui/useSteps'
import { DiscoverBanners } from './DiscoverBanners'
import { QuickEntryRow, SearchEntry, StoriesTitle } from './DiscoverHeader'
import styles from './DiscoverPage.module.css'
import { DiscoverTabBar } from './DiscoverTabBar'
import { FloatingButton } from './FloatingButton'
import { SquareTab } from './SquareTab'
import { square } from './square'

const TAB_KEY = 'discover_tab'

/** 0 "精选", 1 "社区", 2 "故事". Kept when the page is closed, and after a reload. */
const discoverTab = stateHolder([0, 1, 2].find((tab) => `${tab}` === tabMemory.read(TAB_KEY)) ?? 0)
discoverTab.watch((tab) => tabMemory.write(TAB_KEY, `${tab}`))

/**
 * These two are defined outside the component, so usePageMemory gets the same function at each
 * render.
 */
const makeStories = () => createStoryList()
/**
 * ScrollArea gets this object as its place, so the position is kept with the page and not with one
 * rendering of it.
 */
const makePlace = () => ({ top: 0 })

export default function DiscoverPage() {
  const tab = useHolder(discoverTab)
  const page = usePage()
  const stories = usePageMemory(makeStories)
  const place = usePageMemory(makePlace)
  const scroller = useRef<HTMLDivElement>(null)
  // The body waits for the second step, so the upper part of the page appears before the costly
  // list.
  const showsBody = useSteps(2) === 2
  const tabsPlace = useRef<HTMLDivElement>(null)

  // Runs when the page is mounted, not when the tab changes. That is why it reads the tab from the
  // holder and doesn't depend on it.
  useEffect(() => {
    // Indexed by tab number, so the order has to match that of the tabs: square, community,
    // stories.
    const list = [square, communityFeed, stories][discoverTab.get()]
    const { items, error } = list?.state.get() ?? {}
    // a list that couldn't be loaded is loaded again when the user comes back
    if (error && items?.length === 0) void list?.refresh()
    // requested while the upper part of the page is still being rendered
    else if (list === square) void square.ensure()
  }, [stories])

  // Reloads the list of the current tab only. Its promise is returned to ScrollArea; the banners
  // are refreshed alongside and not waited for.
  const refresh = () => {
    homeBannersProvider.refreshIfDue()
    if (tab === 1) return communityFeed.refresh()
    return tab === 2 ? stories.refresh() : square.refresh()
  }

  // Moves only upwards. With the tabs at 480, a scroll position of 900 becomes 480, but 100 stays,
  // so the banners don't jump away when they are in view.
  const showTopOfTab = () => {
    const top = tabsPlace.current?.offsetTop ?? 0
    if (scroller.current && scroller.current.scrollTop > top) scroller.current.scrollTop = top
  }
  const select = (index: number) => {
    // a newly selected tab starts at its top
    if (index !== tab) showTopOfTab()
    discoverTab.set(index)
  }
  /** Scrolls to the new post, because the pinned posts above it may fill the screen. */
  const publish = async () => {
    // A falsy result means there is no new post to show, and the page stays as it is.
    if (!(await router.push('/createPost'))) return
    showTopOfTab()
    await communityFeed.refresh()
    // Takes the first post that isn't pinned as the new one, which relies on the feed listing the
    // newest first after the pinned ones. The search for its element waits for the next frame, so
    // React can render the reloaded list before. If there is no such post, nothing is found and
    // nothing scrolls.
    const newest = communityFeed.state.get().items.find(({ pinned }) => !pinned)
    requestAnimationFrame(() =>
      scroller.current?.querySelector(`[data-post="${newest?.postId}"]`)?.scrollIntoView({ block: 'center' }),
    )
  }
  /** Opens a page that may change the stories, and reloads them afterwards. */
  const visit = async (location: AppLocation) => {
    // The push ends when the opened page is left. By then this page may be gone too, and its story
    // list needs no reload.
    await router.push(location)
    if (page.alive) void stories.refresh()
  }
  return (
    <div className={styles.page}>
      <ScrollArea scrollRef={scroller} place={place} onRefresh={refresh} ringTop={60} testId="discover">
        <header className={styles.bar}>
          {tab === 2 ? <StoriesTitle onOwnStories={() => void visit('/stories/mine')} /> : <SearchEntry />}
        </header>
        <DiscoverBanners />
        <QuickEntryRow />
        <DiscoverTabBar selected={tab} onSelect={select} placeRef={tabsPlace} />
        <div className={styles.body} data-tab={tab}>
          {showsBody && (tab === 0 ? <SquareTab /> : tab === 1 ? <CommunityTab /> : <StoryBrowser list={stories} />)}
        </div>
      </ScrollArea>
      <FloatingButton shown={tab === 1} label="发布" icon="edit" testId="publish_fab" onTap={() => void publish()} />
      <FloatingButton
        shown={tab === 2}
        label="创建故事"
        icon="add"
        testId="create_story_fab"
        onTap={() => void visit('/stories/editor')}
      />
    </div>
  )
}
