/*
 * Shows the chosen agents as buttons that remove them, or a hint with the limit while there are
 * none. It reads the choice from the group object and changes it there, so the list and the
 * counters on the page follow.
 */
import { useHolder } from '@/core/holders'
import { Icon } from '@/ui/Icon'
import { MOST_MEMBERS } from '../group'
import { FriendTile } from './AgentRow'
import styles from './ChosenStrip.module.css'
import type { NewGroup } from './newGroup'

/** The chosen agents. A tap removes one. */
export function ChosenStrip({ group }: { group: NewGroup }) {
  // Holds ids only, which `chosenOf` turns into friends from the loaded list. The strip therefore
  // keeps the order of that list: tapping the second friend and then the first still shows the
  // first one first.
  const chosen = group.chosenOf(useHolder(group.chosenIds))
  if (chosen.length === 0)
    return (
      <p className={styles.hint}>
        <Icon name="info" size={21} color="#07c160" />
        请选择要加入群聊的智能体，最多可以选择 {MOST_MEMBERS} 个。
      </p>
    )
  return (
    <ul className={styles.strip}>
      {chosen.map((friend) => (
        <li key={friend.agentId}>
          <button
            type="button"
            className={styles.chip}
            aria-label={`移除${friend.name}`}
            onClick={() => group.toggle(friend.agentId)}
          >
            <span className={styles.picture}>
              <FriendTile friend={friend} size={42} radius={15} />
              <span className={styles.remove}>
                <Icon name="close" size={13} />
              </span>
            </span>
            <span className={styles.name}>{friend.name}</span>
          </button>
        </li>
      ))}
    </ul>
  )
}
