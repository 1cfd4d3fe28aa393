import { useEffect, useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import { animatedBackgroundAutoplay, unmeteredNetwork } from '@/core/media/autoplay'
import { CachedImageView } from './CachedImageView'
import { LoopingClip } from './LoopingClip'
import styles from './videos.module.css'

interface LoopingBackgroundVideoProps {
  coverUrl: string
  /** only the cover is shown if this is empty */
  videoUrl: string
  /** the video plays when at least this fraction is visible */
  visibleThreshold?: number
  className?: string
  testId?: string
}

/** A picture that fills its container, with a video above it if the user's setting and the network allow that. */
export function LoopingBackgroundVideo(props: LoopingBackgroundVideoProps) {
  const { coverUrl, videoUrl, visibleThreshold = 0.35, className, testId } = props
  const address = videoUrl.trim()
  const wantsVideo = address !== ''
  const box = useRef<HTMLDivElement>(null)
  const [isVisible, setVisible] = useState(true)
  const allowed = useHolder(animatedBackgroundAutoplay)
  const unmetered = useHolder(unmeteredNetwork)

  useEffect(() => {
    if (!box.current || !wantsVideo) return
    const report = (entries: IntersectionObserverEntry[]) => {
      const newest = entries.at(-1)
      if (newest) setVisible(newest.intersectionRatio >= visibleThreshold)
    }
    const observer = new IntersectionObserver(report, { threshold: visibleThreshold })
    observer.observe(box.current)
    return () => observer.disconnect()
  }, [wantsVideo, visibleThreshold])

  const mayPlay = allowed && unmetered
  return (
    <div ref={box} className={`${styles.ground} ${className ?? ''}`} data-testid={testId}>
      <CachedImageView src={coverUrl} variant="medium" eager />
      {wantsVideo && <LoopingClip key={address} address={address} cached play={mayPlay && isVisible} shown={mayPlay} />}
    </div>
  )
}
