/*
 * Draws the pill for update requests from the state of `createUpdateRequest`: readers get a
 * button, authors the number of people waiting.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { Icon } from '@/ui/Icon'
import styles from './UpdateRequestButton.module.css'
import { createUpdateRequest } from './updateRequest'

export function UpdateRequestButton({ authorId }: { authorId: string }) {
  const request = usePageHolder(() => createUpdateRequest(authorId))
  const { loading, busy, isSelf, requestedToday, todayCount } = useHolder(request.state)
  if (loading) return null
  // On their own page authors can't ask themselves, so this is plain text without a tap action.
  if (isSelf)
    return (
      <span className={styles.pill}>
        <Icon name="groups" size={16} />
        {todayCount > 0 ? `${todayCount} 人在等更新` : '今天还没人求更新'}
      </span>
    )
  // Disabled in the same two cases in which `ask` returns without sending.
  return (
    <button
      type="button"
      className={styles.pill}
      disabled={busy || requestedToday}
      aria-busy={busy}
      onClick={() => void request.ask()}
    >
      <Icon name={requestedToday ? 'check' : 'campaign'} size={16} />
      {requestedToday ? '求过了' : '求更新'}
    </button>
  )
}
