import { type CSSProperties, type ReactNode, useEffect, useState } from 'react'
import { router, usePage } from '@/core/router'
import { haptic } from '@/platform/phone'
import { DarkBackdropPainter } from '@/ui/decorations/backdrops'
import { Icon } from '@/ui/Icon'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { askCardKind } from './CardKindSheet'
import { CreateEntryRow } from './CreateEntryRow'
import styles from './CreationHubPage.module.css'
import { type CreationEntry, featuredEntry, furtherEntries, type MoreTool, moreTools } from './entries'
import { FeaturedCreateCard } from './FeaturedCreateCard'
import { openCreationEntry } from './openCreationEntry'
import { StudioHeader, StudioTopBar } from './StudioTop'
import { usePressed } from './usePressed'

const ENTRANCE_MS = 1200

/** The page on which users start to create something, and find what they have created. */
export default function CreationHubPage() {
  const page = usePage()
  const entries = usePressed('light')
  const tools = usePressed('selection')
  const isEntering = useEntrance()

  const bindEntry = (entry: CreationEntry) => ({
    entry,
    isPressed: entries.isPressed(entry.route),
    press: entries.bind(entry.route),
    onTap() {
      haptic('medium')
      void openCreationEntry(entry, page, askCardKind)
    },
  })
  return (
    <div className={styles.page} data-entering={isEntering || undefined}>
      <DarkBackdropPainter />
      <main className={styles.scroll}>
        <Entering from={0} to={0.35} by={20}>
          <StudioTopBar />
        </Entering>
        <Entering from={0} to={0.35} by={24}>
          <StudioHeader />
        </Entering>
        <Entering from={0.1} to={0.55} by={36} className={styles.block}>
          <FeaturedCreateCard {...bindEntry(featuredEntry)} />
        </Entering>
        <Entering from={0.17} to={0.62} by={28} className={styles.block}>
          <MenuGroupCard>
            {furtherEntries.map((entry) => (
              <CreateEntryRow key={entry.route} {...bindEntry(entry)} />
            ))}
          </MenuGroupCard>
        </Entering>

        <Entering from={0.31} to={0.76} by={24} className={styles.block}>
          <h2 className={styles.heading}>作品与收益</h2>
          <MenuGroupCard>
            <MenuRow
              icon="auto_stories"
              color="var(--accent-light)"
              fill="var(--accent-faint)"
              title="我的故事管理"
              subtitle="继续编辑、发布或管理草稿"
              onTap={() => void router.push('/stories/mine')}
            />
            <MenuRow
              icon="paid"
              color="var(--gold)"
              fill="color-mix(in srgb, var(--gold) 12%, transparent)"
              title="创作者收益"
              subtitle="查看累计收益与结算记录"
              onTap={() => void router.push('/creatorRewards')}
            />
          </MenuGroupCard>
        </Entering>

        <Entering from={0.28} to={0.7} by={10} className={styles.block}>
          <h2 className={styles.heading}>更多功能</h2>
        </Entering>
        <Entering from={0.28} to={0.7} by={16} className={styles.tools}>
          {moreTools.map((tool, place) => (
            <Entering key={tool.label} from={0.28 + place * 0.06} to={0.7 + place * 0.06} by={12}>
              <ShortcutTile tool={tool} isPressed={tools.isPressed(tool.label)} press={tools.bind(tool.label)} />
            </Entering>
          ))}
        </Entering>
      </main>
    </div>
  )
}

/** Returns true while the page's content moves in. That isn't repeated when the page was covered and returns. */
function useEntrance(): boolean {
  const [isEntering, setEntering] = useState(true)
  useEffect(() => {
    const timer = setTimeout(() => setEntering(false), ENTRANCE_MS + 100)
    return () => clearTimeout(timer)
  }, [])
  return isEntering
}

interface EnteringProps {
  /** its share of the whole animation, from 0 to 1 */
  from: number
  to: number
  /** how many pixels below its final position it starts */
  by: number
  className?: string
  children: ReactNode
}

function Entering({ from, to, by, className, children }: EnteringProps) {
  const style = {
    '--by': `${by}px`,
    animationDelay: `${from * ENTRANCE_MS}ms`,
    animationDuration: `${(to - from) * ENTRANCE_MS}ms`,
  }
  return (
    <div className={`${styles.entering} ${className ?? ''}`} style={style as CSSProperties}>
      {children}
    </div>
  )
}

interface ShortcutTileProps {
  tool: MoreTool
  isPressed: boolean
  press: ReturnType<ReturnType<typeof usePressed>['bind']>
}

const ShortcutTile = ({ tool, isPressed, press }: ShortcutTileProps) => (
  <button
    type="button"
    className={styles.tool}
    data-pressed={isPressed || undefined}
    title={tool.description}
    onClick={() => void router.push(...tool.opens)}
    {...press}
  >
    <span className={styles.toolIcon}>
      <Icon name={tool.icon} size={20} />
    </span>
    <span className={styles.toolLabel}>{tool.label}</span>
  </button>
)
