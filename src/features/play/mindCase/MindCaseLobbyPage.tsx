/*
 * Builds the lobby where the user starts a game, continues the running one or reopens a recent
 * one. A single lobby holder supplies the loaded home data and the starting flag, and taps go back
 * to it as startOrContinue or openGame. The shared lobby frame gets the home holder and calls the
 * child function with the loaded data, while the footer is built outside that function and works
 * from the active session alone. The cards and avatar rows keep no state.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { accentStyle } from '@/ui/accent'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { GameLobbyPage, GameRulesButton, LatestGames, LobbyCover, LobbyHeading, LobbyStartButton } from '../games'
import { CaseAvatar } from './caseLook'
import styles from './MindCaseLobbyPage.module.css'
import { isWin } from './mindCase'
import { type MindCasePlayer, type MindCaseSummary, phaseLabel } from './mindCaseHome'
import { createMindCaseLobby, LOBBY_PINK, LOBBY_TEAL, LOBBY_VIOLET } from './mindCaseLobby'

/**
 * The order matters, because the list numbers each step from its index: the first shows 01 and the
 * third 03. Titles serve as React keys, so they must differ from each other.
 */
const STEPS: readonly { icon: IconName; title: string; text: string; accent: string }[] = [
  { icon: 'psychology', title: '读记忆', text: '真假连自己也未知', accent: LOBBY_VIOLET },
  { icon: 'forum', title: '做心证', text: '质询与秘密交谈', accent: LOBBY_TEAL },
  { icon: 'how_to_vote', title: '锁答案', text: '最后统一揭票', accent: LOBBY_PINK },
]

/**
 * Draws an avatar for each player it is given and sets no limit itself. Callers cut the list
 * first: recent games pass up to three players, the active game up to four.
 */
const PlayerStack = ({ players, size }: { players: readonly MindCasePlayer[]; size: number }) => (
  <span className={styles.players}>
    {players.map((player, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two players may have the same name
      <span key={index}>
        <CaseAvatar seat={player} size={size} />
      </span>
    ))}
  </span>
)

/**
 * The last line of the card depends on whether a score exists. Without one, a game in round 2
 * shows "2/3 轮"; with one it shows the points, and a score of 0 still counts because the test is
 * against undefined.
 */
function RecentGameCard({ game, onTap }: { game: MindCaseSummary; onTap: () => void }) {
  // This alone picks the badge colour. The badge text tests for ABANDONED first, so an abandoned
  // game gets its own words whatever isWin says.
  const hasWon = isWin(game.winner)
  return (
    <Tappable className={styles.recent} testId={`case-${game.id}`} onTap={onTap}>
      <span className={styles.top}>
        <PlayerStack players={game.players.slice(0, 3)} size={30} />
        <span className={styles.badge} style={{ color: hasWon ? LOBBY_TEAL : LOBBY_PINK }}>
          {game.winner === 'ABANDONED' ? '已封存' : hasWon ? '心证成功' : '被记忆误导'}
        </span>
      </span>
      <strong>{game.title}</strong>
      <span>
        {game.category} · {game.score === undefined ? `${game.roundNo}/3 轮` : `${game.score} 分`}
      </span>
    </Tappable>
  )
}

/**
 * The footer button and the card in the content both lead into a running game, by different calls:
 * the button leaves the choice between starting and continuing to the lobby, whereas the card
 * opens the active session by its id.
 */
export default function MindCaseLobbyPage() {
  const lobby = usePageHolder(createMindCaseLobby)
  // Only feeds the busy look of the footer button; the cards for active and recent games don't
  // depend on it.
  const isStarting = useHolder(lobby.isStarting)
  // The value can be undefined, and the footer is built even then, hence the optional access
  // below.
  const { value } = useHolder(lobby.home.state)
  // Switches the footer's icon, label and accent together, and decides whether the card of the
  // running game appears. While it is undefined, the footer offers a new game.
  const active = value?.activeSession
  return (
    <GameLobbyPage
      home={lobby.home}
      title="谁是卧底 · zod"
      line="共同经历里，藏着一段不属于今夜的记忆"
      backLabel="返回游戏中心"
      accent={LOBBY_VIOLET}
      ground="linear-gradient(#1d1826, #121117 60%)"
      failed={{ text: 'zod大厅暂时无法打开' }}
      actions={<GameRulesButton kind="undercover" />}
      testId="case-lobby"
      footer={
        <LobbyStartButton
          icon={active ? 'play_arrow' : 'group_add'}
          label={active ? '继续当前对局' : '选择玩家并开局'}
          accent={active ? LOBBY_TEAL : LOBBY_PINK}
          busy={isStarting}
          testId="case-start"
          onTap={() => void lobby.startOrContinue()}
        />
      }
    >
      {({ standardCost, recentSessions }) => (
        <>
          <LobbyCover picture="assets/images/games/undercover_mind_case_v2.webp" height={300} className={styles.cover}>
            <p className={styles.chips}>
              <span>4-6 人</span>
              <span className={styles.price}>
                <Icon name="bolt" size={14} />
                {standardCost} 能量 / 局
              </span>
            </p>
            <h2>没有人知道自己的身份</h2>
            <p>陈述回忆、当面追问、秘密结盟。完整经历三轮后，再锁定记忆错位的人。</p>
          </LobbyCover>
          {active && (
            <Tappable className={styles.active} testId="case-active" onTap={() => void lobby.openGame(active.id)}>
              <PlayerStack players={active.players.slice(0, 4)} size={36} />
              <span className={styles.stage}>
                正在进行
                <strong>
                  第 {active.roundNo} 轮 · {phaseLabel(active.phase)}
                </strong>
              </span>
              <Icon name="chevron_right" size={22} />
            </Tappable>
          )}
          <section>
            <LobbyHeading title="对局流程" />
            <ol className={styles.steps}>
              {STEPS.map(({ icon, title, text, accent }, index) => (
                <li key={title} style={accentStyle(accent)}>
                  <span>
                    <Icon name={icon} size={19} />0{index + 1}
                  </span>
                  <strong>{title}</strong>
                  {text}
                </li>
              ))}
            </ol>
            <p className={styles.note}>完整体验三轮，开局固定扣除 {standardCost} 能量；中途离开后继续不会重复扣费。</p>
          </section>
          <LatestGames title="最近对局" games={recentSessions}>
            {(game) => <RecentGameCard key={game.id} game={game} onTap={() => void lobby.openGame(game.id)} />}
          </LatestGames>
        </>
      )}
    </GameLobbyPage>
  )
}
