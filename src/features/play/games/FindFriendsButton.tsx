import { FIND_FRIENDS, findFriends } from '@/shared/findFriends'
import { SecondaryButton } from '@/ui/buttons'
import type { GameLobby } from './gameLobby'

/** For a lobby without friends who could be invited. */
export const FindFriendsButton = ({ lobby }: { lobby: Pick<GameLobby<unknown>, 'visit'> }) => (
  <SecondaryButton
    label={FIND_FRIENDS}
    icon="travel_explore"
    height={40}
    expand={false}
    onTap={() => void lobby.visit(findFriends)}
  />
)
