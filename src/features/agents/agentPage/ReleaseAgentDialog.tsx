/*
 * Asks the user to confirm giving up an agent and offers to export its chat first where that
 * applies. `askReleaseConfirmation` creates the export, shows the dialog and waits for the answer,
 * then ends the export. It releases nothing itself: the caller acts on the boolean.
 */
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { createChatExport, exportButtonLabel, showExportDoneSheet } from '@/features/talk/conversations'
import { haptic } from '@/platform/phone'
import type { AgentDetail } from '@/shared/agents'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { showAppDialog } from '@/ui/sheets'
import styles from './ReleaseAgentDialog.module.css'

/**
 * Names just the fields that the dialog reads, so callers need not have the full details.
 */
type ReleasedAgent = Pick<AgentDetail, 'agentId' | 'modelName' | 'isPrivate' | 'cardType'>

const PRIVATE = '这是私密智能体。释放后将永久删除智能体资料，且无法恢复。'
const PUBLIC = '释放后智能体仍可继续使用，但作者会显示为“作者已离开”，你也无法再管理它。'

interface ReleaseAgentDialogProps {
  agent: ReleasedAgent
  chatExport: ReturnType<typeof createChatExport>
  onClose: (isConfirmed: boolean) => void
}

function ReleaseAgentDialog({ agent, chatExport, onClose }: ReleaseAgentDialogProps) {
  const progress = useHolder(chatExport.state)
  // A key is set as long as an export runs. Meanwhile the export and confirm buttons are off and
  // the back guard answers false, but cancelling still works.
  const isExporting = progress.exportingKey !== undefined
  useBackGuard(() => !isExporting)
  // The export button appears for a private agent without a card type, since the export is started
  // as an 'ORDINARY' chat.
  return (
    <section className={styles.dialog}>
      <span className={styles.badge}>
        <Icon name="warning_amber" size={26} />
      </span>
      <h2>是否释放智能体？</h2>
      <p>{agent.isPrivate ? PRIVATE : PUBLIC}</p>
      {agent.isPrivate && !agent.cardType && (
        <button
          type="button"
          className={styles.export}
          disabled={isExporting}
          data-testid="release-export-chat"
          onClick={() => void chatExport.start({ agentId: agent.agentId, kind: 'ORDINARY', name: agent.modelName })}
        >
          {isExporting ? <Spinner size={16} /> : <Icon name="download" size={18} />}
          {exportButtonLabel(progress)}
        </button>
      )}
      <div className={styles.buttons}>
        <SecondaryButton
          label="取消"
          height={46}
          onTap={() => {
            haptic('selection')
            onClose(false)
          }}
        />
        <PrimaryButton
          label="确认释放"
          height={46}
          color="var(--error)"
          testId="release-confirm"
          onTap={
            isExporting
              ? undefined
              : () => {
                  haptic('medium')
                  onClose(true)
                }
          }
        />
      </div>
    </section>
  )
}

/** Leaving it gives up an export that still runs. */
export async function askReleaseConfirmation(agent: ReleasedAgent): Promise<boolean> {
  haptic('medium')
  const closers: (() => void)[] = []
  // Stands in for a page, because the export needs an owner that says whether it is alive and
  // reports its end. Tied to the real page, the export would outlive the dialog.
  const dialog = {
    alive: true,
    onClose(listener: () => void) {
      closers.push(listener)
      // Removes nothing, so each listener stays registered until the dialog ends.
      return () => {}
    },
  }
  const chatExport = createChatExport(dialog, showExportDoneSheet)
  const isConfirmed = await showAppDialog<boolean>(
    ({ close }) => <ReleaseAgentDialog agent={agent} chatExport={chatExport} onClose={close} />,
    { dismissible: 'back' },
  )
  // Comes before the listeners run, so code that checks `alive` from one of them already sees the
  // dialog as closed.
  dialog.alive = false
  for (const close of closers) close()
  // Closing with the back button may give no answer, and that must not count as consent.
  return isConfirmed === true
}
