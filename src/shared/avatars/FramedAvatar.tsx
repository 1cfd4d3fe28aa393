import { useHolder } from '@/core/holders'
import { resolveMediaUrl } from '@/core/media/addresses'
import { assetUrl } from '@/ui/assetUrl'
import { AvatarFrameShine } from '@/ui/decorations/lightSweeps'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { useReducedMotion } from '@/ui/motion'
import { Painting } from '@/ui/painters/Painting'
import { AvatarFrameRingPainter } from '@/ui/painters/rings'
import { animatedFrames } from './animatedFrames'
import { frameAssetPath, hasAvatarFrame } from './avatarFrames'
import styles from './FramedAvatar.module.css'

export interface AvatarFrame {
  /** "avatar_frame_key" of a record */
  frameId?: string
  /** "avatar_frame_url" of a record */
  frameUrl?: string
  /** only profiles contain it; for other records `animatedFrames` remembers it */
  animatedUrl?: string
}

interface FramedAvatarProps extends AvatarFrame {
  src: string
  /** The width and height, including the frame. With a frame, the picture itself is smaller. */
  size: number
  placeholderIcon?: IconName
  /** false turns off the frame's animation */
  decorations?: boolean
}

/** A person's round picture with their frame. */
export function FramedAvatar(props: FramedAvatarProps) {
  const { src, size, frameId, frameUrl, placeholderIcon = 'person', decorations = true } = props
  const framed = hasAvatarFrame(frameId, frameUrl)
  const remembered = useHolder(animatedFrames.state, () => (framed ? animatedFrames.resolve(frameId, frameUrl) : ''))
  const animatedUrl = props.animatedUrl?.trim() || remembered
  const isStill = useReducedMotion()
  const animates = animatedUrl !== '' && decorations && !isStill
  const still = <StillFrame frameId={frameId} frameUrl={frameUrl} />
  return (
    <span className={styles.avatar} style={{ width: size, height: size }}>
      <AvatarPicture src={src} diameter={framed ? size * 0.64 : size} placeholderIcon={placeholderIcon} />
      {framed && (
        <span className={styles.frame}>
          {animates ? <CachedImageView src={animatedUrl} fit="contain" placeholder={still} errorView={still} /> : still}
          {!animates && size >= 80 && decorations && (
            <AvatarFrameShine identity={`${frameId ?? ''}:${frameUrl ?? ''}:${size}`}>{still}</AvatarFrameShine>
          )}
        </span>
      )}
    </span>
  )
}

interface AvatarPictureProps {
  src: string
  diameter: number
  placeholderIcon?: IconName
}

/** A round picture. While it loads, or if there is none, this shows a dark circle with an icon. */
export function AvatarPicture({ src, diameter, placeholderIcon = 'person' }: AvatarPictureProps) {
  // Old records contain a file name without a path, which can't be loaded.
  const address = /^(https?:\/\/|\/)/.test(src.trim()) ? resolveMediaUrl(src) : ''
  const placeholder = (
    <span className={styles.placeholder}>
      <Icon name={placeholderIcon} size={diameter * 0.46} />
    </span>
  )
  return (
    <CachedImageView
      src={address}
      variant="thumb"
      width={diameter}
      height={diameter}
      className={styles.picture}
      placeholder={placeholder}
      errorView={placeholder}
    />
  )
}

function StillFrame({ frameId = '', frameUrl = '' }: AvatarFrame) {
  const painted = <Painting paint={AvatarFrameRingPainter} inputs={{ frameKey: frameId }} />
  const address = /^https?:\/\//.test(frameUrl.trim()) ? frameUrl : assetUrl(frameAssetPath(frameId))
  return address ? <CachedImageView src={address} fit="contain" errorView={painted} /> : painted
}
