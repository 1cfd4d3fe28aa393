import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { showToast } from '@/ui/feedback'

export const VIOLET = '#bd82f3'
export const CYAN = '#79d9ef'
export const AMBER = '#f4d58d'
export const CORAL = '#ff6b82'

/** The game's own kind of message. */
export const say = (text: string) => showToast(text, { place: 'centre' })

/** How much the others look at somebody. */
export const suspicionColor = (score: number): string => (score >= 60 ? CORAL : score >= 35 ? AMBER : CYAN)

interface CaseAvatarProps {
  /** nobody has a question mark */
  seat: { readonly name: string; readonly avatarUrl: string | undefined } | undefined
  size: number
}

export const CaseAvatar = ({ seat, size }: CaseAvatarProps) => (
  <AgentAvatar src={seat?.avatarUrl} name={seat?.name ?? '?'} size={size} color="#35313d" />
)
