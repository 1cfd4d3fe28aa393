/*
 * Opens the photos of a report in the shared image viewer and adds the report's own frame.
 * openPhotos gives the viewer only the image addresses. The viewer calls back with an index, which
 * is looked up in the same array to find the title and the caption, so the order of both lists
 * must stay equal.
 */
import { AiGeneratedBadge } from '@/ui/aiMarks'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { openImageViewer } from '@/ui/media/openImageViewer'
import styles from './openPhotos.module.css'
import { joinParts } from './pieces'

export interface Photo {
  /** Empty if the report only describes the photo. */
  readonly imageUrl: string
  readonly title: string
  readonly subtitle: string
  readonly trailing: string
  readonly time: string
  readonly note: string
  readonly isStarred: boolean
}

interface PhotoFrameProps {
  /**
   * Undefined if the viewer's index has no photo. The bar with the close button is still shown
   * then, but no caption.
   */
  photo: Photo | undefined
  position: string
  onClose: () => void
}

const PhotoFrame = ({ photo, position, onClose }: PhotoFrameProps) => (
  <>
    <header className={styles.top}>
      <IconButton icon="close" label="关闭" onTap={onClose} />
      <AiGeneratedBadge
        fontSize={11}
        ground="rgb(0 0 0 / 45%)"
        color="#fff"
        outline="rgb(255 255 255 / 25%)"
        padding="3px 7px"
      />
      <span className={styles.position}>{position}</span>
    </header>
    {photo && (
      <footer className={styles.caption}>
        <strong>{photo.title}</strong>
        <p>{joinParts(photo.subtitle, photo.trailing, photo.note)}</p>
      </footer>
    )}
  </>
)

const MissingPhoto = ({ title }: { title: string }) => (
  <div className={styles.missing}>
    <Icon name="broken_image" size={44} />
    <p>{title}</p>
  </div>
)

/** Opens the photos in full screen, each with its description. */
export const openPhotos = (photos: readonly Photo[], first: number): Promise<void> =>
  openImageViewer(
    photos.map(({ imageUrl }) => imageUrl),
    first,
    {
      background: '#000',
      closesOnTap: true,
      // Shows the title in place of an image, or an empty text if the index has no photo.
      missing: (index) => <MissingPhoto title={photos[index]?.title ?? ''} />,
      // The index starts at 0, the shown position at 1: index 0 of 5 photos gives "1 / 5".
      frame: (index, close) => (
        <PhotoFrame photo={photos[index]} position={`${index + 1} / ${photos.length}`} onClose={close} />
      ),
    },
  )
