/*
 * Shows the picture, name and introduction of an agent in a tall sheet. `showAgentCard` passes on
 * the agent that its caller already has, so nothing is loaded here.
 */
import type { AgentDetail } from '@/shared/agents'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { showAppSheet } from '@/ui/sheets'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import styles from './AgentCardSheet.module.css'

/**
 * Introductions can contain HTML markup. It is stripped here, so that `AboutMeBlock` gets plain
 * text.
 */
const AgentCardSheet = ({ agent }: { agent: AgentDetail }) => (
  <section className={styles.sheet} data-testid="agent-card">
    <header className={styles.head} data-sheet-handle>
      <span className={styles.handle} />
      <span className={styles.picture}>
        <CachedImageView src={agent.avatarUrl} eager errorView={<Icon name="face" size={34} />} />
      </span>
      <h2 className={styles.name}>{agent.agentName}</h2>
      <p className={styles.online}>在线</p>
    </header>
    <div className={styles.body}>
      <AboutMeBlock introduction={stripHtmlMarkup(agent.introduction)} />
    </div>
  </section>
)

const AboutMeBlock = ({ introduction }: { introduction: string }) => (
  <>
    <h3 className={styles.heading}>关于我</h3>
    <p className={styles.introduction}>{introduction}</p>
  </>
)

/**
 * Doesn't wait for the sheet to close, because the card gives no result.
 */
export function showAgentCard(agent: AgentDetail) {
  void showAppSheet(() => <AgentCardSheet agent={agent} />, { heightShare: 0.88, barrier: 0.54 })
}
