import { useHolder } from '@/core/holders'
import { energyOverview } from '@/shared/energy'
import { isTaskActive } from '@/shared/paidTasks'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import styles from './DrawingPreview.module.css'
import { type ImageTask, imageStatusLabel } from './imageTask'

/** Shows the picture, or how far it is. */
export function DrawingPreview({ task }: { task: ImageTask | undefined }) {
  const energy = useHolder(energyOverview.state, ({ value }) => value?.energy)
  const picture = task?.status === 'succeeded' ? task.imageUrl : ''
  return (
    <section className={styles.preview} data-part="preview">
      <h3 className={styles.caption}>
        预览
        {energy !== undefined && <span>剩余 {energy} 能量</span>}
      </h3>
      <div className={styles.box} data-testid="generated_image_preview">
        {picture ? (
          <CachedImageView
            src={picture}
            eager
            alt={task?.prompt}
            placeholder={<span className={styles.filler}>{<Spinner size={26} />}</span>}
            errorView={
              <span className={styles.filler}>
                <Icon name="broken_image" size={34} />
              </span>
            }
          />
        ) : task && isTaskActive(task) ? (
          <span className={`${styles.filler} ${styles.running}`} role="status">
            <Spinner size={28} />
            {imageStatusLabel(task)}
          </span>
        ) : (
          <span className={styles.filler}>
            <Icon name="image" size={34} />
            写好描述，点下方「生成形象」
          </span>
        )}
      </div>
      {task && (
        <p className={styles.state}>
          <i data-status={task.status} />
          <b>{imageStatusLabel(task)}</b>
          <span>{task.prompt}</span>
        </p>
      )}
    </section>
  )
}
