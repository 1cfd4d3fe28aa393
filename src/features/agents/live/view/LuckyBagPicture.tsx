/*
 * Draws the bag's image as a square, with an empty `alt` because it is only decoration.
 */
import { assetUrl } from '@/ui/assetUrl'

export const LuckyBagPicture = ({ size }: { size: number }) => (
  <img src={assetUrl('assets/images/live/lucky-bag.webp')} width={size} height={size} alt="" draggable={false} />
)
