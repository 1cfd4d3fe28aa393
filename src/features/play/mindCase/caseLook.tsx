import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { showToast } from '@/ui/feedback'

export const VIOLET = '#bd82f3'
export const CYAN = '#79d9ef'
export const AMBER = '#f4d58d'
export const CORAL = '#ff6b82'

/** Shows a message in the game's style. */
export const say = (text: string) => showToast(text, { place: 'centre' })

export const suspicionColor = (score: number): string => (score >= 60 ? CORAL : score >= 35 ? AMBER : CYAN)

interface CaseAvatarProps {
  /** a question mark is shown if this is undefined */
  seat: { readonly name: string; readonly avatarUrl: string | undefined } | undefined
  size: number
}

export const CaseAvatar = ({ seat, size }: CaseAvatarProps) => (
  <AgentAvatar src={seat?.avatarUrl} name={seat?.name ?? '?'} size={size} color="#35313d" />
)
