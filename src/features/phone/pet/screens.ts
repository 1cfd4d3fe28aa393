/*
 * Maps the pet's route to its page, loaded by dynamic import.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default { '/dezIVPet': lazyScreen(() => import('./PetPage')) } satisfies Screens
