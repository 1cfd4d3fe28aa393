import { type CSSProperties, type ReactNode, type SyntheticEvent, useCallback, useEffect, useState } from 'react'
import { type PictureVariant, pictureAddresses } from '@/core/media/addresses'
import styles from './CachedImageView.module.css'

export interface CachedImageViewProps {
  /** an address, or a path on the service; `errorView` is shown for an empty text */
  src: string
  /** tries the service's smaller copy first, then the full picture */
  variant?: PictureVariant
  fit?: 'cover' | 'contain' | 'fill'
  /** The size; by default it fills its container. With the height "auto" the picture keeps its own shape. */
  width?: number | string
  height?: number | string
  /** shown until the picture has loaded */
  placeholder?: ReactNode
  /** shown when the picture can't be loaded */
  errorView?: ReactNode
  /** for screen readers; without it the picture is decoration */
  alt?: string
  /** loads at once, not only when it is nearly visible; for pictures that fill the screen */
  eager?: boolean
  className?: string
  style?: CSSProperties
}

/**
 * Use this for every picture from the network. It never changes the layout, and it only fades in when the user had to
 * wait.
 */
export function CachedImageView({ src, variant, ...rest }: CachedImageViewProps) {
  const addresses = pictureAddresses(src, variant)
  // a new key for a new address, so that it starts with a new state
  return <Picture key={addresses.join(' ')} addresses={addresses} {...rest} />
}

const MOST_PIXELS_AT_ONCE = 4_000_000

/** Milliseconds, the same as in the style sheet. */
const FADE = 150

/** Pictures that were shown recently. The browser still has them decoded, so they appear at once. */
const shownLately = new Set<string>()

function rememberShown(address: string) {
  shownLately.delete(address)
  shownLately.add(address)
  if (shownLately.size > 500) for (const oldest of shownLately) return void shownLately.delete(oldest)
}

/** Only visible pictures fade in, because each fade needs a layer of its own. */
function isInSight(image: Element): boolean {
  const { top, bottom, left, right } = image.getBoundingClientRect()
  return bottom > 0 && top < window.innerHeight && right > 0 && left < window.innerWidth
}

type PictureProps = Omit<CachedImageViewProps, 'src' | 'variant'> & { addresses: readonly string[] }

function Picture(props: PictureProps) {
  const { addresses, fit = 'cover', width, height, placeholder, errorView, alt = '', eager, className, style } = props
  const [failures, setFailures] = useState(0)
  const address = addresses[failures]
  const [seen] = useState(() => address !== undefined && shownLately.has(address))
  const [stage, setStage] = useState<'waiting' | 'fading' | 'shown'>(seen ? 'shown' : 'waiting')

  const finish = ({ currentTarget }: SyntheticEvent<HTMLImageElement>) => {
    const { naturalWidth, naturalHeight } = currentTarget
    // not for huge pictures: decoding one synchronously would block the whole app
    if (address && naturalWidth * naturalHeight <= MOST_PIXELS_AT_ONCE) rememberShown(address)
    const next = isInSight(currentTarget) ? 'fading' : 'shown'
    setStage((now) => (now === 'waiting' ? next : now))
  }
  // a picture that has loaded before the first paint doesn't fade in
  const catchReady = useCallback((image: HTMLImageElement | null) => {
    if (image?.complete && image.naturalWidth > 0) setStage('fading')
  }, [])

  const natural = height === 'auto'
  // the placeholder stays visible below the picture while it fades in
  const isFading = stage === 'fading' && placeholder !== undefined && !natural
  useEffect(() => {
    if (!isFading) return
    const timer = setTimeout(() => setStage('shown'), FADE)
    return () => clearTimeout(timer)
  }, [isFading])
  return (
    <span className={`${styles.box} ${className ?? ''}`} style={{ width, height, ...style }}>
      {address && (stage === 'waiting' || isFading) && placeholder}
      {address ? (
        <img
          key={address}
          ref={catchReady}
          className={natural ? styles.natural : styles.filling}
          style={{ objectFit: fit }}
          data-ready={stage !== 'waiting'}
          data-fades={stage === 'fading' || undefined}
          src={address}
          alt={alt}
          draggable={false}
          loading={eager || seen ? 'eager' : 'lazy'}
          decoding={seen ? 'sync' : 'async'}
          onLoad={finish}
          onError={() => setFailures((count) => count + 1)}
        />
      ) : (
        errorView
      )}
    </span>
  )
}
