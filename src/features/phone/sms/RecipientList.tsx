/*
 * Offers the contacts whose number begins with what is typed in the recipient field; both come
 * from the thread. A tap hands number and name to `thread.address`, so the choice is kept in the
 * thread and not here.
 */
import { useHolder, useLoaded } from '@/core/holders'
import { withoutBlanks } from '@/shared/phoneCodes'
import { PhoneAvatar } from '@/shared/phoneContacts'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import styles from './RecipientList.module.css'
import type { SmsThread } from './smsThread'

/** Suggests recipients for a new message, filtered by the typed number: nobody knows a friend's number by heart. */
export function RecipientList({ thread }: { thread: SmsThread }) {
  const { phoneNumber } = useHolder(thread.party)
  const { value: contacts = [] } = useLoaded(thread.contacts)
  const typed = withoutBlanks(phoneNumber)
  // Typing 129 leaves the numbers that start with it. A number typed in full drops its own
  // contact, as there is nothing left to complete.
  const found = contacts.filter((contact) => contact.phoneNumber !== typed && contact.phoneNumber.startsWith(typed))
  // Also shown while the contacts are loading, as the list counts as empty until then.
  if (found.length === 0) return <p className={styles.empty}>发送第一条短信</p>
  return (
    <ScrollArea>
      <ul>
        {found.map((contact) => (
          <li key={contact.agentId}>
            <button
              type="button"
              className={styles.row}
              onClick={() => thread.address(contact.phoneNumber, contact.name)}
            >
              <PhoneAvatar name={contact.name} avatarUrl={contact.avatarUrl} radius={20} />
              <span className={styles.words}>
                <strong>{contact.name}</strong>
                <span>{contact.phoneNumber}</span>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </ScrollArea>
  )
}
