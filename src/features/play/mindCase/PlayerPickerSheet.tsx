/*
 * Lets the user pick agent friends for a new game within the limits given by the home data. The
 * component keeps just the search text and the set of chosen ids, and derives the visible list,
 * the missing count and the button label from them on each render. Confirming filters the full
 * friend list by those ids and resolves the sheet's promise with the result.
 */
import { useState } from 'react'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { FriendSearchField, type GameFriend, searchFriends, showGameSheet } from '../games'
import { CaseAvatar, say } from './caseLook'
import type { MindCaseHome } from './mindCaseHome'
import styles from './PlayerPickerSheet.module.css'

type PickerInputs = Pick<MindCaseHome, 'friends' | 'minAgents' | 'maxAgents'>

/**
 * The confirm button has no handler until enough friends are chosen. The result follows the order
 * of the friends list, not the order of tapping.
 */
function PlayerPicker(props: PickerInputs & { close: (friends: readonly GameFriend[]) => void }) {
  const { friends, minAgents, maxAgents, close } = props
  const [query, setQuery] = useState('')
  // Ids are kept apart from the search, so filtering the list doesn't touch the choice.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set())
  const shown = searchFriends(friends, query)
  // Goes negative above the minimum: with a minimum of 3 and 5 chosen it is -2. Tests therefore
  // use "> 0" and not "not zero".
  const missing = minAgents - chosen.size

  function toggle({ agentId }: GameFriend) {
    // The limit blocks additions only, so a chosen friend can still be removed when the selection
    // is full.
    if (!chosen.has(agentId) && chosen.size >= maxAgents) return say(`最多选择 ${maxAgents} 位智能体好友`)
    // React compares by reference, so changing the old set in place would not cause a render.
    const next = new Set(chosen)
    // delete returns false when the id wasn't in the set, and only then is it added; one line
    // covers both directions.
    if (!next.delete(agentId)) next.add(agentId)
    setChosen(next)
  }
  // The count adds 1 for the user, who joins automatically: 4 chosen friends give "5 人".
  const confirmLabel = missing > 0 ? `还需选择 ${missing} 位` : `确认阵容 · ${chosen.size + 1} 人`
  return (
    <>
      <header className={styles.header}>
        <div>
          <h2>选择参与玩家</h2>
          <p>玩家本人会自动加入，无需选择</p>
        </div>
        <span data-enough={missing > 0 ? undefined : ''}>
          {chosen.size} / {maxAgents}
        </span>
      </header>
      <FriendSearchField value={query} onChange={setQuery} />
      <ul className={styles.friends}>
        {shown.map((friend) => {
          const isChosen = chosen.has(friend.agentId)
          return (
            <li key={friend.agentId}>
              <button
                type="button"
                aria-pressed={isChosen}
                data-testid={`pick-${friend.agentId}`}
                onClick={() => toggle(friend)}
              >
                <CaseAvatar seat={friend} size={44} />
                <span className={styles.words}>
                  <strong>{friend.name}</strong>
                  <span>{friend.signature || '已建立连接'}</span>
                </span>
                <i>{isChosen && <Icon name="check" size={16} />}</i>
              </button>
            </li>
          )
        })}
        {shown.length === 0 && <li className={styles.nobody}>没有找到匹配的好友</li>}
      </ul>
      <ActionButton
        label={confirmLabel}
        className={styles.confirm}
        testId="pick-confirm"
        onTap={missing > 0 ? undefined : () => close(friends.filter(({ agentId }) => chosen.has(agentId)))}
      >
        {confirmLabel}
      </ActionButton>
    </>
  )
}

/** Lets the user choose the other players. Selected friends stay selected when a search hides them. */
export const choosePlayers = (inputs: PickerInputs): Promise<readonly GameFriend[] | undefined> =>
  showGameSheet<readonly GameFriend[]>(({ close }) => <PlayerPicker {...inputs} close={close} />, {
    accent: '#b871e8',
    heightShare: 0.9,
    testId: 'pick-players',
  })
