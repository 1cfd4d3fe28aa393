import { useEffect, useRef, useState } from 'react'
import { isAppResumed, onAppLifecycle } from '@/core/appLife'
import { resolveMediaUrl } from '@/core/media/addresses'
import { cachedMediaFile, VideoCache } from '@/core/media/cachedMediaFile'
import styles from './LoopingClip.module.css'

export interface LoopingClipProps {
  address: string
  /** Cached clips are only loaded when this becomes true. */
  play: boolean
  /** downloads the clip into the video cache before it plays; otherwise it streams */
  cached?: boolean
  /** the clip is transparent while this is false */
  shown?: boolean
  /** called when the first frame is ready */
  onReady?: () => void
  onFail?: () => void
}

/**
 * All silent, looping videos use this: behind pages and chats and in previews. It fills its container, and pauses while
 * its page is covered or the app is hidden. Pass the address as `key`, too: then late events of an old clip can't
 * affect the new one.
 */
export function LoopingClip({ address, play, cached, shown = true, onReady, onFail }: LoopingClipProps) {
  const [source, setSource] = useState(cached ? undefined : resolveMediaUrl(address))
  const [state, setState] = useState<'waiting' | 'ready' | 'failed'>('waiting')
  const player = useRef<HTMLVideoElement>(null)

  useEffect(() => {
    if (source || !play) return
    let isGone = false
    cachedMediaFile(VideoCache, address).then((file) => {
      if (!isGone) setSource(file ?? resolveMediaUrl(address))
    })
    return () => {
      isGone = true
    }
  }, [address, source, play])

  useEffect(() => {
    const video = player.current
    if (!video || !source || !play) return
    const follow = () => {
      // if the browser refuses to play, the first frame stays visible
      if (isAppResumed()) video.play().catch(() => {})
      else video.pause()
    }
    follow()
    const unfollow = onAppLifecycle(follow)
    return () => {
      unfollow()
      video.pause()
    }
  }, [source, play])

  if (!source || state === 'failed') return null
  return (
    <video
      ref={player}
      className={styles.clip}
      data-shown={shown && state === 'ready'}
      src={source}
      muted
      loop
      playsInline
      disablePictureInPicture
      disableRemotePlayback
      preload="auto"
      tabIndex={-1}
      aria-hidden
      onLoadedData={() => {
        setState('ready')
        onReady?.()
      }}
      onError={() => {
        setState('failed')
        onFail?.()
      }}
    />
  )
}
