/*
 * Draws the two picture buttons of the profile form. Both show the `shown` picture of their
 * `PictureField` and hand taps to `choose`, which asks for a source and leaves the rest to the
 * field. The field's state then brings back the new picture and the upload's progress.
 */
import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { askImageSource, type PictureField } from '@/shared/pictureField'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import styles from './ProfilePictures.module.css'

/**
 * Without a source nothing changes. The buttons are disabled during an upload, so a second choice
 * can't start from them meanwhile.
 */
async function choose(field: PictureField) {
  haptic('selection')
  const source = await askImageSource()
  if (source) await field.choose(source)
}

/**
 * The mark for a change compares the shown address with the loaded one. It waits until the upload
 * has ended, as the busy label is shown until then.
 */
export function ProfileBackground({ field, loadedUrl }: { field: PictureField; loadedUrl: string }) {
  const { shown, uploading } = useHolder(field.state)
  return (
    <button type="button" className={styles.background} disabled={uploading} onClick={() => void choose(field)}>
      <CachedImageView src={shown} className={styles.picture} eager />
      <span className={styles.change}>
        <Icon name="photo_camera" size={18} />
        更换背景
      </span>
      {shown !== loadedUrl && !uploading && <span className={styles.changed}>已修改</span>}
      {uploading && (
        <span className={styles.busy}>
          <Spinner size={28} color="#fff" />
          上传中...
        </span>
      )}
    </button>
  )
}

export function ProfileAvatar({ field }: { field: PictureField }) {
  const { shown, uploading } = useHolder(field.state)
  return (
    <button
      type="button"
      className={styles.avatar}
      aria-label="更换头像"
      disabled={uploading}
      onClick={() => void choose(field)}
    >
      <span className={styles.face}>
        <CachedImageView src={shown} eager errorView={<Icon name="person" size={40} />} className={styles.picture} />
        {uploading && (
          <span className={styles.busy}>
            <Spinner size={24} color="#fff" />
          </span>
        )}
      </span>
      <span className={styles.camera}>
        <Icon name="photo_camera" size={16} />
      </span>
    </button>
  )
}
