/*
 * Draws the bar below the talk, which has three forms. While the game is judging, a status line
 * replaces everything; otherwise an active session gets the composer and a finished one gets
 * buttons for the lobby and the result. The components keep no state of their own: they read the
 * game's holders and the latest session, and pass each tap back to the game.
 */
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { TalkInput } from '@/shared/talk/TalkInput'
import { accentStyle } from '@/ui/accent'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './SoupDock.module.css'
import { AMBER, CORAL, GREEN } from './soupLook'
import { writeTruth } from './soupSheets'
import { hasPendingTurn, isSessionActive, isSessionSolved, type TurtleSoupSession } from './turtleSoup'
import { LONGEST_QUESTION, type TurtleSoupGame } from './turtleSoupGame'

interface DockProps {
  session: TurtleSoupSession
  game: TurtleSoupGame
}

interface ActionChipProps {
  icon: IconName
  label: string
  color: string
  /** undefined while the button is disabled */
  onTap?: () => void
}

const ActionChip = ({ icon, label, color, onTap }: ActionChipProps) => (
  <ActionButton label={label} title={label} className={styles.chip} style={accentStyle(color)} onTap={onTap}>
    <Icon name={icon} size={17} />
    {label}
  </ActionButton>
)

/**
 * The draft is the game's `question`, not local state, so it doesn't depend on this component,
 * which is unmounted while `isJudging` is true.
 */
function Composer({ session, game }: DockProps) {
  const isAsking = useHolder(game.asked) !== undefined
  const isIntroDone = useHolder(game.isIntroDone)
  const questionCount = useHolder(game.questionCount)
  const { maxQuestions, hintCount, maxHints } = session
  // Both checks are needed: `asked` is the question held by the game itself, while a pending turn
  // is one that the session already contains, for example after the page was opened again.
  const isWaiting = isAsking || hasPendingTurn(session)
  // At 20 of 20 questions the field is disabled and its hint asks for the truth instead. The
  // button for the truth doesn't depend on this count, so the user can still finish the game.
  const hasQuestions = questionCount < maxQuestions
  const hasHints = hintCount < maxHints
  const canAsk = isIntroDone && hasQuestions && !isWaiting
  // The send key calls this directly, so the waiting check can't be left to the button alone.
  function ask() {
    if (isWaiting) return
    // Taking the focus away closes the on-screen keyboard on a phone. `activeElement` may be null
    // or an element of another kind, hence the test before `blur`.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    void game.ask()
  }
  return (
    <footer className={styles.dock}>
      <div className={styles.chips}>
        <ActionChip
          icon="lightbulb"
          label={isWaiting ? '主持人正在判断' : hasHints ? '获取提示' : '提示已用完'}
          color={AMBER}
          onTap={!isWaiting && hasHints ? () => void game.takeHint() : undefined}
        />
        <ActionChip
          icon="psychology"
          label="提交真相"
          color={CORAL}
          onTap={isWaiting ? undefined : () => void game.solve(writeTruth)}
        />
        <span>
          {questionCount} / {maxQuestions} 问
        </span>
      </div>
      <TalkInput
        text={game.question}
        hint={hasQuestions ? '问一个能用“是”或“不是”回答的问题' : '提问已用完，请提交真相'}
        label="提问"
        maxLength={LONGEST_QUESTION}
        maxLines={4}
        disabled={!hasQuestions}
        onSendKey={ask}
        className={styles.composer}
        fieldClassName={styles.field}
        testId="soup-question"
      >
        <ActionButton
          label="发送问题"
          title="发送问题"
          className={styles.send}
          busy={isWaiting}
          testId="soup-ask"
          onTap={canAsk ? ask : undefined}
        >
          <Icon name="arrow_upward" size={22} />
        </ActionButton>
      </TalkInput>
    </footer>
  )
}

function FinishedBar({ session, game }: DockProps) {
  const isSolved = isSessionSolved(session)
  return (
    <footer className={`${styles.dock} ${styles.finished}`} style={accentStyle(isSolved ? GREEN : AMBER)}>
      <ActionButton label="返回大厅" onTap={() => void router.back()}>
        <Icon name="arrow_back" size={19} />
        返回大厅
      </ActionButton>
      <ActionButton label="查看结算" testId="soup-result" onTap={game.showResult}>
        <Icon name={isSolved ? 'verified' : 'menu_book'} size={19} />
        查看结算
      </ActionButton>
    </footer>
  )
}

export function SoupDock({ session, game }: DockProps) {
  const isJudging = useHolder(game.isJudging)
  // This comes before the check of the status, so the status line shows whether or not the session
  // is still active.
  if (isJudging)
    return (
      <footer className={`${styles.dock} ${styles.judging}`} role="status">
        <Spinner size={20} />
        <span>{session.agentName}正在判断这条线索</span>
      </footer>
    )
  return isSessionActive(session) ? (
    <Composer session={session} game={game} />
  ) : (
    <FinishedBar session={session} game={game} />
  )
}
