/*
 * Draws the subscribe button from the state that `createSubscription` loads and changes; a tap
 * just calls `toggle`.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { Icon } from '@/ui/Icon'
import styles from './AuthorIdentityBlock.module.css'
import { createSubscription } from './subscription'

/** Turns notices about the author's new agents on and off. */
export function AuthorSubscribeButton({ authorId }: { authorId: string }) {
  // Creating the subscription sends a request, so it is held by the page and not made anew for
  // each render.
  const subscription = usePageHolder(() => createSubscription(authorId))
  const { subscribed, busy } = useHolder(subscription.state)
  // Undefined means unknown, not unsubscribed: a button shown now could offer the wrong action.
  if (subscribed === undefined) return null
  return (
    <button
      type="button"
      className={styles.subscribe}
      data-on={subscribed ? '' : undefined}
      title={subscribed ? '已订阅作者，点击取消' : '订阅作者上新通知'}
      aria-label={subscribed ? '已订阅作者，点击取消' : '订阅作者上新通知'}
      aria-busy={busy}
      onClick={() => void subscription.toggle()}
    >
      <Icon name={subscribed ? 'notifications_active' : 'notifications_none'} size={16} />
      {subscribed ? '已订阅' : '订阅'}
    </button>
  )
}
