import { useHolder } from '@/core/holders'
import { type ScreenProps, usePage, usePageHolder } from '@/core/router'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { EmptyStateView } from '@/ui/states'
import { createDrawingHistory } from './drawingHistory'
import { PICKING } from './ImageCreationPage'
import { ImageTaskCard } from './ImageTaskCard'
import styles from './ImageTaskHistoryPage.module.css'
import type { ImageTask } from './imageTask'

/** Returns whether the user wants to use or save the picture. */
const showPicture = ({ imageUrl, prompt }: ImageTask, isPicking: boolean) =>
  showAppSheet<boolean>(({ close }) => (
    <AppBottomSheet>
      <div className={styles.picture}>
        <CachedImageView src={imageUrl} eager alt={prompt} placeholder={<Spinner size={26} />} />
      </div>
      <p className={styles.prompt}>{prompt}</p>
      <PrimaryButton label={isPicking ? '使用此图片' : '保存到素材库'} onTap={() => close(true)} />
    </AppBottomSheet>
  ))

export default function ImageTaskHistoryPage({ imageType }: ScreenProps<'/imageTasks'>) {
  const page = usePage()
  const history = usePageHolder(createDrawingHistory)
  const busy = useHolder(history.busy)
  const loading = useHolder(history.state, (state) => state.loading)
  const isPicking = imageType === PICKING

  const open = async (task: ImageTask) => {
    if (!(await showPicture(task, isPicking)) || !page.alive) return
    if (isPicking) page.close(task.imageUrl)
    else await history.save(task)
  }
  return (
    <PageFrame
      title="生成记录"
      actions={<IconButton icon="refresh" label="刷新" busy={loading} onTap={() => void history.refresh()} />}
      onRefresh={history.refresh}
    >
      <PagedList list={history} empty={<EmptyStateView icon="image" title="暂无生成记录" />} end="">
        {(tasks) => (
          <ul className={styles.list}>
            {tasks.map((task) => (
              <li key={task.id}>
                <ImageTaskCard
                  task={task}
                  isPicking={isPicking}
                  isBusy={busy.has(task.id)}
                  onOpen={task.status === 'succeeded' && task.imageUrl ? () => void open(task) : undefined}
                  onCancel={task.status === 'queued' ? () => void history.cancel(task) : undefined}
                />
              </li>
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}
