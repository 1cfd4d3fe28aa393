import { useHolder } from '@/core/holders'
import { router, usePageResult } from '@/core/router'
import { ActionButton, Tappable } from '@/ui/buttons'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon, type IconName } from '@/ui/Icon'
import { ignoreEarlyPayment } from '@/ui/ignoreEarlyTaps'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './VideoEditor.module.css'
import type { VideoMaker } from './videoMaker'
import { LONGEST_PROMPT, MOTIONS } from './videoTask'

interface VideoEditorProps {
  maker: VideoMaker
  onSubmit: () => void
}

/** The form for a new clip: a picture, and what should move in it. */
export function VideoEditor({ maker, onSubmit }: VideoEditorProps) {
  const { value: price, loading } = useHolder(maker.price)
  const { url, uploading } = useHolder(maker.picture.state)
  const isSending = useHolder(maker.clips, ({ busy }) => busy !== undefined)
  const prompt = useHolder(maker.prompt)
  usePageResult('/suPage', maker.takeMaterial)
  usePageResult('/imageTasks', maker.takeDrawing)
  const cost = price?.cost ?? 300
  return (
    <>
      <header className={styles.header}>
        <h2>让一张图动起来</h2>
        <p>选一张角色图，说说想要的动作，AI 生成几秒的动态图，可以直接当智能体形象</p>
        <span className={styles.price} data-short={price && !loading && price.coins < cost ? '' : undefined}>
          <Icon name="paid" size={15} />
          {cost} 铜币/次{price && ` · 余额 ${price.coins}`}
        </span>
      </header>
      <SourcePanel maker={maker} />
      <SourceButtons maker={maker} />
      <section>
        <h3 className={styles.caption}>想让它怎么动</h3>
        <div className={styles.motions}>
          {MOTIONS.map((motion) => (
            <button
              key={motion}
              type="button"
              className={styles.motion}
              aria-pressed={prompt.includes(motion)}
              onClick={() => maker.addMotion(motion)}
            >
              {motion}
            </button>
          ))}
        </div>
        <FormTextField
          label=""
          value={prompt}
          onChange={maker.describe}
          hint="点上面的动作，或者自己写。留空也可以，AI 会自己决定"
          maxLength={LONGEST_PROMPT}
          minLines={3}
          maxLines={6}
          testId="video-prompt"
        />
      </section>
      <div ref={ignoreEarlyPayment}>
        <ActionButton
          className={styles.submit}
          label={url ? `生成动态图（${cost} 铜币）` : '先选一张图片'}
          busy={isSending}
          onTap={url && !uploading ? onSubmit : undefined}
          testId="video-submit"
        >
          <span>{url ? `生成动态图（${cost} 铜币）` : '先选一张图片'}</span>
        </ActionButton>
      </div>
    </>
  )
}

function SourcePanel({ maker }: { maker: VideoMaker }) {
  const { shown, uploading } = useHolder(maker.picture.state)
  const chooseSource = () =>
    showAppSheet(({ close }) => (
      <AppBottomSheet title="选一张图片">
        <SourceButtons maker={maker} onChosen={close} />
      </AppBottomSheet>
    ))
  return (
    <Tappable
      className={styles.panel}
      label={shown ? '换一张' : '选一张图片作为首帧'}
      onTap={uploading ? undefined : () => void chooseSource()}
    >
      {shown ? (
        <>
          <CachedImageView src={shown} fit="contain" eager />
          <span className={styles.change}>换一张</span>
        </>
      ) : (
        <span className={styles.hint}>
          <Icon name="add_photo_alternate" size={34} />
          <b>选一张图片作为首帧</b>
          人物居中、脸部清晰的效果最好
        </span>
      )}
      {uploading && (
        <span className={styles.uploading}>
          <Spinner size={28} />
        </span>
      )}
    </Tappable>
  )
}

function SourceButtons({ maker, onChosen }: { maker: VideoMaker; onChosen?: () => void }) {
  const uploading = useHolder(maker.picture.state, (state) => state.uploading)
  const sources: readonly { name: string; label: string; icon: IconName; take: () => unknown }[] = [
    { name: 'gallery', label: '相册', icon: 'photo_library', take: () => maker.picture.choose() },
    { name: 'materials', label: '素材库', icon: 'perm_media', take: () => router.push('/suPage', 1) },
    { name: 'generated', label: '我生成的形象', icon: 'auto_awesome', take: () => router.push('/imageTasks', 1) },
  ]
  return (
    <div className={styles.sources}>
      {sources.map(({ name, label, icon, take }) => (
        <Tappable
          key={name}
          className={styles.source}
          testId={`video-source-${name}`}
          onTap={
            uploading
              ? undefined
              : () => {
                  onChosen?.()
                  void take()
                }
          }
        >
          <Icon name={icon} size={22} />
          {label}
        </Tappable>
      ))}
    </div>
  )
}
