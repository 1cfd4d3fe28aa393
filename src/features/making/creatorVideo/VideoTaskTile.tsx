import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './VideoTaskTile.module.css'
import type { VideoTask } from './videoTask'

const LABELS: Record<VideoTask['status'], string> = {
  queued: '排队中',
  running: '生成中',
  succeeded: '已完成',
  failed: '失败 · 已退款',
  cancelled: '已取消',
}

interface VideoTaskTileProps {
  task: VideoTask
  isChosen: boolean
  onTap: () => void
}

export function VideoTaskTile({ task, isChosen, onTap }: VideoTaskTileProps) {
  const { status, coverUrl, isSaved } = task
  const label = status === 'succeeded' && isSaved ? '已存素材库' : LABELS[status]
  const placeholder = (
    <span className={styles.middle}>
      <Icon name="image" size={26} color="var(--text-dim)" />
    </span>
  )
  return (
    <Tappable className={styles.tile} label={`动态图，${label}`} onTap={onTap}>
      <span className={styles.box} data-chosen={isChosen ? '' : undefined} data-status={status}>
        {coverUrl ? <CachedImageView src={coverUrl} variant="medium" errorView={placeholder} /> : placeholder}
        {status === 'succeeded' && (
          <span className={styles.middle}>
            <Icon name="play_circle" size={30} />
          </span>
        )}
        <span className={styles.label}>{label}</span>
      </span>
    </Tappable>
  )
}
