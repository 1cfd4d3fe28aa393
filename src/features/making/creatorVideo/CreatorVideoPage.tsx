import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import { isTaskActive } from '@/shared/paidTasks'
import { TextButton } from '@/ui/buttons'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import styles from './CreatorVideoPage.module.css'
import { VideoEditor } from './VideoEditor'
import { VideoResult } from './VideoResult'
import { VideoTaskTile } from './VideoTaskTile'
import { createVideoMaker, type VideoMaker } from './videoMaker'

export default function CreatorVideoPage({ pictureUrl }: ScreenProps<'/creatorVideo'>) {
  const maker = usePageHolder((page) => createVideoMaker(page, pictureUrl))
  const chosenId = useHolder(maker.chosenId)
  const chosen = useHolder(maker.clips, ({ value }) => value?.find(({ id }) => id === chosenId))
  const isOutdated = useHolder(maker.clips, ({ value, error }) => value && Boolean(error))
  const scroller = useRef<HTMLDivElement>(null)
  const showTop = () => scroller.current?.scrollTo({ top: 0, behavior: 'smooth' })
  return (
    <PageFrame
      title="创作动态图片"
      actions={
        chosen && <TextButton label="再做一个" onTap={isTaskActive(chosen) ? undefined : () => maker.startAnew()} />
      }
      onRefresh={maker.refresh}
      scrollRef={scroller}
    >
      {isOutdated && <RefreshFailedBanner onRetry={() => void maker.refresh()} />}
      <div className={styles.column}>
        {chosen ? (
          <VideoResult key={chosen.id} task={chosen} maker={maker} />
        ) : (
          <VideoEditor maker={maker} onSubmit={() => void maker.submit().then((isMade) => isMade && showTop())} />
        )}
        <History maker={maker} chosenId={chosenId} onChosen={showTop} />
      </div>
    </PageFrame>
  )
}

interface HistoryProps {
  maker: VideoMaker
  chosenId: string | undefined
  onChosen: () => void
}

function History({ maker, chosenId, onChosen }: HistoryProps) {
  const { value: clips, loading, error } = useHolder(maker.clips)
  return (
    <section>
      <h2 className={styles.heading}>
        我的动态图
        {clips && clips.length > 0 && <span>{clips.length}</span>}
      </h2>
      {clips && clips.length > 0 ? (
        <div className={styles.grid}>
          {clips.map((task) => (
            <VideoTaskTile
              key={task.id}
              task={task}
              isChosen={task.id === chosenId}
              onTap={() => {
                maker.choose(task)
                onChosen()
              }}
            />
          ))}
        </div>
      ) : clips ? (
        <p className={styles.empty}>还没有做过动态图</p>
      ) : error && !loading ? (
        <p className={styles.empty}>
          记录加载失败
          <TextButton icon="refresh" label="重试" onTap={() => void maker.refresh()} />
        </p>
      ) : (
        <p className={styles.empty}>
          <Spinner size={24} />
        </p>
      )}
    </section>
  )
}
