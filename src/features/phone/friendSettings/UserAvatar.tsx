import { AgentAvatar } from '@/shared/avatars/AgentAvatar'

/** The user's avatar in one chat. An icon stands for the account's avatar. */
export const UserAvatar = ({ src, size }: { src: string | undefined; size: number }) => (
  <AgentAvatar src={src} name="" size={size} color="#8b7cf6" icon="person" />
)
