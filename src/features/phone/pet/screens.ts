import { later, type Screens } from '@/core/router'

export default { '/dezIVPet': later(() => import('./PetPage')) } satisfies Screens
