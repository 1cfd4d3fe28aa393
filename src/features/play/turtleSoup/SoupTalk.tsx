/*
 * Draws the conversation as a list that begins with the story and, once the session isn't active
 * any more, ends with the truth. `SoupTalk` joins the session's turns with the question that the
 * game still holds in `asked`, and each of these becomes a `TurnRow`. A row shows either the
 * host's answer or a thinking indicator, depending on the turn's status. The story card follows
 * the game's `intro` holder, so it can unfold step by step without the rows knowing about it.
 */
import { memo } from 'react'
import { useHolder } from '@/core/holders'
import { TalkList } from '@/shared/talk/TalkList'
import { accentStyle } from '@/ui/accent'
import { Icon, type IconName } from '@/ui/Icon'
import { GameAvatar } from '../games'
import styles from './SoupTalk.module.css'
import { AMBER, CORAL, GREEN, GREY } from './soupLook'
import type { TurtleSoupSession, TurtleSoupTurn } from './turtleSoup'
import { hostOf, isSessionActive, isSessionSolved, isTurnPending } from './turtleSoup'
import type { TurtleSoupGame } from './turtleSoupGame'

/**
 * The keys are in capitals because `VerdictChip` converts the verdict before it looks here. A new
 * verdict needs an entry, or it gets the fallback.
 */
const VERDICTS: Readonly<Record<string, readonly [text: string, color: string, icon: IconName]>> = {
  YES: ['是', GREEN, 'check'],
  NO: ['不是', CORAL, 'close'],
  IRRELEVANT: ['无关', GREY, 'remove'],
  PARTIAL: ['部分正确', AMBER, 'timelapse'],
  SOLVED: ['真相还原', GREEN, 'verified'],
}

function VerdictChip({ verdict }: { verdict: string }) {
  // 'yes' and 'YES' both find the green '是'. A verdict without an entry is shown as '还差一点' in
  // amber, so the row still renders.
  const [text, color, icon] = VERDICTS[verdict.toUpperCase()] ?? ['还差一点', AMBER, 'more_horiz']
  return (
    <span className={styles.verdict} style={accentStyle(color)}>
      <Icon name={icon} size={14} />
      {text}
    </span>
  )
}

const ThinkingIndicator = ({ host }: { host: string }) => (
  <span className={styles.thinking}>
    <span>{host}正在判断</span>
    <i />
    <i />
    <i />
  </span>
)

/**
 * Names and pictures are separate strings because `memo` compares props one by one. `hostOf`
 * builds a new object on each call, and passing that object would make every row render again each
 * time.
 */
interface TurnRowProps {
  turn: TurtleSoupTurn
  host: string
  hostPicture: string | undefined
  user: string
  userPicture: string | undefined
  /** The turn was just added, so it is animated. */
  isNew: boolean
}

const TurnRow = memo(function TurnRow({ turn, isNew, host, hostPicture, user, userPicture }: TurnRowProps) {
  const { turnType, userContent, verdict, agentContent } = turn
  // A hint has no bubble of the user and no verdict, so it leaves here with a layout of its own.
  // All other turn types share the layout below.
  if (turnType === 'HINT')
    return (
      <div className={`${styles.turn} ${styles.hint}`} data-new={isNew ? '' : undefined}>
        <Icon name="lightbulb" size={24} />
        <p>{agentContent ?? '换一个方向想想。'}</p>
      </div>
    )
  // A solution differs from a question only in the user's bubble, which gets a heading and its own
  // style. The host's side is the same for both.
  const isSolution = turnType === 'SOLUTION'
  return (
    <div className={styles.turn} data-new={isNew ? '' : undefined}>
      {userContent && (
        <div className={styles.own}>
          <div className={styles.bubble} data-solution={isSolution ? '' : undefined}>
            {isSolution && (
              <strong>
                <Icon name="psychology" size={15} />
                我的真相
              </strong>
            )}
            {userContent}
          </div>
          <GameAvatar friend={{ name: user, avatarUrl: userPicture }} size={34} letterOn="#29433f" />
        </div>
      )}
      <div className={styles.answer}>
        <GameAvatar friend={{ name: host, avatarUrl: hostPicture }} size={38} letterOn="#29433f" />
        <div className={styles.bubble}>
          {verdict && <VerdictChip verdict={verdict} />}
          {isTurnPending(turn) ? (
            <ThinkingIndicator host={host} />
          ) : (
            <p>{agentContent ?? '这条线索暂时没有得到回应。'}</p>
          )}
        </div>
      </div>
    </div>
  )
})

function SurfaceCard({ session, game }: SoupTalkProps) {
  // While there is a step, the card shows that step's text and a line saying that the story is
  // unfolding. When the holder becomes undefined, the full `surfaceText` takes over and the check
  // mark is set to done.
  const step = useHolder(game.intro)
  return (
    <>
      <section className={styles.surface}>
        <p className={styles.label}>
          <Icon name="soup_kitchen" size={18} />
          汤面
          <span data-done={step ? undefined : ''}>
            <Icon name="check_circle" size={18} />
          </span>
        </p>
        <h2>{session.puzzleTitle}</h2>
        <p>{step ? step.text : session.surfaceText}</p>
      </section>
      {step && <p className={styles.unfolding}>汤面正在展开…</p>}
    </>
  )
}

/**
 * The heading depends on whether the user solved the story. The score is compared with undefined,
 * not tested for truth, so a score of 0 is still shown as 0%.
 */
function RevealCard({ session }: { session: TurtleSoupSession }) {
  const isSolved = isSessionSolved(session)
  return (
    <section className={styles.reveal} style={accentStyle(isSolved ? GREEN : AMBER)}>
      <h2>
        <Icon name={isSolved ? 'verified' : 'visibility'} size={20} />
        {isSolved ? '真相还原' : '汤底揭晓'}
        {session.solvedScore !== undefined && <span>{session.solvedScore}%</span>}
      </h2>
      <p>{session.truthText ?? '真相暂时无法读取。'}</p>
    </section>
  )
}

interface SoupTalkProps {
  session: TurtleSoupSession
  game: TurtleSoupGame
}

export function SoupTalk({ session, game }: SoupTalkProps) {
  const asked = useHolder(game.asked)
  const host = hostOf(session)
  // The open question goes last, and the animation check relies on this. With 4 turns in the
  // session, `asked` gets place 4, which equals `rows.length - 1`, so only that row counts as new.
  const rows = asked ? [...session.turns, asked] : session.turns
  return (
    <TalkList
      rows={rows}
      label="问答记录"
      busy={asked !== undefined}
      fromTop
      className={styles.talk}
      top={<SurfaceCard session={session} game={game} />}
      end={!isSessionActive(session) && <RevealCard session={session} />}
      testId="soup-talk"
    >
      {(turn, _before, place) => (
        <TurnRow
          turn={turn}
          host={host.name}
          hostPicture={host.avatarUrl}
          user={session.userName}
          userPicture={session.userAvatarUrl}
          // a question was already visible before the service had it, so it isn't animated again
          isNew={place === rows.length - 1 && (turn === asked || turn.turnType !== 'QUESTION')}
        />
      )}
    </TalkList>
  )
}
