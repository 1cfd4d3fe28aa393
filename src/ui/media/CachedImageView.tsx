import { type CSSProperties, type ReactNode, type SyntheticEvent, useCallback, useEffect, useState } from 'react'
import { type PictureVariant, pictureAddresses } from '@/core/media/addresses'
import styles from './CachedImageView.module.css'

export interface CachedImageViewProps {
  /** the address, or a path on the service; blank shows the error view without a request */
  src: string
  /** asks for the service's smaller copy first; the full picture steps in when there is none */
  variant?: PictureVariant
  fit?: 'cover' | 'contain' | 'fill'
  /** The box; without them it fills its place. Height "auto" takes the picture's own shape. */
  width?: number | string
  height?: number | string
  /** stands in the box until the picture does */
  placeholder?: ReactNode
  /** stands in the box when the picture can't be shown */
  errorView?: ReactNode
  /** what a screen reader says; without it the picture is decoration */
  alt?: string
  /** for what fills the screen: load at once instead of when it comes near */
  eager?: boolean
  className?: string
  style?: CSSProperties
}

/** Every picture from the network. It never moves its surroundings, and fades in only when it had to be waited for. */
export function CachedImageView({ src, variant, ...rest }: CachedImageViewProps) {
  const addresses = pictureAddresses(src, variant)
  // a new address is a new picture: nothing of the old one's state may show
  return <Picture key={addresses.join(' ')} addresses={addresses} {...rest} />
}

const MOST_PIXELS_AT_ONCE = 4_000_000

/** milliseconds, as in the styles */
const FADE = 150

/** Addresses that were shown lately: the browser still holds them decoded, so they appear at once. */
const shownLately = new Set<string>()

function rememberShown(address: string) {
  shownLately.delete(address)
  shownLately.add(address)
  if (shownLately.size > 500) for (const oldest of shownLately) return void shownLately.delete(oldest)
}

/** A fade costs the browser a layer of its own, and most pictures of a list arrive before anybody sees them. */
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
    // A huge one would stop the whole app while it is decoded at once.
    if (address && naturalWidth * naturalHeight <= MOST_PIXELS_AT_ONCE) rememberShown(address)
    const next = isInSight(currentTarget) ? 'fading' : 'shown'
    setStage((now) => (now === 'waiting' ? next : now))
  }
  // a picture that is there before the first paint needs no fade
  const catchReady = useCallback((image: HTMLImageElement | null) => {
    if (image?.complete && image.naturalWidth > 0) setStage('fading')
  }, [])

  const natural = height === 'auto'
  // the picture fades in over what stood there before it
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
