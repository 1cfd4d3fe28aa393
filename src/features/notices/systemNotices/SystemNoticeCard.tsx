/*
 * Draws a notice as a card in the list, with the mark, title, time, text and pictures. The words
 * and the pictures are separate tap targets: the words call `onTap`, and a picture opens the image
 * viewer at its own place. NoticeMark and NoPicture are exported because the detail sheet uses
 * them too.
 */
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { noticeTimeText } from './noticeTimes'
import styles from './SystemNoticeCard.module.css'
import type { SystemNotice } from './systemNotice'

export const NoticeMark = ({ kind }: Pick<SystemNotice, 'kind'>) => (
  <span className={styles.mark} data-kind={kind}>
    <Icon name={kind === 'textImage' ? 'image' : 'notifications_active'} size={18} />
  </span>
)

/** Shown while a picture is loading, or if that fails. */
export const NoPicture = () => (
  <span className={styles.noPicture}>
    <Icon name="image" size={24} />
  </span>
)

/**
 * Expects at least one picture, which the card checks first. `|| undefined` matters for the data
 * attribute: React would write `false` as the text "false", which a selector for the bare
 * attribute still matches, whereas undefined leaves the attribute out.
 */
const NoticePictureStrip = ({ imageUrls }: Pick<SystemNotice, 'imageUrls'>) => (
  <div className={styles.strip} data-single={imageUrls.length === 1 || undefined}>
    {imageUrls.map((url, place) => (
      <Tappable
        // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and may hold a picture twice
        key={place}
        className={styles.picture}
        label="查看图片"
        onTap={() => void openImageViewer(imageUrls, place)}
      >
        <CachedImageView src={url} variant="medium" placeholder={<NoPicture />} errorView={<NoPicture />} />
      </Tappable>
    ))}
  </div>
)

export function SystemNoticeCard({ notice, onTap }: { notice: SystemNotice; onTap: () => void }) {
  // `hasRead` drives both the `data-unread` attribute for the styles and the labelled dot, which
  // tells screen readers the same.
  const { kind, title, content, createTime, imageUrls, hasRead } = notice
  return (
    <article className={styles.card} data-unread={!hasRead || undefined} data-testid="system-notice-card">
      <Tappable className={styles.words} onTap={onTap}>
        <span className={styles.header}>
          <NoticeMark kind={kind} />
          <b className={styles.title}>{title}</b>
          {!hasRead && <i className={styles.dot} role="img" aria-label="未读" />}
          <time className={styles.time}>{noticeTimeText(createTime)}</time>
        </span>
        {content && <span className={styles.content}>{content}</span>}
      </Tappable>
      {imageUrls.length > 0 && <NoticePictureStrip imageUrls={imageUrls} />}
    </article>
  )
}
