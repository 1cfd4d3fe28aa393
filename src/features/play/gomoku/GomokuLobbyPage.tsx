/*
 * Builds the lobby of the game: an intro, a strip of open matches and the list of friends to play
 * with. One lobby object made for the page holds the data and the actions. The page frame receives
 * its home holder and calls the function given as its child with the home data. Cards and rows
 * keep no state of their own; they report taps, which go back to the lobby with the id of a match
 * or of an agent.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { ActionButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Painting } from '@/ui/painters/Painting'
import { EmptyStateView } from '@/ui/states'
import { FindFriendsButton, GameHeaderButton, GameLobbyPage, GameRulesButton, LobbyStrip } from '../games'
import { GomokuAvatar } from './GomokuAvatar'
import { GomokuIconPainter } from './GomokuIconPainter'
import styles from './GomokuLobbyPage.module.css'
import { describeRecord, findOpenMatch, type GomokuFriend, type GomokuSummary, hasPlayed } from './gomokuHome'
import { createGomokuLobby } from './gomokuLobby'
import { GOMOKU_ACCENT } from './gomokuPlay'

/**
 * The span sets the size of the painting, and the painter takes no inputs.
 */
const Emblem = ({ size }: { size: number }) => (
  <span className={styles.emblem} style={{ width: size, height: size }}>
    <Painting paint={GomokuIconPainter} inputs={undefined} />
  </span>
)

/**
 * A match that still waits for an answer gets its own ring color and text instead of the move
 * count. The data attribute is an empty string when it applies and undefined when it doesn't,
 * because React leaves out an attribute that is undefined but keeps an empty one.
 */
function OpenMatchCard({ match, onTap }: { match: GomokuSummary; onTap: () => void }) {
  // A match with another status is presented as one that can be continued.
  const isWaiting = match.status === 'INVITED'
  return (
    <Tappable className={styles.open} testId={`open-${match.agentId}`} onTap={onTap}>
      <GomokuAvatar player={match} size={46} ring={isWaiting ? '#d97757' : GOMOKU_ACCENT} />
      <span className={styles.words}>
        <strong>{match.name}</strong>
        <span data-waiting={isWaiting ? '' : undefined}>
          {isWaiting ? '等待回应' : `第 ${match.moveCount} 手 · 继续对局`}
        </span>
      </span>
      <Icon name="chevron_right" size={20} />
    </Tappable>
  )
}

interface FriendRowProps {
  friend: GomokuFriend
  /**
   * When set, the row offers to continue this match. Otherwise it offers an invitation.
   */
  openMatch: GomokuSummary | undefined
  /**
   * Shows the spinner on this row's button.
   */
  isInvited: boolean
  onTap: () => void
}

/**
 * The large area and the button share one handler, so they can't lead to different places. An
 * empty signature is replaced by the default line as well as a missing one, because the fallback
 * uses || and not ??.
 */
function FriendRow({ friend, openMatch, isInvited, onTap }: FriendRowProps) {
  // Used as the button's text and, joined with the friend's name, as the label of the large area,
  // so that the rows can be told apart by a screen reader.
  const label = openMatch ? '继续' : '邀请'
  return (
    <li className={styles.friend}>
      <Tappable className={styles.who} label={`${label}${friend.name}`} onTap={onTap}>
        <GomokuAvatar player={friend} size={52} />
        <span className={styles.words}>
          <strong>{friend.name}</strong>
          <span>{friend.signature || '愿意陪你下一局'}</span>
          <span className={hasPlayed(friend) ? styles.record : styles.noRecord}>
            {describeRecord(friend, openMatch)}
          </span>
        </span>
      </Tappable>
      <ActionButton
        label={label}
        busy={isInvited}
        spinnerSize={15}
        className={openMatch ? styles.goOn : styles.invite}
        testId={`play-${friend.agentId}`}
        onTap={onTap}
      >
        <Icon name={openMatch ? 'play_arrow' : 'add'} size={16} />
        {label}
      </ActionButton>
    </li>
  )
}

/**
 * The strip of open matches is left out when there are none, while the friends section stays and
 * shows an empty state with a way to find friends. A friend with an open match appears in both
 * places: the card opens it by match id, and the row goes through play with the agent id. Both
 * read the same home data, so a refresh updates them together.
 */
export default function GomokuLobbyPage() {
  const lobby = usePageHolder(createGomokuLobby)
  // Holds one agent id at a time, so at most one friend's row shows the spinner.
  const invited = useHolder(lobby.invited)
  return (
    <GameLobbyPage
      home={lobby.home}
      title="游戏中心"
      line="和你的好友，认真下一局"
      backLabel="返回微聊"
      accent={GOMOKU_ACCENT}
      ground="linear-gradient(#231a2c, #17120f 60%)"
      failed={{ text: '游戏中心暂时打不开' }}
      loading={
        <p className={styles.loading}>
          <Emblem size={76} />
          正在整理棋局
        </p>
      }
      actions={
        <>
          <GameRulesButton kind="gomoku" />
          <GameHeaderButton icon="refresh" label="刷新游戏中心" onTap={() => void lobby.home.refresh()} />
        </>
      }
      testId="gomoku-lobby"
    >
      {(home) => (
        <>
          <section className={styles.intro}>
            <Emblem size={82} />
            <div>
              <h2>五子棋</h2>
              <p>
                <span>棋盘上的每一步，</span>
                <span>都会被记住。</span>
                <br />
                <span>关键时刻，</span>
                <span>听听他会说什么。</span>
              </p>
            </div>
          </section>
          {home.openMatches.length > 0 && (
            <section>
              <h2 className={styles.heading}>正在继续</h2>
              <LobbyStrip>
                {home.openMatches.map((match) => (
                  <OpenMatchCard key={match.id} match={match} onTap={() => void lobby.openMatch(match.id)} />
                ))}
              </LobbyStrip>
            </section>
          )}
          <section>
            <h2 className={styles.heading}>
              选择对手
              <span>{home.friends.length} 位好友</span>
            </h2>
            {home.friends.length === 0 && (
              <EmptyStateView
                compact
                icon="group_add"
                title="还没有可以对局的好友"
                message="先在澜汀微聊里建立连接，再回来邀请他下一局。"
              >
                <FindFriendsButton lobby={lobby} />
              </EmptyStateView>
            )}
            <ul className={styles.friends}>
              {home.friends.map((friend) => (
                <FriendRow
                  key={friend.agentId}
                  friend={friend}
                  openMatch={findOpenMatch(home, friend.agentId)}
                  isInvited={invited === friend.agentId}
                  onTap={() => void lobby.play(friend.agentId)}
                />
              ))}
            </ul>
          </section>
        </>
      )}
    </GameLobbyPage>
  )
}
