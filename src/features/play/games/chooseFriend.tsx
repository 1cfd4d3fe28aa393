/*
 * Lets the user pick one friend from a list in a sheet, which can be searched on request.
 * `chooseFriend` opens the sheet and returns its result; the view inside keeps the query, filters
 * the friends again whenever it renders, and closes the sheet with the tapped friend.
 */
import { type ReactNode, useState } from 'react'
import { IconButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './chooseFriend.module.css'
import { FriendSearchField } from './FriendSearchField'
import { GameAvatar } from './GameAvatar'
import { showGameSheet } from './GameSheet'
import { type GameFriend, searchFriends } from './gameFriend'

/**
 * `F` keeps the caller's own type of friend, so `mark` and the returned friend have its additional
 * fields without a cast.
 */
interface FriendChoice<F extends GameFriend> {
  readonly friends: readonly F[]
  readonly title: string
  readonly line?: string
  /** shown for friends without a signature */
  readonly silent: string
  readonly accent: string
  readonly heightShare: number
  /**
   * Without the search field the query stays empty, which matches every friend, so the whole list
   * is shown.
   */
  readonly hasSearch?: boolean
  /** shown after a friend's name */
  readonly mark?: (friend: F) => ReactNode
}

function FriendSheet<F extends GameFriend>(props: FriendChoice<F> & { close: (friend?: F) => void }) {
  const { friends, title, line, silent, hasSearch, mark, close } = props
  const [query, setQuery] = useState('')
  // Derived from the query instead of being stored, so it can't go out of step with the input.
  // Case and outer spaces don't matter: " AN " finds "Anna". If nothing is left, or `friends` was
  // empty from the start, the list shows its line for no matches.
  const shown = searchFriends(friends, query)
  return (
    <>
      <header className={styles.header} data-sheet-handle>
        <div>
          <h2>{title}</h2>
          {line && <p>{line}</p>}
        </div>
        <IconButton icon="close" label="关闭" size={22} onTap={close} />
      </header>
      {hasSearch && <FriendSearchField value={query} onChange={setQuery} />}
      <ul className={styles.list} data-searched={hasSearch ? '' : undefined}>
        {shown.map((friend) => (
          <li key={friend.agentId}>
            <Tappable className={styles.row} testId={`choose-${friend.agentId}`} onTap={() => close(friend)}>
              <GameAvatar friend={friend} size={48} />
              <span className={styles.words}>
                <strong>
                  <span>{friend.name}</span>
                  {mark?.(friend)}
                </strong>
                <span>{friend.signature || silent}</span>
              </span>
              <Icon name="chevron_right" size={20} color="var(--text-dim)" />
            </Tappable>
          </li>
        ))}
        {shown.length === 0 && <li className={styles.nobody}>没有找到匹配的好友</li>}
      </ul>
    </>
  )
}

/**
 * Resolves to undefined if the sheet ends without a chosen friend, so callers must handle that
 * case before they start a game.
 */
export const chooseFriend = <F extends GameFriend>(choice: FriendChoice<F>): Promise<F | undefined> =>
  showGameSheet<F>(({ close }) => <FriendSheet {...choice} close={close} />, {
    accent: choice.accent,
    heightShare: choice.heightShare,
    testId: 'choose-friend',
  })
