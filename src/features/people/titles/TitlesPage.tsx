/*
 * Shows the worn title on top, then a filter and a card for each title that passes it. The page's
 * centre holds the data: taps go to its wear and takeOff, its one busy value decides which button
 * spins, and the titles it loads again after a change flow down as props. The chosen filter is
 * local to the list and never reaches the service.
 */
import { useState } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import type { UserTitle } from '@/shared/titles/userTitle'
import { assetUrl } from '@/ui/assetUrl'
import { IconButton } from '@/ui/buttons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { UnloadedView } from '@/ui/UnloadedView'
import { TitleCard } from './TitleCard'
import styles from './TitlesPage.module.css'
import { type MyTitles, type TitleAward, titleValidityText } from './titleAward'
import { createTitleCentre, TAKING_OFF, type TitleCentre } from './titleCentre'

/**
 * Whether there are titles is asked before the error: with titles an error only adds a banner
 * above them, without them UnloadedView takes the place of the list.
 */
export default function TitlesPage() {
  const centre = usePageHolder(createTitleCentre)
  const { value: titles, error, loading } = useLoaded(centre.titles)
  // Shared by the header button, the frame's refresh and the banner. The header button loses its
  // handler while a load runs, so tapping it then doesn't start another.
  const refresh = centre.titles.refresh
  return (
    <PageFrame
      title="称号管理"
      subtitle="榜单荣誉与专属称号"
      actions={<IconButton icon="refresh" label="刷新" onTap={loading ? undefined : () => void refresh()} />}
      onRefresh={refresh}
    >
      {titles ? (
        <div className={styles.body}>
          {Boolean(error) && <RefreshFailedBanner onRetry={() => void refresh()} />}
          <TitlesView centre={centre} titles={titles} />
        </div>
      ) : (
        <UnloadedView holder={centre.titles} failedText="操作失败，请稍后重试" />
      )}
    </PageFrame>
  )
}

type TitleFilter = 'all' | 'obtained' | 'locked'

/**
 * Without `as const` the values would widen to string, which doesn't fit TitleFilter.
 */
const FILTERS = [
  { value: 'all', label: '全部' },
  { value: 'obtained', label: '已获得' },
  { value: 'locked', label: '未获得' },
] as const

/**
 * The inner comparison is true for `obtained` and false for `locked`, so one test serves both: a
 * title with `obtained` false passes `locked` and fails `obtained`.
 */
const passes = (filter: TitleFilter) => (title: TitleAward) =>
  filter === 'all' || title.obtained === (filter === 'obtained')

function TitlesView({ centre, titles }: { centre: TitleCentre; titles: MyTitles }) {
  const [filter, setFilter] = useState<TitleFilter>('all')
  // Holds TAKING_OFF, the award id being put on, or undefined when idle. The cards check for
  // undefined first, so an idle centre never counts as a match.
  const busy = useHolder(centre.busy)
  // May be empty although the user has titles, for example under `locked` when all are obtained;
  // the empty view then shows below the filter, which stays usable.
  const shown = titles.titles.filter(passes(filter))
  return (
    <>
      <WornTitleCard title={titles.worn} busy={busy === TAKING_OFF} onTakeOff={() => void centre.takeOff()} />
      <FormSegmentedChoice
        items={FILTERS}
        value={filter}
        label="称号"
        onChange={(next) => {
          haptic('selection')
          setFilter(next)
        }}
      />
      {shown.length === 0 && <EmptyStateView compact icon="military_tech" title="这里还没有称号" />}
      <ul className={styles.list}>
        {shown.map((title) => (
          <TitleCard
            key={title.awardId || title.code}
            title={title}
            busy={busy !== undefined && busy === title.awardId}
            onWear={() => void centre.wear(title)}
          />
        ))}
      </ul>
    </>
  )
}

interface WornTitleCardProps {
  title: UserTitle | undefined
  busy: boolean
  onTakeOff: () => void
}

/**
 * Without a title there is nothing to take off, so that variant has a hint and no close button.
 */
function WornTitleCard({ title, busy, onTakeOff }: WornTitleCardProps) {
  const placeholder = <Icon name="workspace_premium" size={34} />
  if (!title)
    return (
      <section className={styles.worn}>
        <span className={styles.picture}>{placeholder}</span>
        <div>
          <strong>当前未佩戴称号</strong>
          <p>获得称号后可在下方佩戴</p>
        </div>
      </section>
    )
  return (
    <section className={styles.worn}>
      <CachedImageView
        src={assetUrl(title.image) ?? ''}
        className={styles.picture}
        placeholder={placeholder}
        errorView={placeholder}
        eager
      />
      <div>
        <TitleBadge title={title} />
        <p>{titleValidityText(title)}</p>
      </div>
      <IconButton icon="close" label="取消佩戴" size={20} busy={busy} onTap={onTakeOff} />
    </section>
  )
}
