/*
 * Presents the result of a finished case in a tall sheet: the headline and score, the holder of
 * the wrong memory, the true timeline, the epilogue and the votes. All of it is read from the
 * session's outcome and participants, with ids resolved to seats through findSeat. The headline
 * lookup is exported so that the vote reveal words the same outcome alike.
 */
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { showGameSheet } from '../games'
import { CaseAvatar, VIOLET } from './caseLook'
import { findSeat, type MindCaseSession } from './mindCase'
import styles from './TruthSheet.module.css'

/**
 * Keyed by the outcome text of the session. The type is a plain string record, so the compiler
 * won't report a missing or misspelt key.
 */
const HEADLINES: Readonly<Record<string, string>> = {
  DETECTIVE_WIN: '你找到了记忆裂缝',
  TEAM_WIN: '大家拼回了真相',
  INFILTRATOR_WIN: '你让错位记忆活到了最后',
  INFILTRATOR_FOUND: '你的记忆被锁定了',
}

/**
 * An outcome without an entry gets the general line after "??", so the heading is not left empty.
 */
export const headlineOf = (outcome: string): string => HEADLINES[outcome] ?? '真相从现场溜走了'

const TruthSection = ({ icon, title, text }: { icon: IconName; title: string; text: string }) => (
  <section className={styles.section}>
    <h3>
      <Icon name={icon} size={16} />
      {title}
    </h3>
    <p>{text}</p>
  </section>
)

/**
 * A seat without a voteTargetId gets no row, so the list can be shorter than the number of
 * players. The user appears as "我" when voting but under the seat's name when voted for, because
 * only the voter is tested for isSelf.
 */
function TruthView({ session, close }: { session: MindCaseSession; close: () => void }) {
  const { outcome, participants } = session
  // May find no seat. The header then falls back to a placeholder avatar and "未知" while the rest
  // of the truth still shows.
  const holder = findSeat(session, outcome.holderId)
  return (
    <>
      <div className={styles.body}>
        <header className={styles.header}>
          <CaseAvatar seat={holder ?? { name: '未知', avatarUrl: undefined }} size={60} />
          <div>
            <h2>{headlineOf(outcome.outcome)}</h2>
            <p>错位记忆者 · {holder?.name ?? '未知'}</p>
          </div>
          <strong>{outcome.score}</strong>
        </header>
        <TruthSection icon="timeline" title="真实时间线" text={outcome.truth} />
        <TruthSection icon="graphic_eq" title="事件余响" text={outcome.epilogue} />
        <h3 className={styles.heading}>投票记录</h3>
        <ul>
          {participants.map(
            (seat) =>
              seat.voteTargetId && (
                <li key={seat.id} className={styles.vote}>
                  <CaseAvatar seat={seat} size={34} />
                  <p>
                    <strong>
                      {seat.isSelf ? '我' : seat.name} → {findSeat(session, seat.voteTargetId)?.name ?? '未知'}
                    </strong>
                    {seat.voteReason}
                  </p>
                </li>
              ),
          )}
        </ul>
      </div>
      <ActionButton label="收起真相" className={styles.close} testId="case-truth-close" onTap={close}>
        收起真相
      </ActionButton>
    </>
  )
}

/** Shows what has happened that evening, whose memory was the wrong one, and who has voted for whom. */
export const showTruth = (session: MindCaseSession) =>
  showGameSheet(({ close }) => <TruthView session={session} close={() => close()} />, {
    accent: VIOLET,
    barrier: 0.91,
    heightShare: 0.93,
    isTall: true,
    testId: 'case-truth',
  })
