/*
 * Provides the cards that fill the middle of a profile: the notice about a lost author, signature,
 * introduction, photos and remark. They get plain values from `FriendProfilePage`, which also
 * decides whether the notice, the photos and the remark card appear. Only the introduction has
 * state of its own. Empty texts are replaced here, since `readFriendProfile` passes them on
 * without a default.
 */
import { useRef, useState } from 'react'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { useOverflow } from '@/ui/text/useOverflow'
import { EntryCard } from './EntryCards'
import type { FriendProfile } from './friendProfile'
import styles from './ProfileCards.module.css'

/**
 * The keys are the values that `lostAuthor` can have. A new value there needs a title and a text
 * here, or the lookup in `AuthorStatusNotice` no longer passes the type check.
 */
const LOST_AUTHOR = {
  released: ['作者已离开', '原作者已释放这个智能体，智能体仍可使用，作者主页不再展示。'],
  deleted: ['作者账号已注销', '智能体状态保持不变，作者资料与主页不再展示。'],
} as const

export function AuthorStatusNotice({ lost }: { lost: NonNullable<FriendProfile['lostAuthor']> }) {
  const [title, text] = LOST_AUTHOR[lost]
  return (
    <section className={styles.notice}>
      <Icon name="person_off" size={22} />
      <div>
        <h2>{title}</h2>
        <p>{text}</p>
      </div>
    </section>
  )
}

export const SignatureCard = ({ signature }: { signature: string }) => (
  <section className={`${styles.card} ${styles.signature}`}>
    <IconTile icon="format_quote" color="var(--accent)" />
    <p>{signature || '这个智能体还没有填写签名。'}</p>
  </section>
)

/** Shows only the beginning of a long introduction until the user opens it. */
export function IntroductionCard({ text }: { text: string }) {
  const words = useRef<HTMLParagraphElement>(null)
  const [isOpen, setOpen] = useState(false)
  // The toggle is shown only while this is true. It has to remain true for an opened text as well,
  // or the user couldn't fold it again.
  const isLong = useOverflow(words, text, isOpen)
  return (
    <section className={styles.card}>
      <h2 className={styles.title}>智能体介绍</h2>
      <p
        ref={words}
        className={styles.introduction}
        data-open={isOpen ? '' : undefined}
        data-testid="sim-qq-agent-intro-text"
      >
        {text || '暂无介绍'}
      </p>
      {isLong && (
        <button
          type="button"
          className={styles.toggle}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          data-testid="sim-qq-agent-intro-toggle"
        >
          {isOpen ? '收起' : '展开全部'}
          <Icon name={isOpen ? 'keyboard_arrow_up' : 'keyboard_arrow_down'} size={18} />
        </button>
      )}
    </section>
  )
}

/**
 * Kept outside the component, so each render hands the viewer the same object.
 */
const ZOOM = { min: 0.8, max: 4 }

/**
 * The URLs serve as keys and must therefore be unique, which `readPhotos` ensures. The spoken
 * label counts from 1, while the test id and the viewer's start position count from 0: the first
 * photo is number 1 at index 0.
 */
export const FeaturedPhotosCard = ({ photos }: { photos: readonly string[] }) => (
  <section className={styles.card}>
    <h2 className={styles.title}>
      精选照片
      <span>来自空间相册</span>
    </h2>
    <div className={styles.photos}>
      {photos.map((url, index) => (
        <Tappable
          key={url}
          className={styles.photo}
          label={`第 ${index + 1} 张照片`}
          testId={`sim-qq-featured-photo-${index}`}
          onTap={() => void openImageViewer(photos, index, { zoom: ZOOM, position: 'title' })}
        >
          <CachedImageView src={url} variant="medium" errorView={<Icon name="image" size={28} color="#fff" />} />
        </Tappable>
      ))}
    </div>
  </section>
)

/**
 * Meant for friends: `FriendProfilePage` leaves it out for other agents.
 */
export const RemarkCard = ({ onTap }: { onTap: () => void }) => (
  <EntryCard title="设置备注" text="为这个智能体添加专属备注" onTap={onTap}>
    <IconTile icon="edit_note" color="var(--accent)" />
  </EntryCard>
)
