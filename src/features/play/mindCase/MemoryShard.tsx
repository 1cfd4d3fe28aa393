/*
 * Renders the user's own memory of the case as one card and offers it in two settings: a sheet for
 * rereading it, and an intro with a back button and a sealing button. Both read the text and hint
 * from the session they are given, so the wording is the same in each. Nothing here changes the
 * session; sealing is left to the caller.
 */
import { router } from '@/core/router'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { GameHeaderButton, showGameSheet } from '../games'
import { VIOLET } from './caseLook'
import styles from './MemoryShard.module.css'
import type { MindCaseSession } from './mindCase'

/** The user's memory. The user doesn't know whether it is the wrong one. */
const MemoryShardCard = ({ session }: { session: MindCaseSession }) => (
  <article className={styles.card}>
    <header>
      <strong>{session.title}</strong>
      <span>PRIVATE MEMORY</span>
    </header>
    <h2>我记得……</h2>
    <p>{session.ownMemory}</p>
    <footer>
      <Icon name="lightbulb" size={16} />
      {session.ownMemoryHint}
    </footer>
  </article>
)

/**
 * The sheet closes over the session passed at the call, so it keeps showing that one even if the
 * page gets a newer session meanwhile.
 */
export const showMyMemory = (session: MindCaseSession) =>
  showGameSheet(
    () => (
      <div className={styles.sheet}>
        <h2>我的记忆碎片</h2>
        <MemoryShardCard session={session} />
      </div>
    ),
    { accent: VIOLET },
  )

interface MemoryShardIntroProps {
  session: MindCaseSession
  isBusy: boolean
  /**
   * Runs when the sealing button is tapped. The intro has no state to hide itself, so it stays
   * until the parent stops rendering it.
   */
  onSeal: () => void
}

/** Covers the page until the user has read the memory. */
export const MemoryShardIntro = ({ session, isBusy, onSeal }: MemoryShardIntroProps) => (
  <section className={styles.intro}>
    <span className={styles.back}>
      <GameHeaderButton size={38} icon="arrow_back_ios_new" label="返回" onTap={() => void router.back()} />
    </span>
    <header>
      <Icon name="psychology" size={28} />
      <h1>你的记忆碎片</h1>
      <p>你也不知道它是否属于这个夜晚</p>
    </header>
    <div className={styles.room}>
      <MemoryShardCard session={session} />
    </div>
    <ActionButton label="封存记忆，进入现场" busy={isBusy} className={styles.seal} testId="case-seal" onTap={onSeal}>
      <Icon name="lock" size={18} />
      <span>封存记忆，进入现场</span>
    </ActionButton>
  </section>
)
