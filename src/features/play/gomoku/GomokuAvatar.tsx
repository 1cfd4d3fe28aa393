/*
 * Draws a player's picture through the shared game avatar, with this game's letter color and a
 * faint default ring.
 */
import { GameAvatar } from '../games'

interface GomokuAvatarProps {
  player: { readonly name: string; readonly avatarUrl: string | undefined }
  size: number
  ring?: string
}

export const GomokuAvatar = ({ player, size, ring = 'rgb(255 255 255 / 16%)' }: GomokuAvatarProps) => (
  <GameAvatar friend={player} size={size} ring={ring} letterOn="#4b3a2a" />
)
