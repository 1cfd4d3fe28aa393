/*
 * Joins the feature guide and the price list as two tabs of one page. Prices, scroll positions and
 * expanded topics are created together in the page's holder, outside the tabs, because only the
 * chosen tab is rendered and the other loses its own state. Both the button in the title bar and
 * the price list can start a reload.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { FeatureGuideList } from './FeatureGuideList'
import { createGuidePrices } from './guidePrices'
import { PriceListView } from './PriceListView'
import styles from './UserGuideScreen.module.css'

export default function UserGuideScreen({ opensPricing }: { opensPricing: boolean }) {
  const { prices, places, openTopics } = usePageHolder(() => {
    const prices = createGuidePrices()
    // Starts at once, whichever tab is shown first. The promise can be dropped: failed requests
    // are caught inside and show up in the state as `partlyFailed`.
    void prices.load()
    // Each tab has a position of its own, so scrolling in one doesn't move the other.
    return { prices, places: { guide: { top: 0 }, pricing: { top: 0 } }, openTopics: new Set<string>() }
  })
  const state = useHolder(prices.state)
  // `opensPricing` only chooses the first tab. If it changes later, the tab stays as the user left
  // it.
  const [tab, setTab] = useState<'guide' | 'pricing'>(opensPricing ? 'pricing' : 'guide')
  // During a load the refresh button has no action. The two scroll areas have different keys, so
  // that React builds a new one on a change of tab and doesn't reuse the old one with another
  // `place`.
  return (
    <PageFrame
      title="功能指南"
      actions={
        <IconButton
          icon="refresh"
          size={22}
          label="刷新收费信息"
          onTap={state.loading ? undefined : () => void prices.load()}
        />
      }
      fixed
    >
      <header className={styles.header}>
        <div>
          <h2>把澜汀用顺手</h2>
          <p>从第一次聊天，到创建智能体和进入澜汀微聊。</p>
        </div>
        <span className={styles.emblem}>
          <Icon name="explore_outlined" size={27} />
        </span>
      </header>
      <div className={styles.tabs}>
        <FormSegmentedChoice
          label="指南"
          value={tab}
          onChange={setTab}
          items={[
            { value: 'guide', label: '功能指南', icon: 'menu_book_outlined' },
            { value: 'pricing', label: '收费说明', icon: 'receipt_long_outlined' },
          ]}
        />
      </div>
      {tab === 'guide' ? (
        <ScrollArea key="guide" place={places.guide}>
          <FeatureGuideList open={openTopics} />
        </ScrollArea>
      ) : (
        <ScrollArea key="pricing" place={places.pricing} onRefresh={prices.load}>
          <PriceListView prices={state} onRefresh={() => void prices.load()} />
        </ScrollArea>
      )}
    </PageFrame>
  )
}
