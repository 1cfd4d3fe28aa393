import { useLayoutEffect, useRef } from 'react'
import { RelationGraphCard } from '@/features/agents/relations'
import { GiftTicker } from '@/features/money/gifts'
import type { AgentDetail } from '@/shared/agents'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { AgentInfoPanel } from './AgentInfoPanel'
import { AgentActionBar, AgentCompactBar } from './AgentPageBars'
import styles from './AgentProfileBody.module.css'
import type { OpenedAgent } from './openedAgent'
import { RedPacketBanner } from './RedPacketBanner'

const WAY = 260
/** From this point on, the buttons over the picture are too faint to be tapped. */
const HIDDEN_FROM = 0.75

/** The agent's picture, the panel that slides over it, and the bars that replace each other meanwhile. */
export function AgentProfileBody({ agent, detail }: { agent: OpenedAgent; detail: AgentDetail }) {
  const body = useRef<HTMLDivElement>(null)
  const scroller = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element) return
    // Sets the style directly, so that scrolling doesn't render the page again.
    const follow = () => {
      const progress = Math.min(Math.max(element.scrollTop / WAY, 0), 1)
      body.current?.style.setProperty('--scrolled', String(progress))
      body.current?.toggleAttribute('data-scrolled', progress > HIDDEN_FROM)
    }
    follow()
    element.addEventListener('scroll', follow, { passive: true })
    return () => element.removeEventListener('scroll', follow)
  }, [])
  return (
    <div ref={body} className={styles.body}>
      <CachedImageView
        src={detail.avatarUrl}
        variant="medium"
        className={styles.portrait}
        errorView={<Icon name="image" size={48} />}
        eager
      />
      {/* behind the cards, because it would cover them */}
      <div className={styles.gifts}>
        <GiftTicker agentId={detail.agentId} />
      </div>
      <ScrollArea scrollRef={scroller} className={styles.scroller} testId="agent-page">
        <div className={styles.gap}>
          <div className={styles.relations}>
            <RedPacketBanner agent={agent} />
            <RelationGraphCard agentId={detail.agentId} />
          </div>
        </div>
        <AgentInfoPanel agent={agent} detail={detail} />
      </ScrollArea>
      <AgentCompactBar agent={agent} detail={detail} />
      <AgentActionBar detail={detail} />
    </div>
  )
}
