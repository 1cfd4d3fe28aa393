import { AgentAvatar } from '@/shared/avatars/AgentAvatar'

/** What the user wears in one chat; a person where that is the picture of the account. */
export const UserAvatar = ({ src, size }: { src: string | undefined; size: number }) => (
  <AgentAvatar src={src} name="" size={size} color="#8b7cf6" icon="person" />
)
