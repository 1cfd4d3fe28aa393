/*
 * Shows one date from invitation to memory. The page creates a holder for the session id and
 * subscribes to two of its states: the date itself with its loading, error and busy flags, and the
 * scene, which can still be undefined when the date is there. The date's status selects the body,
 * and user actions go back through the holder's methods. The header and the backdrop are drawn
 * even before the date has loaded.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { Spinner } from '@/ui/Spinner'
import { LoadingView } from '@/ui/states'
import { DateErrorView } from '../look/DateErrorView'
import { DatePage } from '../look/DatePage'
import { type DateSession, momentsOf } from '../records/session'
import { InvitationWaitCard, ScenePreparingCard, TripFailedCard, TripReadyCard } from './cards'
import styles from './DateSessionPage.module.css'
import { createDateSession, type OpenDate } from './dateSession'
import { SceneBackdrop } from './SceneBackdrop'
import { dateDialogs } from './sheets'
import { TripEventList } from './TripEventList'
import { TripHeader } from './TripHeader'
import { TripInputBar } from './TripInputBar'

const leave = () => void router.back()

/**
 * A loaded date stays visible when a reload fails, with a banner above it; the full error view
 * appears only if there is no date and loading has ended. Until the place is known, the backdrop
 * uses 'CAFE'. The shop button needs both an active date and a loaded scene. While the date is
 * active the input bar shows that the page is busy, so the veil is limited to the other statuses.
 */
export default function DateSessionPage({ sessionId }: { sessionId: string }) {
  const open = usePageHolder((page) => createDateSession(page, sessionId, dateDialogs))
  const { value: date, loading, error, busy } = useHolder(open.state)
  const { value: scene } = useHolder(open.scene)
  const isActive = date?.status === 'ACTIVE'
  return (
    <DatePage testId="date" backdrop={<SceneBackdrop placeCode={date?.locationCode || 'CAFE'} />}>
      <TripHeader
        date={date}
        scene={scene}
        onBack={leave}
        onShop={isActive && scene ? () => void open.shop() : undefined}
        onActions={() => void open.openActions()}
      />
      <MicroChatAiDisclosureLine
        text="内容由人工智能生成 · 角色并非真人"
        color="var(--text-secondary)"
        ground="rgb(16 18 24 / 55%)"
        margin="0 16px 4px"
      />
      <main className={styles.body}>
        {date && Boolean(error) && (
          <div className={styles.failed}>
            <RefreshFailedBanner onRetry={() => void open.reload()} />
          </div>
        )}
        {date ? (
          <DateBody date={date} open={open} />
        ) : !loading && error ? (
          <DateErrorView error={error} fallback="行程暂时无法打开" onRetry={() => void open.reload()} />
        ) : (
          <LoadingView />
        )}
      </main>
      {isActive && <TripInputBar date={date} open={open} isBusy={busy !== undefined} />}
      {busy && !isActive && (
        <div className={styles.veil}>
          <Spinner size={30} label="请稍候" />
        </div>
      )}
    </DatePage>
  )
}

function DateBody({ date, open }: { date: DateSession; open: OpenDate }) {
  const { value: scene } = useHolder(open.scene)
  // a cancelled date without events has nothing else to show
  if (date.status === 'ABANDONED' && momentsOf(date).length === 0) return <TripFailedCard date={date} onBack={leave} />
  switch (date.status) {
    case 'INVITING':
      return <InvitationWaitCard date={date} />
    case 'ACCEPTED':
      return <TripReadyCard date={date} scene={scene} onDepart={() => void open.start()} />
    case 'DECLINED':
    case 'FAILED':
      return <TripFailedCard date={date} onBack={leave} />
    case 'PREPARING':
      return <ScenePreparingCard date={date} />
    // Reached by ACTIVE and FINISHED, by ABANDONED if there are moments to show, and by unknown
    // statuses.
    default:
      return <TripEventList date={date} scene={scene} voice={open.voice} />
  }
}
