import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import { UsageReminderHost } from '@/features/start/startup/UsageReminderHost'
import { FailedPage } from '@/ui/FailedPage'
import { FeedbackHost } from '@/ui/feedback'
import { WaitingPage } from '@/ui/WaitingPage'
import styles from './AppRoot.module.css'

/**
 * The phone-sized area that contains everything: the pages, and above them the messages that can appear on any page.
 */
export function AppRoot() {
  return (
    <div className={styles.screen}>
      <UsageReminderHost>
        <PageStack stack={stack} failed={FailedPage} waiting={WaitingPage} />
        <FeedbackHost />
      </UsageReminderHost>
    </div>
  )
}
