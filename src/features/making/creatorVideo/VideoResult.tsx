import { useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import { isTaskActive } from '@/shared/paidTasks'
import { PrimaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { LoopingClip } from '@/ui/media/LoopingClip'
import { ProgressLine } from '@/ui/ProgressLine'
import { Spinner } from '@/ui/Spinner'
import styles from './VideoResult.module.css'
import type { VideoMaker } from './videoMaker'
import type { VideoTask } from './videoTask'

/** Shows a finished clip, its progress, or that it failed. */
export function VideoResult({ task, maker }: { task: VideoTask; maker: VideoMaker }) {
  const cost = useHolder(maker.price, ({ value }) => value?.cost ?? 300)
  const savingId = useHolder(maker.savingId)
  if (task.status === 'failed' || task.status === 'cancelled')
    return (
      <section className={styles.state} data-failed>
        <Icon name="error_outline" size={28} />
        <h2>{task.status === 'cancelled' ? '已取消' : '生成失败'}</h2>
        <p>{`${task.errorMessage || '请稍后重试'}\n${cost} 铜币已退回你的账户。`}</p>
      </section>
    )
  if (isTaskActive(task))
    return (
      <section className={styles.state} role="status">
        <Icon name="animation" size={28} />
        <h2>{task.status === 'queued' ? '排队中' : '正在生成'}</h2>
        <p>通常需要 1-5 分钟。可以先去做别的，回到这个页面在下方「我的动态图」里能看到结果。</p>
        <ProgressLine label="正在生成" height={4} color="var(--tone)" />
      </section>
    )
  return (
    <section className={styles.result}>
      <Clip key={task.videoUrl} address={task.videoUrl} />
      <PrimaryButton
        label={task.isSaved ? '已在素材库' : '保存到素材库'}
        height={52}
        busy={savingId === task.id}
        onTap={task.isSaved || savingId ? undefined : () => void maker.save(task)}
        testId="save-clip"
      />
    </section>
  )
}

/** Takes the aspect ratio of the video as soon as it is known. */
function Clip({ address }: { address: string }) {
  const box = useRef<HTMLDivElement>(null)
  const [ratio, setRatio] = useState<number>()
  const [hasFailed, setFailed] = useState(false)
  const takeShape = () => {
    const video = box.current?.querySelector('video')
    setRatio(video?.videoWidth ? video.videoWidth / video.videoHeight : 9 / 16)
  }
  return (
    <div ref={box} className={styles.clip} style={{ aspectRatio: ratio }} data-testid="made-clip">
      {hasFailed ? (
        <p className={styles.middle}>视频暂时无法播放</p>
      ) : (
        ratio === undefined && (
          <span className={styles.middle}>
            <Spinner size={28} />
          </span>
        )
      )}
      {address && <LoopingClip address={address} play onReady={takeShape} onFail={() => setFailed(true)} />}
    </div>
  )
}
