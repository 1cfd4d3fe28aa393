/*
 * Draws the top of a case: the bar with its buttons, the track of the three rounds and the strip
 * of players. All of it is computed from the session on each render, and nothing is stored here.
 * The caller decides who is speaking, and the strip only compares ids.
 */
import type { CSSProperties } from 'react'
import { router } from '@/core/router'
import { GameHeaderButton, type GameMusic, GameRulesButton, GameSwitchButton } from '../games'
import styles from './CaseHeader.module.css'
import { AMBER, CaseAvatar, suspicionColor } from './caseLook'
import { showMyMemory } from './MemoryShard'
import { isCaseOver, type MindCaseParticipant, type MindCaseSession } from './mindCase'

/**
 * A difficulty that isn't listed is shown as 标准局.
 */
const DIFFICULTIES: Readonly<Record<string, string>> = { EASY: '轻推理', HARD: '高迷雾' }
const ROUNDS = ['共同回忆', '公开质询', '秘密心证']

export const CaseTopBar = ({ session, music }: { session: MindCaseSession; music: GameMusic }) => (
  <header className={styles.bar}>
    <GameHeaderButton size={38} icon="arrow_back_ios_new" label="返回" onTap={() => void router.back()} />
    <div className={styles.names}>
      <h1>{session.title}</h1>
      <p>
        {session.category} · {DIFFICULTIES[session.difficulty] ?? '标准局'}
      </p>
    </div>
    <GameHeaderButton size={38} icon="psychology" label="我的记忆" onTap={() => void showMyMemory(session)} />
    <GameRulesButton size={38} kind="undercover" />
    <GameSwitchButton size={38} of={music} what="音乐" turnOn="开启" />
  </header>
)

export function RoundTrack({ session }: { session: MindCaseSession }) {
  const isOver = isCaseOver(session)
  // Keeps the round between 1 and 3, so one step is current even if the service sends 0 or 4.
  const round = Math.min(Math.max(session.roundNo, 1), ROUNDS.length)
  return (
    <ol className={styles.rounds}>
      {ROUNDS.map((label, index) => {
        // In round 2 the first step is done, the second is current and the third has no state.
        // Once the case is over, all are done.
        const isDone = isOver || index + 1 < round
        return (
          <li key={label} data-state={isDone ? 'done' : index + 1 === round ? 'current' : undefined}>
            {label}
          </li>
        )
      })}
    </ol>
  )
}

function Suspect({ seat, isSpeaking }: { seat: MindCaseParticipant; isSpeaking: boolean }) {
  // The part of the ring that is filled: a score of 50 gives 0.5. The lower limit of 0.04 keeps a
  // short arc for a score of 0, and scores above 100 fill the whole ring. The circles have a path
  // length of 1, so the share needs no conversion.
  const share = Math.min(Math.max(seat.suspicionScore / 100, 0.04), 1)
  // The speaker's colour replaces that of the suspicion, but the length of the arc still shows the
  // score.
  const ring = isSpeaking ? AMBER : suspicionColor(seat.suspicionScore)
  return (
    <li className={styles.suspect} data-speaking={isSpeaking ? '' : undefined}>
      <span className={styles.ring} style={{ '--ring': ring, '--share': share } as CSSProperties}>
        <svg viewBox="0 0 50 50" aria-hidden="true">
          <circle cx="25" cy="25" r="23.5" pathLength="1" />
          <circle cx="25" cy="25" r="23.5" pathLength="1" />
        </svg>
        <CaseAvatar seat={seat} size={42} />
      </span>
      <span>{seat.isSelf ? '我' : seat.name}</span>
    </li>
  )
}

/** All players, with a ring that shows how suspicious they are. */
export const SuspicionStrip = ({ session, speakerId }: { session: MindCaseSession; speakerId: string | undefined }) => (
  <ul className={styles.suspects} aria-label="现场玩家">
    {session.participants.map((seat) => (
      <Suspect key={seat.id} seat={seat} isSpeaking={seat.id === speakerId} />
    ))}
  </ul>
)
