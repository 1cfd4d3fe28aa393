import { CachedImageView } from './CachedImageView'
import { LoopingClip } from './LoopingClip'
import styles from './videos.module.css'

interface ChatBackgroundProps {
  imageUrl: string
  videoUrl: string
  /** the chat page decides; switching it off keeps the clip for later */
  allowVideo: boolean
}

/** What lies behind a chat: the agent's picture and, once it is ready, the agent's video. */
export function ChatBackground({ imageUrl, videoUrl, allowVideo }: ChatBackgroundProps) {
  const address = videoUrl.trim()
  return (
    <div className={`${styles.ground} ${styles.chat}`}>
      <CachedImageView src={imageUrl} variant="medium" eager />
      {address && <LoopingClip key={address} address={address} cached play={allowVideo} shown={allowVideo} />}
    </div>
  )
}
