/*
 * Holds the three sheets of the game: writing the truth, choosing to end the game, and reading the
 * result. Each opens through `showGameSheet`, and its promise carries the user's choice back to
 * the caller. The first two only report that choice, so sending the truth or giving up is left to
 * the game. The result sheet acts itself and goes back to the lobby if the user asks for it.
 */
import { router } from '@/core/router'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { assetUrl } from '@/ui/assetUrl'
import { ActionButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { showGameSheet } from '../games'
import { AMBER, CORAL, COVER, GREEN } from './soupLook'
import styles from './soupSheets.module.css'
import { isSessionSolved, type TurtleSoupSession } from './turtleSoup'
import { truthPlace } from './turtleSoupGame'

/**
 * The most characters the field accepts. The text is trimmed only on submission, so spaces at the
 * ends count towards this limit while the user types.
 */
const LONGEST_TRUTH = 600

/**
 * Shows which attempt this would be, so the count is one more than the attempts already made: 0 of
 * 3 is shown as 1/3. The button ignores a text that consists only of spaces, and otherwise closes
 * the sheet with the trimmed text.
 */
function TruthEntry({ session, close }: { session: TurtleSoupSession; close: (text: string) => void }) {
  // The draft is kept under a place made from the session's id, so two games don't share a text.
  // Closing the sheet doesn't clear it here, because at that point the truth hasn't been sent yet.
  const [text, write] = useUnsavedText(truthPlace(session.id))
  return (
    <div className={styles.body}>
      <h2 className={styles.title}>
        <Icon name="psychology" size={22} />
        还原真相
        <span>
          {session.solutionCount + 1}/{session.maxSolutions}
        </span>
      </h2>
      <p className={styles.line}>把人物、动机和关键经过连起来说清楚。</p>
      <TextInput
        value={text}
        onChange={write}
        hint="我认为事情的真相是…"
        label="还原真相"
        maxLength={LONGEST_TRUTH}
        minLines={4}
        maxLines={7}
        className={styles.field}
        testId="soup-truth"
      />
      <ActionButton
        label="提交判断"
        className={styles.main}
        testId="soup-solve"
        onTap={() => text.trim() && close(text.trim())}
      >
        提交判断
      </ActionButton>
    </div>
  )
}

/**
 * Lets the user write what they believe to be the truth. The text is restored in the sheet until the service has it.
 */
export const writeTruth = (session: TurtleSoupSession): Promise<string | undefined> =>
  showGameSheet<string>(({ close }) => <TruthEntry session={session} close={close} />, {
    accent: CORAL,
    barrier: 0.72,
  })

/** Returns true if the user wants to end the game and read the truth. */
export const askForGameAction = async (canEnd: boolean): Promise<boolean> =>
  (await showGameSheet<boolean>(
    ({ close }) => (
      <div className={styles.body}>
        <div className={styles.row}>
          <Icon name="bookmark_added" size={22} />
          <p>
            <strong>对局会自动保存</strong>
            退出后可从大厅继续，不会重复扣费
          </p>
        </div>
        {canEnd && (
          <ActionButton label="结束并查看汤底" className={styles.end} testId="soup-end" onTap={() => close(true)}>
            <Icon name="visibility" size={22} />
            结束并查看汤底
          </ActionButton>
        )}
      </div>
    ),
    { accent: GREEN, barrier: 0.72, careful: true },
  )) === true

const Box = ({ title, text }: { title: string; text: string }) => (
  <section className={styles.box}>
    <h3>{title}</h3>
    <p>{text}</p>
  </section>
)

/**
 * Both buttons close the sheet with an answer and don't navigate themselves. `showSoupResult` does
 * that once the sheet has returned.
 */
function ResultView({ session, close }: { session: TurtleSoupSession; close: (leave: boolean) => void }) {
  const isSolved = isSessionSolved(session)
  // The review is left out for a game that the user gave up, even if the service sent one. The
  // truth is shown in each case, with a sentence in its place if it is undefined.
  const { questionCount, truthText, resultSummary, status } = session
  return (
    <>
      <div className={styles.scroll}>
        <div className={styles.band}>
          <CachedImageView src={assetUrl(COVER) ?? ''} eager />
          <span>
            <Icon name={isSolved ? 'verified' : 'visibility'} size={34} />
          </span>
        </div>
        <h2 className={styles.headline}>{isSolved ? '真相还原' : '汤底揭晓'}</h2>
        <p className={styles.outcome}>
          {isSolved ? `你在 ${questionCount} 次提问后拼出了完整经过` : '这次停在了真相门口，下次换个方向再问'}
        </p>
        <Box title="完整汤底" text={truthText ?? '真相暂时无法读取。'} />
        {status !== 'ABANDONED' && resultSummary && <Box title="本局回顾" text={resultSummary} />}
      </div>
      <div className={styles.buttons}>
        <ActionButton label="留在本页" testId="soup-stay" onTap={() => close(false)}>
          留在本页
        </ActionButton>
        <ActionButton label="返回大厅" testId="soup-leave" onTap={() => close(true)}>
          返回大厅
        </ActionButton>
      </div>
    </>
  )
}

/** Shows how the game has ended, with the whole truth. The user can go back to the lobby from here. */
export async function showSoupResult(session: TurtleSoupSession) {
  // Gives true for the lobby and false for staying. Closed without a button, the sheet has no
  // answer, which counts as staying.
  const wantsToLeave = await showGameSheet<boolean>(({ close }) => <ResultView session={session} close={close} />, {
    accent: isSessionSolved(session) ? GREEN : AMBER,
    heightShare: 0.88,
    testId: 'soup-end-sheet',
  })
  // Navigation waits until the sheet has its answer, so going back concerns the page and not the
  // open sheet.
  if (wantsToLeave) await router.back()
}
