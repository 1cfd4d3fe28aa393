/*
 * Holds the controls at the top of an agent's page: a compact bar with the name and enter pill,
 * and the buttons over the picture. Entering is tracked in the shared `agent.entering`, while
 * sharing is tracked locally in the action bar. The pill is exported because the info panel's
 * header uses it too.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import type { AgentDetail } from '@/shared/agents'
import { ActionButton } from '@/ui/buttons'
import { ShimmerSweepPainter } from '@/ui/decorations/lightSweeps'
import { tellFailure } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import styles from './AgentPageBars.module.css'
import { shareAgent } from './agentPagePoster'
import { enterLabel } from './agentWords'
import { openManagementSheet } from './managementSheet'
import type { OpenedAgent } from './openedAgent'

interface BarProps {
  agent: OpenedAgent
  detail: AgentDetail
}

/** Appears at the top when the panel covers the picture. */
export function AgentCompactBar({ agent, detail }: BarProps) {
  return (
    <header className={styles.compact}>
      <span className={styles.face}>
        <CircularAvatar picture={detail.avatarUrl} radius={17} />
      </span>
      <div className={styles.words}>
        <p className={styles.name}>{detail.agentName}</p>
        <p className={styles.handle}>{detail.authorHandle}</p>
      </div>
      <EnterPill agent={agent} detail={detail} />
    </header>
  )
}

export function EnterPill({ agent, detail, testId }: BarProps & { testId?: string }) {
  // The busy state belongs to the agent, not to this pill, so each pill on the page shows the
  // spinner when one of them is tapped.
  const isEntering = useHolder(agent.entering)
  const label = enterLabel(detail.cardType)
  return (
    <ActionButton
      label={label}
      className={styles.enter}
      busy={isEntering}
      testId={testId}
      onTap={() => void agent.enter(detail)}
    >
      <span>{label}</span>
      <ShimmerSweepPainter />
    </ActionButton>
  )
}

/** The buttons over the picture. They fade out when the panel covers it. */
export function AgentActionBar({ detail }: { detail: AgentDetail }) {
  // The management sheet gets this page, so it works on behalf of the page that opened it.
  const page = usePage()
  const [isSharing, setSharing] = useState(false)
  const share = async () => {
    // Making and sharing a poster takes time, so taps that come in the meantime are dropped.
    if (isSharing) return
    setSharing(true)
    try {
      await shareAgent(detail)
    } catch (error) {
      console.debug('分享失败：', error)
      // Handling the failure here lets the function reach its last step in both cases. If the
      // error went on, `isSharing` would stay true and the button would ignore taps from then on.
      tellFailure(error, '分享失败，请稍后重试')
    }
    setSharing(false)
  }
  return (
    <div className={styles.actions}>
      <FrostedIconButton icon="share_outlined" label="分享" onTap={() => void share()} />
      {detail.hasAuthor && (
        <FrostedIconButton icon="more_horiz" label="智能体管理" onTap={() => void openManagementSheet(page, detail)} />
      )}
    </div>
  )
}

interface FrostedIconButtonProps {
  icon: IconName
  label: string
  onTap: () => void
}

/**
 * The button shows nothing but an icon, so the label is needed twice: for screen readers and as a
 * tooltip.
 */
const FrostedIconButton = ({ icon, label, onTap }: FrostedIconButtonProps) => (
  <button type="button" className={styles.frosted} aria-label={label} title={label} onClick={onTap}>
    <Icon name={icon} size={18} />
  </button>
)
