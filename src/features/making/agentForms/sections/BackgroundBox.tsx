import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import { FormTag } from '@/ui/form/FormTag'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { LoopingMaterialVideo } from '@/ui/media/LoopingMaterialVideo'
import { Spinner } from '@/ui/Spinner'
import type { AgentForm } from '../agentForm'
import styles from './BackgroundBox.module.css'
import { chooseBackground } from './backgroundSources'

/** The agent's tall picture, which is also its avatar. */
export function BackgroundBox({ form, isNew }: { form: AgentForm; isNew: boolean }) {
  const page = usePage()
  const videoUrl = useHolder(form.draft, (draft) => draft.videoUrl)
  const { shown, uploading } = useHolder(form.picture.state)
  const hasVideo = videoUrl !== '' && !uploading
  return (
    <div className={styles.box} data-testid="agent-background">
      {hasVideo ? <LoopingMaterialVideo videoUrl={videoUrl} /> : shown && <CachedImageView src={shown} eager />}
      <button
        type="button"
        className={styles.choose}
        aria-label="选择背景图片"
        disabled={uploading}
        onClick={() => void chooseBackground(page, form, isNew)}
      >
        {!shown && !uploading && (
          <>
            <Icon name="add_photo_alternate" size={40} />
            <span>{isNew ? '上传图片 / 选择素材' : '上传图片'}</span>
            <small>9 : 16</small>
          </>
        )}
        {uploading && <Spinner size={32} />}
      </button>
      {hasVideo && (
        <span className={styles.badge}>
          <FormTag text="动态素材" icon="animation" />
        </span>
      )}
      {shown && !uploading && (
        <span className={styles.clear}>
          <IconButton icon="close" size={18} label="去掉背景" onTap={() => form.setBackground('')} />
        </span>
      )}
    </div>
  )
}
