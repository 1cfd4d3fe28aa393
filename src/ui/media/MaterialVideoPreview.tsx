import { useState } from 'react'
import { Tappable } from '../buttons'
import { Icon } from '../Icon'
import { Spinner } from '../Spinner'
import { CachedImageView } from './CachedImageView'
import { LoopingClip } from './LoopingClip'
import styles from './videos.module.css'

interface MaterialVideoPreviewProps {
  videoUrl: string
  coverUrl: string
}

/** An animated material in the library: its cover, then a clip that a tap plays and pauses. */
export function MaterialVideoPreview({ videoUrl, coverUrl }: MaterialVideoPreviewProps) {
  const address = videoUrl.trim()
  if (address) return <PlayableMaterial key={address} address={address} coverUrl={coverUrl} />
  return <Cover url={coverUrl} />
}

const Cover = ({ url }: { url: string }) => (
  <div className={styles.ground}>
    <CachedImageView src={url} />
  </div>
)

function PlayableMaterial({ address, coverUrl }: { address: string; coverUrl: string }) {
  const [state, setState] = useState<'preparing' | 'paused' | 'playing' | 'failed'>('preparing')
  const isPlaying = state === 'playing'
  const isReady = isPlaying || state === 'paused'
  // nothing is left to play
  if (state === 'failed') return <Cover url={coverUrl} />
  const label = isPlaying ? '播放中' : '点击播放'
  return (
    <Tappable
      className={styles.ground}
      label={label}
      onTap={isReady ? () => setState(isPlaying ? 'paused' : 'playing') : undefined}
    >
      <CachedImageView src={coverUrl} />
      <LoopingClip
        address={address}
        play={isPlaying}
        onReady={() => setState('paused')}
        onFail={() => setState('failed')}
      />
      <span className={styles.shade} />
      {state === 'preparing' && (
        <span className={styles.middle}>
          <Spinner />
        </span>
      )}
      {isReady && (
        <span className={styles.middle} data-hidden={isPlaying}>
          <span className={styles.playButton}>
            <Icon name="play_arrow" size={32} />
          </span>
        </span>
      )}
      <span className={styles.label}>{label}</span>
    </Tappable>
  )
}
