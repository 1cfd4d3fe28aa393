/*
 * Shows the kitten's picture with idle and hop motions, and lays the worn items over it once there
 * is a pet.
 */
import { assetUrl } from '@/ui/assetUrl'
import { PetHop, PetIdleMotion } from '@/ui/decorations/PetMotion'
import styles from './PetFigure.module.css'
import { PetOutfit } from './PetOutfit'
import type { Pet } from './petState'

interface PetFigureProps {
  /** Undefined until the pet is loaded and adopted. */
  pet?: Pet
  /** The pet hops whenever this changes. */
  hops?: number
}

/**
 * Either number changes the key. The space keeps pairs apart: 1 and 12 give "1 12", 11 and 2 give
 * "11 2".
 */
export const PetFigure = ({ pet, hops = 0 }: PetFigureProps) => (
  <div className={styles.figure}>
    <PetIdleMotion>
      <PetHop hopKey={`${hops} ${pet?.level}`}>
        <div className={styles.kitten}>
          <img src={assetUrl('assets/images/pet/sim-pet-vorirav-idle-v1.png')} alt="Shared pet" draggable={false} />
          {pet && <PetOutfit pet={pet} />}
        </div>
      </PetHop>
    </PetIdleMotion>
  </div>
)
