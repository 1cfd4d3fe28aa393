import { useHolder } from '@/core/holders'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { type GroupMember, LEAST_MEMBERS } from '../group'
import { MemberAvatar } from '../MemberAvatar'
import styles from './GroupSettingsPage.module.css'
import type { GroupSettings } from './groupSettings'

export function MembersCard({ settings, members }: { settings: GroupSettings; members: readonly GroupMember[] }) {
  const isBusy = useHolder(settings.group.busy)
  const missing = members.filter(({ isAvailable }) => !isAvailable).length
  const canDismiss = members.length > LEAST_MEMBERS
  return (
    <section className={styles.card} aria-label="群角色">
      <header className={styles.cardHead}>
        <h2>群角色</h2>
        <span className={styles.count}>{members.length} 位</span>
        <button
          type="button"
          className={styles.chip}
          disabled={isBusy}
          data-testid="group-invite"
          onClick={() => void settings.invite()}
        >
          <Icon name="person_add" size={16} />
          邀请
        </button>
      </header>
      {missing > 0 && (
        <p className={styles.warning}>
          <Icon name="info" size={16} />
          {missing} 位智能体已不可用，不会参与回复和计费，请在群成员中更换。
        </p>
      )}
      <ul>
        {members.map((member) => (
          <li key={member.agentId} className={styles.member} data-gone={member.isAvailable ? undefined : ''}>
            <MemberAvatar {...member} />
            <span className={styles.words}>
              <strong>
                {member.name}
                {!member.isAvailable && <em>已不可用</em>}
              </strong>
              <span>{member.isAvailable ? member.signature || '智能体' : member.unavailableReason}</span>
            </span>
            <IconButton
              icon="person_remove"
              size={21}
              label={`移除${member.name}`}
              color={canDismiss ? 'var(--phone-alert)' : undefined}
              onTap={isBusy ? undefined : () => void settings.dismiss(member)}
            />
          </li>
        ))}
      </ul>
    </section>
  )
}
