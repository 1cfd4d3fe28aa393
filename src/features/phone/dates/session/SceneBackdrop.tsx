/*
 * Layers a moving painting over the picture of a place, as decoration hidden from screen readers.
 * Keying the painting by place code mounts a new one when the place changes.
 */
import { Painting } from '@/ui/painters/Painting'
import { PlacePicture } from '../look/pieces'
import styles from './SceneBackdrop.module.css'
import { DatePlaceAmbiencePainter } from './scenePainter'

/**
 * Progress counts rounds and isn't wrapped here: an elapsed value of 4000 gives 0.5, and 12000
 * gives 1.5.
 */
const ROUND_MS = 8000

/** The animated picture of a place, darkened behind the text. */
export const SceneBackdrop = ({ placeCode }: { placeCode: string }) => (
  <div className={styles.scene} aria-hidden="true">
    <div className={styles.place}>
      <PlacePicture code={placeCode} eager />
    </div>
    <Painting
      key={placeCode}
      paint={DatePlaceAmbiencePainter}
      inputs={(elapsed) => ({ placeCode, progress: elapsed / ROUND_MS })}
    />
  </div>
)
