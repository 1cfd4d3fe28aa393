import { isTaskActive } from '@/shared/paidTasks'
import { IconButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { formatMonthDayTime } from '@/ui/text/times'
import styles from './ImageTaskCard.module.css'
import { type ImageTask, imageStatusLabel } from './imageTask'

interface ImageTaskCardProps {
  task: ImageTask
  isPicking: boolean
  isBusy: boolean
  onOpen: (() => void) | undefined
  onCancel: (() => void) | undefined
}

export function ImageTaskCard({ task, isPicking, isBusy, onOpen, onCancel }: ImageTaskCardProps) {
  const label = task.status === 'failed' && task.isRefunded ? '失败 · 已退款' : imageStatusLabel(task)
  return (
    <div className={styles.card}>
      <Tappable className={styles.content} label={task.prompt} onTap={onOpen}>
        <span className={styles.thumbnail}>
          <Thumbnail task={task} />
        </span>
        <span className={styles.words}>
          <span className={styles.badge} data-status={task.status}>
            {label}
          </span>
          <span className={styles.prompt}>{task.prompt}</span>
          <span className={styles.foot}>
            {formatMonthDayTime(task.createTime)}
            <span className={styles.cost}>
              <Icon name="bolt" size={14} />
              {task.energyCost}
            </span>
          </span>
        </span>
      </Tappable>
      <span className={styles.corner}>
        {onCancel ? (
          <IconButton icon="close" size={18} label="取消任务" busy={isBusy} onTap={onCancel} />
        ) : isBusy ? (
          <Spinner size={18} />
        ) : (
          isPicking && task.status === 'succeeded' && <Icon name="check_circle" size={20} color="#55c9b6" />
        )}
      </span>
    </div>
  )
}

function Thumbnail({ task }: { task: ImageTask }) {
  if (task.status === 'succeeded' && task.imageUrl)
    return <CachedImageView src={task.imageUrl} variant="thumb" errorView={<Icon name="broken_image" size={26} />} />
  if (isTaskActive(task)) return <Spinner size={24} />
  return <Icon name={task.isRefunded ? 'currency_exchange' : 'image_not_supported'} size={26} />
}
