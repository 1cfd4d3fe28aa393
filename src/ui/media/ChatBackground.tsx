import { CachedImageView } from './CachedImageView'
import { LoopingClip } from './LoopingClip'
import styles from './videos.module.css'

interface ChatBackgroundProps {
  imageUrl: string
  videoUrl: string
  /** set by the chat page; false pauses the video but keeps it loaded */
  allowVideo: boolean
}

/** The background of a chat: the agent's picture and, once it has loaded, its video. */
export function ChatBackground({ imageUrl, videoUrl, allowVideo }: ChatBackgroundProps) {
  const address = videoUrl.trim()
  return (
    <div className={`${styles.ground} ${styles.chat}`}>
      <CachedImageView src={imageUrl} variant="medium" eager />
      {address && <LoopingClip key={address} address={address} cached play={allowVideo} shown={allowVideo} />}
    </div>
  )
}
