import { useState } from 'react'
import { Spinner } from '../Spinner'
import { LoopingClip } from './LoopingClip'
import styles from './videos.module.css'

/** An animated material that plays by itself and fills its container. */
export const LoopingMaterialVideo = ({ videoUrl }: { videoUrl: string }) => (
  <Material key={videoUrl} videoUrl={videoUrl} />
)

function Material({ videoUrl }: { videoUrl: string }) {
  const [isReady, setReady] = useState(false)
  return (
    <div className={styles.ground}>
      {!isReady && <Waiting />}
      <LoopingClip address={videoUrl} play onReady={() => setReady(true)} />
    </div>
  )
}

const Waiting = () => (
  <span className={styles.middle}>
    <Spinner />
  </span>
)
