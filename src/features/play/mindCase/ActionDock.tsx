/*
 * Shows the prompt of a case and below it the one control that fits its phase. `PhaseControl`
 * picks this control from the session: a text field, the progress of the agents, or a button.
 * Buttons for questions, votes and echoes first open a sheet, and its result goes to the game. The
 * game's holders for being busy and silent redraw the dock, so the components keep no state of
 * their own.
 */
import { useHolder } from '@/core/holders'
import { TalkInput } from '@/shared/talk/TalkInput'
import { accentStyle } from '@/ui/accent'
import { ActionButton, IconButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './ActionDock.module.css'
import { askInCase, chooseEcho, chooseVote } from './actionSheets'
import { AMBER, CaseAvatar, CORAL, CYAN, VIOLET } from './caseLook'
import { LONGEST_STATEMENT } from './caseWords'
import { canHearEcho, countStatements, findNextSpeaker, isCaseOver, type MindCaseSession } from './mindCase'
import type { MindCaseGame } from './mindCaseGame'

interface DockProps {
  session: MindCaseSession
  game: MindCaseGame
}

/**
 * The draft lives in `game.statement`, which is why `submitStatement` gets no text. It doesn't
 * depend on this component, which is taken off the screen while the game is busy.
 */
function StatementComposer({ game }: Pick<DockProps, 'game'>) {
  const submit = () => void game.submitStatement()
  return (
    <TalkInput
      text={game.statement}
      hint="说出你最确信的细节…"
      label="你的陈述"
      maxLength={LONGEST_STATEMENT}
      maxLines={3}
      className={styles.composer}
      fieldClassName={styles.field}
      testId="case-statement"
    >
      <ActionButton label="提交陈述" title="提交陈述" className={styles.send} testId="case-say" onTap={submit}>
        <Icon name="send" size={20} />
      </ActionButton>
    </TalkInput>
  )
}

/**
 * Shows whose statement comes next and how many agents have spoken. If the statements have
 * stopped, a button to continue them replaces the count.
 */
function AgentTurnBar({ session, game }: DockProps) {
  const isSilent = useHolder(game.isSilent)
  const speaker = findNextSpeaker(session)
  const spoken = countStatements(session)
  // Without agents the bar gets 0, because 0 / 0 would be NaN. With 2 of 4 statements it gets 0.5,
  // as a progress bar ends at 1 by default.
  const agents = session.participants.filter(({ isAgent }) => isAgent).length
  return (
    <div className={styles.turn} data-testid="case-turn">
      <CaseAvatar seat={speaker ?? { name: '下一位', avatarUrl: undefined }} size={32} />
      <div>
        <strong>{isSilent ? '陈述暂时中断' : `${speaker?.name ?? '下一位'}正在整理记忆`}</strong>
        <progress value={agents && spoken / agents} aria-label="已陈述" />
      </div>
      {isSilent ? (
        <IconButton icon="refresh" label="继续陈述" size={22} color={AMBER} onTap={game.continueStatements} />
      ) : (
        <span>
          {spoken}/{agents}
        </span>
      )}
    </div>
  )
}

interface PhaseButtonProps {
  icon: IconName
  label: string
  accent: string
  onTap: () => void
}

const PhaseButton = ({ icon, label, accent, onTap }: PhaseButtonProps) => (
  <ActionButton label={label} className={styles.phase} style={accentStyle(accent)} testId="case-act" onTap={onTap}>
    <Icon name={icon} size={19} />
    {label}
  </ActionButton>
)

function PhaseControl({ session, game }: DockProps) {
  const isBusy = useHolder(game.isBusy)
  // Serves public and secret questions alike. Nothing is sent if the sheet returns no question.
  async function ask(isSecret: boolean) {
    const question = await askInCase(session, isSecret)
    if (question) await game.ask(question.targetId, question.text, isSecret)
  }
  async function vote() {
    const targetId = await chooseVote(session)
    if (targetId) await game.vote(targetId)
  }
  // Comes before the phases, so that no second action can be started here while one is running.
  // The hook has to stay above this return, since React needs the same hooks in each render.
  if (isBusy)
    return (
      <p className={styles.busy} role="status">
        <Icon name="auto_stories" size={18} />
        正在整理这段证词…
      </p>
    )
  // Checked before the phase, so a finished case offers the truth whatever its phase says.
  if (isCaseOver(session))
    return <PhaseButton icon="menu_book" label="查看完整真相" accent={AMBER} onTap={game.showTruth} />
  const { questionCount, questionLimit } = session
  switch (session.phase) {
    case 'STATEMENT_USER':
      return <StatementComposer game={game} />
    case 'STATEMENT_AGENTS':
      return <AgentTurnBar session={session} game={game} />
    case 'INTERROGATION': {
      // Counts the question about to be asked: after 1 of 3 questions the label says 2/3.
      const label = `发起第 ${questionCount + 1}/${questionLimit} 次质询`
      return <PhaseButton icon="record_voice_over" label={label} accent={CYAN} onTap={() => void ask(false)} />
    }
    case 'PRIVATE':
      return <PhaseButton icon="lock" label="选择一人秘密交谈" accent={VIOLET} onTap={() => void ask(true)} />
    case 'FINAL_VOTE':
      return <PhaseButton icon="how_to_vote" label="锁定最终答案" accent={CORAL} onTap={() => void vote()} />
    // A phase without an action for the user gets an empty block.
    default:
      return <div className={styles.room} />
  }
}

export function ActionDock({ session, game }: DockProps) {
  // `PhaseControl` watches the same holder for itself. Here it only hides the echo button.
  const isBusy = useHolder(game.isBusy)
  async function hearEcho() {
    const targetId = await chooseEcho(session)
    if (targetId) await game.hearEcho(targetId)
  }
  return (
    <footer className={styles.dock}>
      <div className={styles.prompt}>
        <Icon name="auto_awesome" size={14} />
        <p>{session.prompt}</p>
        {canHearEcho(session) && !isBusy && (
          <button type="button" className={styles.echo} data-testid="case-echo" onClick={() => void hearEcho()}>
            <Icon name="graphic_eq" size={14} />
            记忆回声
          </button>
        )}
      </div>
      <PhaseControl session={session} game={game} />
    </footer>
  )
}
