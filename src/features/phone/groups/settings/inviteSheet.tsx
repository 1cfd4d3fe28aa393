import { useState } from 'react'
import { PrimaryButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { InvitableAgent } from '../group'
import { MemberAvatar } from '../MemberAvatar'
import styles from './inviteSheet.module.css'

interface InviteSheetProps {
  agents: readonly InvitableAgent[]
  /** How many agents can still be added. */
  places: number
  close: (agentIds?: readonly string[]) => void
}

function InviteSheet({ agents, places, close }: InviteSheetProps) {
  const [chosen, setChosen] = useState<readonly string[]>([])
  const toggle = (agentId: string) => {
    if (chosen.includes(agentId)) setChosen(chosen.filter((id) => id !== agentId))
    else if (chosen.length < places) setChosen([...chosen, agentId])
    else showToast(`最多还能邀请 ${places} 个智能体`)
  }
  return (
    <AppBottomSheet
      title="邀请智能体"
      subtitle={`${chosen.length}/${places}`}
      padding="0 14px 14px"
      footer={
        <PrimaryButton
          label="邀请"
          glow={false}
          testId="group-invite-confirm"
          onTap={chosen.length > 0 ? () => close(chosen) : undefined}
        />
      }
    >
      <ul className={styles.agents}>
        {agents.map(({ agentId, name, avatarUrl, signature }) => {
          const isChosen = chosen.includes(agentId)
          return (
            <li key={agentId}>
              <button type="button" className={styles.agent} aria-pressed={isChosen} onClick={() => toggle(agentId)}>
                <MemberAvatar name={name} avatarUrl={avatarUrl} />
                <span className={styles.words}>
                  <strong>{name || '智能体'}</strong>
                  <span>{signature || '智能体'}</span>
                </span>
                <Icon name={isChosen ? 'check_circle' : 'radio_button_unchecked'} size={24} className={styles.mark} />
              </button>
            </li>
          )
        })}
      </ul>
    </AppBottomSheet>
  )
}

/** Returns the ids of the chosen agents, in the order of the taps. */
export const chooseInvited = (agents: readonly InvitableAgent[], places: number) =>
  showAppSheet<readonly string[]>(({ close }) => <InviteSheet agents={agents} places={places} close={close} />, {
    heightShare: 0.78,
  })
