/*
 * Gives the user what they can do besides placing stones: resign, undo, ask for a hint and talk to
 * the agent. It shows nothing once the match is over and only a waiting text while the invitation
 * is open. Each control gets an `onTap` of undefined when its action isn't possible, and the
 * actions themselves run in `play`, whose `state.busy` names the current one.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { TalkInput } from '@/shared/talk/TalkInput'
import { ActionButton } from '@/ui/buttons'
import type { TextField } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import { type GomokuMatch, isUserTurn } from './gomokuMatch'
import type { GomokuPlay } from './gomokuPlay'
import styles from './TurnPanel.module.css'

interface ToolProps {
  icon: IconName
  label: string
  /**
   * A text for display only. Nothing is charged by it.
   */
  price: string
  busy: boolean
  /**
   * Undefined while the tool can't be used.
   */
  onTap: (() => void) | undefined
  testId: string
}

const Tool = ({ icon, label, price, busy, onTap, testId }: ToolProps) => (
  <ActionButton label={label} busy={busy} spinnerSize={16} className={styles.tool} testId={testId} onTap={onTap}>
    <span>
      <Icon name={icon} size={17} />
      {label}
    </span>
    <small>{price}</small>
  </ActionButton>
)

/** The first undo and the first hint in a match are free. */
const priceAfter = (timesUsed: number) => (timesUsed > 0 ? '100 能量' : '免费 1/1')

interface TurnPanelProps {
  match: GomokuMatch
  play: GomokuPlay
}

function ChatLine({ match, play: { talk } }: TurnPanelProps) {
  const isSending = useHolder(talk.isSending)
  const field = useRef<TextField>(null)
  // One message at a time: the button waits for the user's own message to be sent and for the
  // agent to finish writing.
  const canSend = !isSending && !match.isAgentWriting
  const send = async () => {
    // The keyboard closes only after a success. If sending fails, the field keeps the focus, so
    // the user can go on editing.
    if (await talk.say()) field.current?.blur()
  }
  return (
    <TalkInput
      ref={field}
      text={talk.draftOf(match.id)}
      hint="和 TA 说句话"
      label="和 TA 说句话"
      maxLines={3}
      onSendKey={() => void send()}
      className={styles.input}
      fieldClassName={styles.field}
      testId="gomoku-line"
    >
      <ActionButton
        label={canSend ? '发送' : '等待对方回复'}
        title={canSend ? '发送' : '等待对方回复'}
        className={styles.send}
        busy={isSending}
        testId="gomoku-send"
        onTap={canSend ? () => void send() : undefined}
      >
        <Icon name="arrow_upward" size={20} />
      </ActionButton>
    </TalkInput>
  )
}

export function TurnPanel({ match, play }: TurnPanelProps) {
  const isThinking = useHolder(play.hiddenCell) !== undefined
  // A hint that is still known is offered for free again, whatever `hintCount` says. With a count
  // of 1, the price is 免费再看 while the hint is known and 100 能量 afterwards.
  const hasHint = useHolder(play.knownHint) !== undefined
  // Any running action disables resigning, undo and hints together, while its name decides which
  // of them shows the spinner.
  const busy = useHolder(play.state, (state) => state.busy)
  // React needs the same hooks in each render, so every hook must be called before the first
  // return. A new one belongs above this line.
  if (useHolder(play.isOver)) return null
  if (match.status === 'INVITED') return <p className={styles.waiting}>邀请已经送出，先等他回一句。</p>
  const isUsersTurn = isUserTurn(match) && !isThinking
  // Resigning and undo need only an active match, so they also work while the agent is thinking. A
  // hint needs the user's turn. Undo needs a stone of the user on the board as well: if the agent
  // has opened the match and the user hasn't played yet, there is nothing to take back.
  const isActive = match.status === 'ACTIVE'
  return (
    <section className={styles.panel}>
      <p className={styles.turn}>
        <span data-users={isUsersTurn ? '' : undefined}>{isUsersTurn ? '轮到你落子' : '对方正在落子'}</span>
        <small>
          <Icon name="chat_bubble_outline" size={13} />
          文字回复 · 1 能量/次
        </small>
        <ActionButton
          label="认输"
          busy={busy === 'resign'}
          spinnerSize={14}
          className={styles.resign}
          testId="gomoku-resign"
          onTap={isActive && !busy ? () => void play.resign() : undefined}
        >
          <Icon name="flag_outlined" size={15} />
          认输
        </ActionButton>
      </p>
      <div className={styles.tools}>
        <Tool
          icon="undo"
          label="悔棋"
          price={priceAfter(match.undoCount)}
          busy={busy === 'undo'}
          testId="gomoku-undo"
          onTap={isActive && match.board.includes(match.userStone) && !busy ? () => void play.undo() : undefined}
        />
        <Tool
          icon="lightbulb_outlined"
          label="提示"
          price={hasHint ? '免费再看' : priceAfter(match.hintCount)}
          busy={busy === 'hint'}
          testId="gomoku-hint"
          onTap={isUsersTurn && !busy ? () => void play.askForHint() : undefined}
        />
      </div>
      <ChatLine match={match} play={play} />
      <p className={styles.note}>主动发言后，智能体会结合棋局和人设回复文字</p>
    </section>
  )
}
