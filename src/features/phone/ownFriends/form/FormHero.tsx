import { useHolder } from '@/core/holders'
import { askPictureSource } from '@/shared/pictureField'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './FormHero.module.css'
import type { FriendAgentForm } from './friendAgentForm'
import { previewPicture } from './previewPicture'

const TITLES = { avatar: '选择智能体头像', background: '选择主页背景' }

interface FormHeroProps {
  form: FriendAgentForm
  title: string
  hint: string
}

/** The avatar and the background, as they will appear on the agent's profile. */
export function FormHero({ form, title, hint }: FormHeroProps) {
  const { avatar, background } = form.pictures
  const avatarUrl = useHolder(avatar.state, ({ shown }) => shown)
  const backgroundUrl = useHolder(background.state, ({ shown }) => shown)
  const choose = async (role: keyof typeof TITLES) => {
    if (form.picking.get()) return
    const source = await askPictureSource({ title: TITLES[role] })
    if (source) await form.choosePicture(role, source)
  }
  const chooseAvatar = () => void choose('avatar')
  return (
    <section className={styles.hero} data-part="pictures">
      {backgroundUrl && (
        <span className={styles.cover}>
          <CachedImageView src={backgroundUrl} eager />
        </span>
      )}
      <Tappable className={styles.background} onTap={() => void choose('background')} testId="friend-form-background">
        <Icon name="image" size={16} />
        {backgroundUrl ? '更换背景' : '上传背景'}
      </Tappable>
      <div className={styles.row}>
        <span className={styles.avatar}>
          <Tappable
            className={styles.face}
            label={avatarUrl ? '查看头像' : '上传头像'}
            onTap={avatarUrl ? () => previewPicture([avatarUrl]) : chooseAvatar}
          >
            {avatarUrl ? <CachedImageView src={avatarUrl} eager /> : <Icon name="person" size={40} />}
          </Tappable>
          <Tappable className={styles.camera} label="更换头像" onTap={chooseAvatar} testId="friend-form-avatar">
            <Icon name="photo_camera" size={15} />
          </Tappable>
        </span>
        <div className={styles.words}>
          <h2>{title}</h2>
          <p>{hint}</p>
        </div>
      </div>
    </section>
  )
}
