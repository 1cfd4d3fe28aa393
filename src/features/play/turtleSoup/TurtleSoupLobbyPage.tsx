/*
 * Shows the lobby, where the user continues an open game or picks a story and starts a new one.
 * All data and actions come from one lobby object: its holders say what is loaded, chosen or
 * starting, and the taps call its methods. An active session changes the page in several places:
 * its card replaces the list of stories, and the start button gets another icon, label and colour.
 * Recent games stay visible in both cases.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { accentStyle } from '@/ui/accent'
import { Icon, type IconName } from '@/ui/Icon'
import {
  GameHeaderButton,
  GameLobbyPage,
  GameRulesButton,
  LatestGames,
  LobbyCover,
  LobbyHeading,
  LobbyStartButton,
  LobbyStrip,
} from '../games'
import { ActiveSessionCard, PuzzleCard, RecentSessionCard } from './lobbyCards'
import { AMBER, CORAL, COVER, GREEN } from './soupLook'
import styles from './TurtleSoupLobbyPage.module.css'
import { createTurtleSoupLobby } from './turtleSoupLobby'

interface QuotaTileProps {
  icon: IconName
  value: number
  unit: string
  color: string
}

/**
 * The colour is set on the list item through `accentStyle`, so the tile's style sheet can use it
 * for the parts inside.
 */
const QuotaTile = ({ icon, value, unit, color }: QuotaTileProps) => (
  <li style={accentStyle(color)}>
    <Icon name={icon} size={20} />
    <p>
      <strong>{value}</strong>
      {unit}
    </p>
  </li>
)

export default function TurtleSoupLobbyPage() {
  // The holder is created once for the page. The chosen story and the running start live there, so
  // they survive each new render.
  const lobby = usePageHolder(createTurtleSoupLobby)
  // Marks the start button as busy. The same flag serves both of the button's uses, continuing and
  // starting.
  const isStarting = useHolder(lobby.isStarting)
  // May be undefined. Then no card matches `chosen?.key` and none is marked, yet the page still
  // renders.
  const chosen = useHolder(lobby.puzzle)
  const { value } = useHolder(lobby.home.state)
  // Read here, outside the content function, because the footer needs it too. Before the home has
  // loaded, `value` is undefined, so the button has the wording for a new game. Its tap calls
  // `startOrContinue` in either case, which leaves the decision to the lobby and not to the label.
  // Stories are listed only when there is no active session and at least one story, so an empty
  // section never appears.
  const active = value?.activeSession
  return (
    <GameLobbyPage
      home={lobby.home}
      title="海龟汤"
      line="横向思考 · 还原真相"
      backLabel="返回游戏中心"
      accent={GREEN}
      ground="linear-gradient(#10201f, #0b1112 60%)"
      failed={{ text: '海龟汤大厅暂时无法打开', retryLabel: '重新加载' }}
      actions={
        <>
          <GameRulesButton kind="turtleSoup" />
          <GameHeaderButton icon="refresh" label="刷新大厅" onTap={() => void lobby.home.refresh()} />
        </>
      }
      testId="soup-lobby"
      footer={
        <LobbyStartButton
          icon={active ? 'play_arrow' : 'group_add'}
          label={active ? '继续当前汤局' : '选择好友，开启汤局'}
          accent={active ? GREEN : CORAL}
          busy={isStarting}
          testId="soup-start"
          onTap={() => void lobby.startOrContinue()}
        />
      }
    >
      {({ puzzles, recentSessions, standardCost, maxQuestions }) => (
        <>
          <LobbyCover picture={COVER} height={310} className={styles.hero}>
            <p className={styles.price}>
              <strong>{standardCost} 能量</strong>
              完整一局
            </p>
            <h2>{'今晚的汤面，\n藏着什么？'}</h2>
            <p>他只回答：是、不是、无关，或者部分正确。</p>
          </LobbyCover>
          {active && <ActiveSessionCard session={active} onTap={() => void lobby.openGame(active.id)} />}
          {!active && puzzles.length > 0 && (
            <section>
              <LobbyHeading accent={CORAL} title="选择汤面" note={`${puzzles.length} 份`} />
              <p className={styles.note}>左右滑动查看题库，开局后汤底才会交给主持人。</p>
              <LobbyStrip>
                {puzzles.map((puzzle, place) => (
                  <PuzzleCard
                    key={puzzle.key}
                    puzzle={puzzle}
                    place={place}
                    isChosen={puzzle.key === chosen?.key}
                    onTap={() => lobby.pickPuzzle(puzzle.key)}
                  />
                ))}
              </LobbyStrip>
            </section>
          )}
          <section>
            <LobbyHeading accent={CORAL} title="本局额度" />
            <ul className={styles.quotas}>
              <QuotaTile icon="forum" value={maxQuestions} unit="次提问" color={GREEN} />
              <QuotaTile icon="lightbulb" value={3} unit="条提示" color={AMBER} />
              <QuotaTile icon="psychology" value={3} unit="次猜谜" color={CORAL} />
            </ul>
            <p className={styles.note}>开局后一次结算，中途退出可继续，不会重复扣费。</p>
          </section>
          <LatestGames title="最近汤局" accent={CORAL} games={recentSessions}>
            {(session) => (
              <RecentSessionCard key={session.id} session={session} onTap={() => void lobby.openGame(session.id)} />
            )}
          </LatestGames>
        </>
      )}
    </GameLobbyPage>
  )
}
