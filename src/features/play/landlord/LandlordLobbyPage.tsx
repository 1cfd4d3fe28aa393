/*
 * Lets the user choose opponents and start a match, continue an unfinished one, and look at recent
 * results. One lobby object provides the loaded home, the picked friends and whether a start is
 * running. The page derives the valid opponents, the number still missing and the button's label
 * from these in each render. Taps are handed back to the lobby, and its holders cause the next
 * render.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { ActionButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Painting } from '@/ui/painters/Painting'
import { FindFriendsButton, GameAvatar, type GameFriend, GameLobbyPage } from '../games'
import { CardTablePainter } from './CardTablePainter'
import styles from './LandlordLobbyPage.module.css'
import type { LandlordRecentMatch } from './landlordHome'
import { createLandlordLobby, findOpponents, OPPONENTS, TITLE } from './landlordLobby'

interface FriendTileProps {
  friend: GameFriend
  /** 1 or 2, or 0 if the friend isn't selected */
  order: number
  onTap: () => void
}

/**
 * The order is the friend's place among the opponents plus one. For a friend who isn't among them
 * `indexOf` returns -1, which becomes 0, so the tile shows no number and isn't pressed.
 */
const FriendTile = ({ friend, order, onTap }: FriendTileProps) => (
  <li>
    <button
      type="button"
      className={styles.friend}
      aria-pressed={order > 0}
      data-testid={`ddz-pick-${friend.agentId}`}
      onClick={onTap}
    >
      <GameAvatar friend={friend} size={46} />
      <span className={styles.words}>
        <strong>{friend.name}</strong>
        {friend.signature && <span>{friend.signature}</span>}
      </span>
      {order > 0 && <b>{order}</b>}
    </button>
  </li>
)

/**
 * Without a settled score, the row shows just the names and the time. A score of 12 appears as
 * "+12" and is marked as won, while a negative one already brings its own sign. A score of 0 gets
 * neither the plus nor the mark.
 */
const RecentRow = ({ match }: { match: LandlordRecentMatch }) => (
  <li className={styles.recent} data-testid="ddz-recent">
    <p>
      <strong>
        {match.seatOneName} · {match.seatTwoName}
      </strong>
      {match.updateTime}
    </p>
    {match.settledScore !== undefined && (
      <b data-won={match.settledScore > 0 ? '' : undefined}>
        {match.settledScore > 0 && '+'}
        {match.settledScore}
      </b>
    )}
  </li>
)

export default function LandlordLobbyPage() {
  const lobby = usePageHolder(createLandlordLobby)
  const picked = useHolder(lobby.picked)
  const isStarting = useHolder(lobby.isStarting)
  // Only the value is used here. The home itself is also handed to `GameLobbyPage`, together with
  // the text for a failure.
  const { value } = useHolder(lobby.home.state)
  // Before the home has loaded, there are no friends to compare the picks with, so they are taken
  // as they are. Afterwards the numbers, the label and the start button all rely on the result of
  // `findOpponents` rather than on the raw picks.
  const opponents = value ? findOpponents(value, picked) : picked
  // If two opponents are needed and one is chosen, `missing` is 1: the label asks for one more,
  // and the button gets no `onTap`. With both chosen it is 0, and the label names the price
  // instead.
  const missing = OPPONENTS - opponents.length
  // The price may be undefined at this point, but the label is shown only in the footer, which
  // waits for the value.
  const label = missing > 0 ? `还需选择 ${missing} 位对手` : `开始牌局 · ${value?.sessionCost} 能量`
  // The footer appears once the home has loaded and contains at least one friend. With too few
  // friends for a match, the list is followed by a text and a button for finding more.
  return (
    <GameLobbyPage
      home={lobby.home}
      title={TITLE}
      line="对手由 AI 扮演"
      backLabel="返回"
      accent="#ffc048"
      ground="#0a1912"
      backdrop={<Painting paint={CardTablePainter} inputs={undefined} className={styles.felt} />}
      failed={{ text: '加载失败' }}
      testId="ddz-lobby"
      footer={
        value &&
        value.friends.length > 0 && (
          <ActionButton
            label={label}
            busy={isStarting}
            className={styles.start}
            testId="ddz-start"
            onTap={missing > 0 ? undefined : () => void lobby.startOrContinue()}
          >
            <span>{label}</span>
          </ActionButton>
        )
      }
    >
      {({ active, friends, recent, sessionCost }) => (
        <>
          {active && (
            <Tappable className={styles.active} testId="ddz-continue" onTap={() => void lobby.openGame(active.id)}>
              <Icon name="style" size={24} />
              <strong>你有一局还没打完</strong>
              <span>继续</span>
            </Tappable>
          )}
          <section>
            <h2 className={styles.heading}>
              选两位对手
              <b data-full={missing === 0 ? '' : undefined}>
                {opponents.length}/{OPPONENTS}
              </b>
              <span>{sessionCost} 能量/局</span>
            </h2>
            <ul className={styles.list}>
              {friends.map((friend) => (
                <FriendTile
                  key={friend.agentId}
                  friend={friend}
                  order={opponents.indexOf(friend.agentId) + 1}
                  onTap={() => lobby.toggle(friend.agentId)}
                />
              ))}
            </ul>
            {friends.length < OPPONENTS && (
              <div className={styles.nobody}>
                <p>{friends.length === 0 ? '还没有可邀请的智能体\n先去微聊里加个好友吧' : '还差一位好友才能开局'}</p>
                <FindFriendsButton lobby={lobby} />
              </div>
            )}
          </section>
          {recent.length > 0 && (
            <section>
              <h2 className={styles.heading}>最近战绩</h2>
              <ul className={styles.list}>
                {recent.map((match) => (
                  <RecentRow key={match.id} match={match} />
                ))}
              </ul>
            </section>
          )}
        </>
      )}
    </GameLobbyPage>
  )
}
