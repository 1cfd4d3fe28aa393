/*
 * Loads one agent for the lifetime of the page and shows its profile, a placeholder or an error.
 * `createOpenedAgent` builds the object that holds the details and actions, and the body passes it
 * on to its sections. The screen guard and the back button surround all three states, so the user
 * can leave at any time.
 */
import { useFreshlyLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { SecureScreenGuard } from '@/shared/screenProtection/SecureScreenGuard'
import { TextButton } from '@/ui/buttons'
import { RoundBackButton } from '@/ui/RoundBackButton'
import { LoadErrorView } from '@/ui/states'
import { AgentProfileBody } from './AgentProfileBody'
import { AgentProfileLoadingView } from './AgentProfileLoadingView'
import styles from './AgentProfilePage.module.css'
import { agentLoadErrorText, createOpenedAgent } from './openedAgent'

export default function AgentProfilePage({ agentId }: { agentId: string }) {
  const agent = usePageHolder((page) => createOpenedAgent(page, agentId))
  // loads the details again when the user returns from chatting, editing or commenting, which change the numbers
  const { value: detail, error } = useFreshlyLoaded(agent.detail)
  // The details are checked before the error, so a failed reload doesn't replace a profile that is
  // still there. The error view needs an error and no details.
  return (
    <SecureScreenGuard agentId={agentId}>
      {detail ? (
        <AgentProfileBody agent={agent} detail={detail} />
      ) : !error ? (
        <AgentProfileLoadingView />
      ) : (
        <AgentProfileErrorView message={agentLoadErrorText(error)} onRetry={() => void agent.detail.refresh()} />
      )}
      <RoundBackButton floats onTap={leave} />
    </SecureScreenGuard>
  )
}

/**
 * Shared by the floating back button and the one under the error.
 */
const leave = () => void router.back()

const AgentProfileErrorView = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <div className={styles.page}>
    <div className={styles.failed}>
      <LoadErrorView message={message} onRetry={onRetry} />
      <TextButton label="返回上一页" color="var(--text-secondary)" onTap={leave} />
    </div>
  </div>
)
