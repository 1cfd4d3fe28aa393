import { isFailureTold } from '@/core/api'
import type { Page } from '@/core/router'
import { askWithExport } from '@/features/talk/conversations'
import { type AgentDetail, agentDetails, ownAgents } from '@/shared/agents'
import { fetchMyAgents } from '@/shared/agents/ownAgents'
import { changeSurely } from '@/shared/outbox'
import { userProfile } from '@/shared/people/userProfile'
import { showSnack } from '@/ui/feedback'
import { Spinner } from '@/ui/Spinner'
import { showAppDialog } from '@/ui/sheets'
import { releaseAgent } from './api'
import styles from './release.module.css'

type ReleasedAgent = Pick<AgentDetail, 'agentId' | 'agentName' | 'isPrivate' | 'cardType'>

const PRIVATE = '这是私密智能体。释放后将永久删除智能体资料，且无法恢复。'
const PUBLIC = '释放后智能体仍可继续使用，但作者会显示为“作者已离开”，你也无法再管理它。'

const askReleaseConfirmation = ({ agentId, agentName, isPrivate, cardType }: ReleasedAgent): Promise<boolean> =>
  askWithExport({
    title: '是否释放智能体？',
    message: isPrivate ? PRIVATE : PUBLIC,
    confirmLabel: '确认释放',
    chat: isPrivate && !cardType ? { agentId, kind: 'ORDINARY', name: agentName } : undefined,
  })

/** Blocks the app while the agent is being given up. Returns a function that closes the dialog. */
function showReleasingDialog(): () => void {
  let end = () => {}
  void showAppDialog(
    ({ close }) => {
      end = () => close()
      return (
        <div className={styles.releasing}>
          <Spinner size={30} />
          正在释放…
        </div>
      )
    },
    { dismissible: false },
  )
  return () => end()
}

/** Whether the agent is no longer among the user's own. */
const isReleased = async (agentId: string): Promise<boolean> =>
  !(await fetchMyAgents()).some((agent) => agent.agentId === agentId)

const TOOLS = { confirm: askReleaseConfirmation, showProgress: showReleasingDialog }

/** Lets the author give up the agent, after a confirmation. */
export async function startReleaseAgent(
  page: Pick<Page, 'alive' | 'close'>,
  detail: ReleasedAgent,
  { confirm, showProgress } = TOOLS,
): Promise<void> {
  if (!(await confirm(detail)) || !page.alive) return
  const endProgress = showProgress()
  try {
    await changeSurely(
      () => releaseAgent(detail.agentId),
      () => isReleased(detail.agentId),
    )
    endProgress()
    page.close()
  } catch (error) {
    endProgress()
    if (!isFailureTold(error)) showSnack('释放失败，请稍后重试', { seconds: 2, error: true })
    void agentDetails.of(detail.agentId).refresh()
  }
  void ownAgents.refresh()
  void userProfile.refresh()
}
