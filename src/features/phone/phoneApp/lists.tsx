/*
 * Draws the call log and the address book from lists that the page has already loaded. A tap
 * passes the row's number to `phone.call`, which checks it, opens the call page and afterwards
 * reloads the lists, so the result comes back here as new props. The scroll areas reload through
 * `phone.refresh`, for an empty list too.
 */
import type { ReactNode } from 'react'
import { PhoneAvatar, type PhoneContact, phoneTimeLabel } from '@/shared/phoneContacts'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import styles from './lists.module.css'
import type { PhoneApp } from './phoneApp'
import { describeCall, type PhoneCallRecord } from './phoneCall'

export function CallLogList({ calls, phone }: { calls: readonly PhoneCallRecord[]; phone: PhoneApp }) {
  if (calls.length === 0)
    return <PhoneEmptyState icon="history" title="暂无通话记录" subtitle="拨出的电话会保存在这里" phone={phone} />
  // `id` is empty if the service sent none, and several empty keys would clash, so the row's place
  // is used then. `|| undefined` removes `data-missed` from connected calls; with `false`, React
  // would write the attribute as "false" and a selector for its presence would still match.
  return (
    <ScrollArea onRefresh={phone.refresh}>
      <ul className={styles.list}>
        {calls.map((call, place) => (
          <li key={call.id || place} className={styles.row} data-missed={!call.isConnected || undefined}>
            <PhoneAvatar name={call.name} avatarUrl={call.avatarUrl} radius={23} />
            <div className={styles.names}>
              <strong>{call.name || '未知号码'}</strong>
              <span>
                <Icon name={call.isIncoming ? 'call_received' : 'call_made'} size={14} />
                <span>{describeCall(call)}</span>
              </span>
            </div>
            <time className={styles.time}>{phoneTimeLabel(call.startTime)}</time>
            <CallButton label="再次呼叫" onTap={() => void phone.call(call.phoneNumber)} />
          </li>
        ))}
      </ul>
    </ScrollArea>
  )
}

export function AddressBookList({ contacts, phone }: { contacts: readonly PhoneContact[]; phone: PhoneApp }) {
  if (contacts.length === 0)
    return (
      <PhoneEmptyState
        icon="contacts"
        title="通讯录还是空的"
        subtitle="添加且可联系的智能体会显示在这里"
        phone={phone}
      />
    )
  // The row and its call button do the same. They are siblings because HTML allows no button
  // inside a button.
  return (
    <ScrollArea onRefresh={phone.refresh}>
      <ul className={styles.list}>
        {contacts.map(({ agentId, name, avatarUrl, phoneNumber }) => (
          <li key={agentId} className={styles.row}>
            <button type="button" className={styles.person} onClick={() => void phone.call(phoneNumber)}>
              <PhoneAvatar name={name} avatarUrl={avatarUrl} radius={23} />
              <span className={styles.names}>
                <strong>{name}</strong>
                <span>{phoneNumber}</span>
              </span>
            </button>
            <CallButton label={`呼叫 ${name}`} onTap={() => void phone.call(phoneNumber)} />
          </li>
        ))}
      </ul>
    </ScrollArea>
  )
}

/**
 * `label` is also the tooltip, as the button shows only an icon.
 */
const CallButton = ({ label, onTap }: { label: string; onTap: () => void }) => (
  <ActionButton label={label} title={label} className={styles.call} onTap={onTap}>
    <Icon name="call" size={22} />
  </ActionButton>
)

interface PhoneEmptyStateProps {
  icon: IconName
  title: string
  subtitle: string
  phone: PhoneApp
}

/**
 * Wrapped in a `ScrollArea` so that a user without entries can still reload.
 */
const PhoneEmptyState = ({ icon, title, subtitle, phone }: PhoneEmptyStateProps): ReactNode => (
  <ScrollArea onRefresh={phone.refresh}>
    <section className={styles.empty}>
      <Icon name={icon} size={54} />
      <h2>{title}</h2>
      <p>{subtitle}</p>
    </section>
  </ScrollArea>
)
