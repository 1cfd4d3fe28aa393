import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { AvatarPicture } from '@/shared/avatars/FramedAvatar'
import { IconButton, Tappable, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { elapsedText, formatLiveCount } from '../records/figures'
import type { LiveRoom } from '../room/liveRoom'
import { openLiveInfo } from '../sheets/LiveRoomInfoSheet'
import { openLiveViewers } from '../sheets/LiveViewersSheet'
import { reportRoom } from '../sheets/reportLive'
import styles from './LiveHeader.module.css'
import { useSecond } from './useSecond'

export function LiveHeader({ room }: { room: LiveRoom }) {
  const { room: info, isResting, isAuthor, onlineCount, topGivers } = useHolder(room.state)
  return (
    <header className={styles.header}>
      <Tappable
        className={styles.capsule}
        label="直播间介绍"
        testId="live-room-info"
        onTap={() => void openLiveInfo(room)}
      >
        {info.avatarUrl && <AvatarPicture src={info.avatarUrl} diameter={34} />}
        <span className={styles.words}>
          <strong>{info.name || '直播间'}</strong>
          <span className={styles.state}>
            <em>LIVE</em>
            <Elapsed since={room.enteredAt} />
            {isResting && <em data-rests>休息中</em>}
          </span>
        </span>
        <Icon name="chevron_right" size={16} className={styles.way} />
      </Tappable>
      <Tappable
        className={styles.pill}
        label={`${onlineCount} 人在线`}
        testId="live-room-online"
        onTap={() => void openLiveViewers(room, 'viewers')}
      >
        <Icon name="person" size={15} />
        {formatLiveCount(onlineCount)}
      </Tappable>
      {topGivers.length > 0 && (
        <Tappable
          className={styles.givers}
          label="贡献榜"
          testId="live-room-givers"
          onTap={() => void openLiveViewers(room, 'givers')}
        >
          {topGivers.map(({ place, avatarUrl, isAnonymous }) => (
            <span key={place} className={styles.giver}>
              <AvatarPicture
                src={avatarUrl}
                diameter={24}
                placeholderIcon={isAnonymous ? 'theater_comedy' : 'person'}
              />
            </span>
          ))}
          <Icon name="chevron_right" size={16} className={styles.way} />
        </Tappable>
      )}
      <span className={styles.end}>
        {isAuthor ? (
          <TextButton label="催场" color="var(--live-pink)" onTap={room.urge} testId="live-room-urge" />
        ) : (
          <IconButton
            icon="flag"
            size={20}
            label="举报直播间"
            testId="live-room-report"
            onTap={() => void reportRoom(room)}
          />
        )}
        <IconButton icon="close" size={22} label="离开直播间" onTap={() => void router.back()} />
      </span>
    </header>
  )
}

function Elapsed({ since }: { since: number }) {
  return <time>{elapsedText(useSecond() - since)}</time>
}
