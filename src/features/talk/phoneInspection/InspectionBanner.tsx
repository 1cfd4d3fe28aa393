import type { TaskStatus } from '@/shared/paidTasks'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './InspectionBanner.module.css'

interface InspectionBannerProps {
  status: TaskStatus | undefined
  isSubmitting: boolean
  failure: string | undefined
  failureTitle: string
}

/** Shows the progress of the next snapshot. */
export function InspectionBanner({ status, isSubmitting, failure, failureTitle }: InspectionBannerProps) {
  const hasFailed = failure !== undefined && !isSubmitting
  const progress = status === 'queued' ? '任务排队中' : '正在后台生成'
  return (
    <section className={styles.banner} role="status" data-failed={hasFailed ? '' : undefined}>
      <Icon name={hasFailed ? 'error_outline' : 'hourglass_top'} size={22} className={styles.icon} />
      <div>
        <b>{isSubmitting ? '正在提交后台任务' : hasFailed ? failureTitle : progress}</b>
        <p>{hasFailed ? failure : '可以离开此页面，完成后会通知你'}</p>
      </div>
      {!hasFailed && <Spinner size={18} color="#b5a3ff" />}
    </section>
  )
}
