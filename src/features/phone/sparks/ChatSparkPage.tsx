/*
 * Draws the spark of one agent from the two holders that `createSparkPage` makes: the loaded spark
 * and a counter of flares. The page derives two colors from the spark and hands them down as CSS
 * variables, then shows either the cards or the view for loading and failure. A tap on the hero
 * card raises the counter, and so does a refresh that ends without an error. The new number makes
 * the flame in `SparkHeroCard` start over.
 */
import type { CSSProperties } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import type { ChatSpark } from '@/shared/microChat/records/spark'
import { sparkColors } from '@/shared/microChat/sparkColors'
import { ChatSparkBackdropPainter } from '@/ui/decorations/hatchedBackdrops'
import { isPhoneNight } from '@/ui/look'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { UnloadedView } from '@/ui/UnloadedView'
import { ArchiveCard } from './ArchiveCard'
import styles from './ChatSparkPage.module.css'
import { LevelTrack } from './LevelTrack'
import { ProgressPanel } from './ProgressPanel'
import { SparkHeroCard } from './SparkHeroCard'
import { StatsRow } from './StatsRow'
import { createSparkPage } from './sparkPage'

/** Shows on how many days in a row the user and an agent have talked. */
export default function ChatSparkPage({ agentId }: ScreenProps<'/dezIVSpark'>) {
  const open = usePageHolder((page) => createSparkPage(page, agentId))
  const flares = useHolder(open.flares)
  const { value: spark } = useLoaded(open.spark)
  // Until a spark has loaded, the colors are those of an inactive spark of level 1, so the
  // backdrop has its color from the first draw.
  const [main, second] = sparkColors(spark ?? { active: false, level: 1 })
  const title = (
    <span className={styles.title}>
      聊天火花
      <small>SPARK ARCHIVE</small>
    </span>
  )
  // The choice between cards and `UnloadedView` depends on the value alone. A spark that is still
  // there after a failed refresh therefore stays on screen, and `refresh` tells the failure in a
  // toast.
  return (
    <div className={styles.page} style={{ '--flame': main, '--flame-end': second } as CSSProperties}>
      <ChatSparkBackdropPainter baseColor="var(--phone-page-background)" sparkColor={second} isDark={isPhoneNight()} />
      <PageFrame title={title} className={styles.frame} fixed testId="spark-page">
        {spark ? (
          <ScrollArea onRefresh={open.refresh}>
            <Cards spark={spark} flares={flares} onFlare={open.flare} />
          </ScrollArea>
        ) : (
          <UnloadedView
            holder={{ state: open.spark.state, refresh: open.refresh }}
            failedText="火花信息加载失败"
            retryLabel="重新加载"
          />
        )}
      </PageFrame>
    </div>
  )
}

/**
 * `flares` and `onFlare` go to the hero card alone, the other cards depend just on the spark.
 */
const Cards = ({ spark, flares, onFlare }: { spark: ChatSpark; flares: number; onFlare: () => void }) => (
  <div className={styles.cards}>
    <SparkHeroCard spark={spark} flares={flares} onTap={onFlare} />
    <StatsRow spark={spark} />
    <Heading title="火花进度" subtitle={spark.active ? '正在升温' : '等待重燃'} />
    <ProgressPanel spark={spark} />
    <Heading title="四段火花" subtitle="成长轨迹" />
    <LevelTrack spark={spark} />
    <Heading title="连接档案" subtitle="你们的时间" />
    <ArchiveCard spark={spark} />
  </div>
)

const Heading = ({ title, subtitle }: { title: string; subtitle: string }) => (
  <header className={styles.heading}>
    <h2>{title}</h2>
    <span>{subtitle}</span>
  </header>
)
