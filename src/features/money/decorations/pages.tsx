/*
 * Provides the pages for avatar frames, for chat bubbles and for both together. Each obtains its
 * wardrobes through usePageHolder, passes them to the shops and returns to its opener whether
 * something was changed.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard, usePage, usePageHolder } from '@/core/router'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { TabStrip } from '@/ui/TabStrip'
import { BubbleShop } from './BubbleShop'
import { FrameShop } from './FrameShop'
import styles from './pages.module.css'
import { createBubbleWardrobe, createFrameWardrobe } from './wardrobes'

/** Tells the opener whether the user now wears something else, however the page is closed. */
function useChangeAsResult(hasChanged: () => boolean) {
  const page = usePage()
  // `hasChanged` is a function so that the state is read at closing time, not when the page was
  // rendered. The guard closes the page itself in order to pass the result, and returns false
  // because no further step back is wanted.
  useBackGuard(() => {
    page.close(hasChanged())
    return false
  })
}

export function AvatarFramePage() {
  const wardrobe = usePageHolder(createFrameWardrobe)
  useChangeAsResult(() => wardrobe.state.get().changed)
  return (
    <PageFrame title="装扮中心" fixed>
      <FrameShop wardrobe={wardrobe} />
    </PageFrame>
  )
}

export function ChatBubblePage() {
  const wardrobe = usePageHolder(createBubbleWardrobe)
  const energy = useHolder(wardrobe.catalogue.state).value?.energy
  useChangeAsResult(() => wardrobe.state.get().changed)
  // Until the catalogue has a value this is `false`, which React renders as nothing. Comparing
  // with undefined keeps the icon for an energy of 0.
  const balance = energy !== undefined && (
    <span className={styles.energy} title={`剩余 ${energy} 能量`}>
      <Icon name="bolt" size={21} label={`剩余 ${energy} 能量`} />
    </span>
  )
  return (
    <PageFrame title="聊天气泡" actions={balance} fixed>
      <BubbleShop wardrobe={wardrobe} />
    </PageFrame>
  )
}

export function DecorationCentrePage({ initialIndex }: { initialIndex: number }) {
  // The page holds both wardrobes, not the tabs, so a shop finds its state again after a switch,
  // and a change made in the hidden tab still counts for the result.
  const [frames, bubbles] = usePageHolder(() => [createFrameWardrobe(), createBubbleWardrobe()] as const)
  // An index of 0 or less opens the frames, a larger one the bubbles.
  const [tab, setTab] = useState<'frames' | 'bubbles'>(initialIndex > 0 ? 'bubbles' : 'frames')
  useChangeAsResult(() => frames.state.get().changed || bubbles.state.get().changed)
  return (
    <PageFrame title="装扮中心" fixed>
      <TabStrip
        tabs={[
          { value: 'frames', label: '头像框' },
          { value: 'bubbles', label: '聊天气泡' },
        ]}
        value={tab}
        onChange={setTab}
        label="装扮"
      />
      {tab === 'frames' ? <FrameShop wardrobe={frames} /> : <BubbleShop wardrobe={bubbles} />}
    </PageFrame>
  )
}
