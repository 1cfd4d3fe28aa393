import { useEffect, useRef, useState } from 'react'
import { isAppResumed, onAppLifecycle } from '@/core/appLife'
import { resolveMediaUrl } from '@/core/media/addresses'
import { cachedMediaFile, VideoCache } from '@/core/media/cachedMediaFile'
import styles from './LoopingClip.module.css'

export interface LoopingClipProps {
  address: string
  /** A clip from the cache is first asked for when it may play. */
  play: boolean
  /** downloads the clip into the video cache before it plays; otherwise it streams */
  cached?: boolean
  /** what is drawn below it shows through while this is false */
  shown?: boolean
  /** the first picture is there */
  onReady?: () => void
  onFail?: () => void
}

/**
 * The one way in which silent, looping videos play: behind pages and chats and in previews. It fills its place, and
 * rests while its page is covered or the app is hidden. A new address is a new clip: its user gives the address as
 * `key`, so that nothing that was still on its way for the old one can reach the new one.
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
      // a browser that refuses to play leaves the first picture standing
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
