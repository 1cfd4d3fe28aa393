/*
 * Opens a room for the given agent and passes that one object down, so the parts share its state
 * and read it for themselves. The backdrop and the flying comments are mounted from the start. The
 * header, stage and input replace the spinner once `isEntering` is false, which also covers a
 * failed entry, because the stage is what shows the button to try again.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import type { LiveRoom } from '../room/liveRoom'
import { openRoom } from '../room/openedRoom'
import { FlyingComments } from './FlyingComments'
import { LiveHeader } from './LiveHeader'
import { LiveInput } from './LiveInput'
import styles from './LiveRoomScreen.module.css'
import { LiveStage } from './LiveStage'

/** A live room, in which an agent talks without a break and everybody can comment. */
export default function LiveRoomScreen({ agentId }: { agentId: string }) {
  const room = usePageHolder((page) => openRoom(page, agentId))
  const isEntering = useHolder(room.state, (state) => state.isEntering)
  return (
    <div className={styles.page} data-testid="live-room">
      <Backdrop room={room} />
      <FlyingComments room={room} />
      {isEntering ? (
        <div className={styles.entering}>
          <Spinner label="正在进入直播间" />
        </div>
      ) : (
        <>
          <LiveHeader room={room} />
          <LiveStage room={room} />
          <LiveInput room={room} />
        </>
      )}
    </div>
  )
}

/**
 * Reads the picture in its own component, so a new background does not by itself render the whole
 * screen again.
 */
function Backdrop({ room }: { room: LiveRoom }) {
  const picture = useHolder(room.state, (state) => state.room.backgroundUrl)
  return (
    <div className={styles.backdrop}>
      <CachedImageView src={picture} className={styles.picture} eager />
    </div>
  )
}
