/*
 * Stacks the layers of the room, each of which gets the same `room` and subscribes to what it
 * needs. The double click is caught on the surrounding element, so it also counts when it starts
 * on one of the layers. When entering has failed, a box with a retry button is added and the
 * layers stay mounted.
 */
import { useHolder } from '@/core/holders'
import { SecondaryButton } from '@/ui/buttons'
import type { LiveRoom } from '../room/liveRoom'
import { ChatLines } from './ChatLines'
import { BigGiftOverlay, GiftStrip } from './GiftStrip'
import { Hearts } from './Hearts'
import { LiveCaption } from './LiveCaption'
import styles from './LiveStage.module.css'
import { LuckyBagBadge } from './LuckyBagBadge'
import { LuckyBagResultOverlay } from './LuckyBagResultOverlay'

/** Everything between the header and the input. A double tap is a like. */
export function LiveStage({ room }: { room: LiveRoom }) {
  const hasFailed = useHolder(room.state, (state) => state.hasFailed)
  return (
    <main className={styles.stage} onDoubleClick={room.like}>
      <Hearts room={room} />
      <JoinBanner room={room} />
      <ChatLines room={room} />
      <GiftStrip room={room} />
      <LiveCaption room={room} />
      <LuckyBagBadge room={room} />
      <BigGiftOverlay room={room} />
      <LuckyBagResultOverlay room={room} />
      {hasFailed && (
        <div className={styles.failed}>
          <p>没能进入直播间</p>
          <SecondaryButton
            label="重新进入"
            icon="refresh"
            height={40}
            expand={false}
            testId="live-enter-again"
            onTap={room.enterAgain}
          />
        </div>
      )}
    </main>
  )
}

function JoinBanner({ room }: { room: LiveRoom }) {
  // The banner's paragraph is keyed by the id of the joining, so a second viewer gets a new
  // element even when the names are equal.
  const joining = useHolder(room.joining)
  if (!joining) return null
  return (
    <p key={joining.id} className={styles.join}>
      {joining.name} 进入直播间
    </p>
  )
}
