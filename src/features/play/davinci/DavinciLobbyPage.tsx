/*
 * Builds the lobby of the game from the home data that GameLobbyPage hands to its child function.
 * From top to bottom it shows the cover with the start button, a shortcut to the running match if
 * there is one, and the recent matches. The components here keep no state of their own: taps go to
 * the lobby holder, which starts or opens a match, and its isStarting flag comes back to the cover
 * as the busy look of the button.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { ActionButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { GameAvatar, GameLobbyPage, GameRulesButton, LobbyCover } from '../games'
import { CodeLobbyBackdropPainter } from './CodeBackdrop'
import styles from './DavinciLobbyPage.module.css'
import type { DavinciHome, DavinciRecentMatch } from './davinciHome'
import { createDavinciLobby } from './davinciLobby'
import { AMBER, GREY, RED, TEAL } from './stageCards'

/**
 * Only statuses of ended matches are listed. RecentMatchRow treats a status without an entry as a
 * match that is still running, so a new kind of ending needs an entry here.
 */
const OUTCOMES: Readonly<Record<string, readonly [label: string, color: string]>> = {
  USER_WON: ['破译成功', TEAL],
  AGENT_WON: ['密码失守', RED],
  USER_RESIGNED: ['已结束', GREY],
}

/**
 * Turns the agent's two fields into the shape that GameAvatar takes. The shortcut to the active
 * match uses it as well as the rows of recent matches.
 */
const playerOf = ({ agentName, agentAvatarUrl }: DavinciRecentMatch) => ({ name: agentName, avatarUrl: agentAvatarUrl })

interface HeroCardProps {
  home: DavinciHome
  isStarting: boolean
  onStart: () => void
}

/**
 * The active match only changes the wording here. Both labels lead to the same onStart, so the
 * choice between starting and continuing is left to the lobby holder.
 */
function HeroCard({ home, isStarting, onStart }: HeroCardProps) {
  const label = home.activeMatch ? '继续当前密局' : '邀请好友进入密局'
  return (
    <LobbyCover picture="assets/images/games/davinci_code_cover.webp" height={360} className={styles.hero}>
      <div className={styles.chips}>
        <span className={styles.fair}>公平推理</span>
        <span className={styles.cost}>
          <Icon name="bolt" size={14} />
          每局 {home.standardCost} 能量
        </span>
      </div>
      <h2>解开他的暗牌</h2>
      <p>
        猜中可以追击，猜错就会暴露自己的新牌。
        <br />
        AI只依据公开线索推理，不会看见你的底牌。
      </p>
      <ActionButton label={label} busy={isStarting} className={styles.start} testId="davinci-start" onTap={onStart}>
        <span>{label}</span>
      </ActionButton>
    </LobbyCover>
  )
}

function RecentMatchRow({ match, onTap }: { match: DavinciRecentMatch; onTap: () => void }) {
  // USER_RESIGNED gives "已结束" in grey, for example, while ACTIVE has no entry and falls back to
  // "进行中" in amber.
  const [label, color] = OUTCOMES[match.status] ?? ['进行中', AMBER]
  return (
    <li>
      <Tappable className={styles.recent} testId={`davinci-${match.id}`} onTap={onTap}>
        <GameAvatar friend={playerOf(match)} size={38} />
        <strong>{match.agentName}</strong>
        <span style={{ color }}>{label}</span>
        <Icon name="chevron_right" size={18} color="var(--text-dim)" />
      </Tappable>
    </li>
  )
}

export default function DavinciLobbyPage() {
  // The holder belongs to the page, and GameLobbyPage receives its home separately. A change of
  // isStarting therefore renders this page again without touching the home data.
  const lobby = usePageHolder(createDavinciLobby)
  const isStarting = useHolder(lobby.isStarting)
  return (
    <GameLobbyPage
      home={lobby.home}
      title="达芬奇密码"
      line="颜色、顺序与判断组成的双人密战"
      backLabel="返回游戏中心"
      accent={TEAL}
      ground="linear-gradient(#121b1d, #0b0f10 70%)"
      backdrop={<CodeLobbyBackdropPainter />}
      failed={{ text: '达芬奇密码大厅暂时无法打开', retryLabel: '重新连接' }}
      actions={<GameRulesButton kind="davinci" />}
      testId="davinci-lobby"
    >
      {(home) => (
        <>
          <HeroCard home={home} isStarting={isStarting} onStart={() => void lobby.startOrContinue()} />
          {home.activeMatch && (
            <Tappable
              className={styles.active}
              testId="davinci-active"
              onTap={() => void lobby.openGame(home.activeMatch?.id ?? '')}
            >
              <GameAvatar friend={playerOf(home.activeMatch)} size={48} />
              <span className={styles.match}>
                <strong>与 {home.activeMatch.agentName} 的密局</strong>
                <span>第 {home.activeMatch.roundNo} 轮 · 对局仍在进行</span>
              </span>
              <Icon name="arrow_forward" size={22} color="var(--accent)" />
            </Tappable>
          )}
          <section>
            <h2 className={styles.heading}>
              最近密局
              <span className={styles.count}>{home.recentMatches.length} 局</span>
            </h2>
            {home.recentMatches.length === 0 && <p className={styles.none}>第一局会留在这里，随时回来复盘</p>}
            <ul className={styles.recents}>
              {home.recentMatches.map((match) => (
                <RecentMatchRow key={match.id} match={match} onTap={() => void lobby.openGame(match.id)} />
              ))}
            </ul>
          </section>
        </>
      )}
    </GameLobbyPage>
  )
}
