/*
 * Draws the lists behind the trips and memories tabs. Both take sessions that are already loaded,
 * show a hint when there are none, and report the id of a tapped entry through `onOpen`. Pulling
 * to refresh runs the page's reload, whose promise goes to the scroll area.
 */
import { Tappable } from '@/ui/buttons'
import type { IconName } from '@/ui/Icon'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView } from '@/ui/states'
import { DateAvatar, PlacePicture } from '../look/pieces'
import {
  type DateMapHome,
  type DateSessionSummary,
  formatTripTime,
  isLiveTripStatus,
  tripStatusLabel,
} from '../records/home'
import styles from './lists.module.css'

interface ListProps {
  onOpen: (id: string) => void
  /**
   * Returns a promise so that the scroll area can tell when the refresh is done.
   */
  onRefresh: () => Promise<unknown>
}

const Nothing = ({ icon, title, message }: { icon: IconName; title: string; message: string }) => (
  <EmptyStateView icon={icon} title={title} message={message} color="var(--gold)" />
)

export function TripListView({ home, onOpen, onRefresh }: ListProps & { home: DateMapHome }) {
  const { activeSession, recentSessions } = home
  // The active date goes first. Its id must not occur in `recentSessions` too, because the ids
  // serve as React keys.
  const trips = activeSession ? [activeSession, ...recentSessions] : recentSessions
  return (
    <ScrollArea className={styles.list} onRefresh={onRefresh}>
      {trips.length === 0 && <Nothing icon="luggage" title="还没有行程" message="地图上的灯一直亮着" />}
      {trips.map((trip, place) => (
        <TripCard
          key={trip.id}
          trip={trip}
          isNow={place === 0 && isLiveTripStatus(trip.status)}
          onTap={() => onOpen(trip.id)}
        />
      ))}
    </ScrollArea>
  )
}

interface TripCardProps {
  trip: DateSessionSummary
  /**
   * True only for the first card, and only if its status is live. Position alone isn't enough:
   * without an active date, the first card is simply a recent trip.
   */
  isNow: boolean
  onTap: () => void
}

/**
 * The time shown is that of the last update, and only for trips that are no longer live. The two
 * `data-` attributes are left out, not set to false, when they don't apply, so the stylesheet can
 * test for their presence.
 */
const TripCard = ({ trip, isNow, onTap }: TripCardProps) => (
  <Tappable className={styles.trip} testId={`trip-${trip.status}`} onTap={onTap}>
    <span className={styles.thumbnail} data-now={isNow ? '' : undefined}>
      <PlacePicture code={trip.locationCode} />
    </span>
    <span className={styles.words}>
      <b>{trip.locationName}</b>
      <span>和 {trip.agentName}</span>
      <small>
        <span className={styles.status} data-live={isLiveTripStatus(trip.status) ? '' : undefined}>
          {tripStatusLabel(trip.status)}
        </span>
        {/* next to "等待出发", it would look like the departure time */}
        {!isLiveTripStatus(trip.status) && formatTripTime(trip.updateTime)}
      </small>
    </span>
    <DateAvatar src={trip.agentAvatarUrl} size={34} />
  </Tappable>
)

/**
 * Shows each finished date with its own title, or with the name of the place if the title is
 * empty. The time is when the date ended, unlike in the trip list, which uses the last update.
 */
export const MemoryBookView = ({
  memories,
  onOpen,
  onRefresh,
}: ListProps & { memories: readonly DateSessionSummary[] }) => (
  <ScrollArea className={styles.list} onRefresh={onRefresh}>
    {memories.length === 0 && (
      <Nothing icon="photo_album" title="回忆册还是空的" message="走完一段行程后，它会留在这里" />
    )}
    {memories.map((memory) => (
      <Tappable key={memory.id} className={styles.memory} testId="memory" onTap={() => onOpen(memory.id)}>
        <span className={styles.picture}>
          <PlacePicture code={memory.locationCode} />
        </span>
        <span className={styles.companion}>
          <DateAvatar src={memory.agentAvatarUrl} size={40} />
        </span>
        <span className={styles.story}>
          <b>{memory.memoryTitle || memory.locationName}</b>
          <span>{memory.memorySummary}</span>
          <small>
            {memory.agentName} · {formatTripTime(memory.finishTime)}
          </small>
        </span>
      </Tappable>
    ))}
  </ScrollArea>
)
