import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { describeRefusal, type FriendRequest, OUTCOMES } from '../requests/friendRequest'
import styles from './RequestNote.module.css'

/** The state of the user's friend request to this agent. A tap opens the list of all requests. */
export const RequestNote = ({ request }: { request: FriendRequest }) => (
  <Tappable className={styles.note} onTap={() => void router.push('/dezIVVerifyMessages')} testId="profile-request">
    <Icon name={request.state === 'waiting' ? 'schedule' : 'error_outline'} size={16} />
    <span>{request.refusal ? describeRefusal(request) : OUTCOMES[request.state]}</span>
    <Icon name="chevron_right" size={16} />
  </Tappable>
)
