/*
 * Asks for a yes or no before something is lost, with an export as a third way that leaves the
 * question open. `askWithExport` makes the exporter and a small owner object for it, shows the
 * dialog, and ends the owner's life once the dialog has closed. The dialog reads the exporter's
 * state to label its button and to hold back the confirmation while an export runs.
 */
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { haptic } from '@/platform/phone'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { showAppDialog } from '@/ui/sheets'
import { createChatExport, exportButtonLabel } from './chatExport'
import type { ExportedChat } from './chatExporter'
import { showExportDoneSheet } from './ExportDoneSheet'
import styles from './ExportFirstDialog.module.css'

interface ExportFirstQuestion {
  readonly title: string
  readonly message: string
  readonly confirmLabel: string
  /** The chat that would be lost. If undefined, there is no button for exporting it. */
  readonly chat?: ExportedChat
  /** How dark the page below gets, 0 to 1. */
  readonly barrier?: number
  /** Overrides the dialog's colors. */
  readonly className?: string
  /** The test id of the export button. */
  readonly testId?: string
}

/**
 * The exporter comes from outside, because it has to be ended by the code that waits for the
 * dialog.
 */
interface ExportFirstDialogProps extends ExportFirstQuestion {
  chatExport: ReturnType<typeof createChatExport>
  onClose: (isConfirmed: boolean) => void
}

function ExportFirstDialog(props: ExportFirstDialogProps) {
  const { title, message, confirmLabel, chat, chatExport, onClose, className = '', testId = 'export-first' } = props
  const progress = useHolder(chatExport.state)
  const isExporting = progress.exportingKey !== undefined
  // Answers false while an export runs, so that going back doesn't end it by accident. The cancel
  // button still works then.
  useBackGuard(() => !isExporting)
  const cancel = () => {
    haptic('selection')
    onClose(false)
  }
  // Not given to its button while an export runs, so the user can't confirm the loss of a chat
  // that is still being read.
  const confirm = () => {
    haptic('medium')
    onClose(true)
  }
  return (
    <section className={`${styles.dialog} ${className}`}>
      <span className={styles.badge}>
        <Icon name="warning_amber" size={26} />
      </span>
      <h2>{title}</h2>
      <p>{message}</p>
      {chat && (
        <button
          type="button"
          className={styles.export}
          disabled={isExporting}
          data-testid={testId}
          onClick={() => void chatExport.start(chat)}
        >
          {isExporting ? <Spinner size={16} /> : <Icon name="download" size={18} />}
          {exportButtonLabel(progress)}
        </button>
      )}
      <div className={styles.buttons}>
        <SecondaryButton label="取消" height={46} onTap={cancel} />
        <PrimaryButton
          label={confirmLabel}
          height={46}
          color="var(--error)"
          testId="export-first-confirm"
          onTap={isExporting ? undefined : confirm}
        />
      </div>
    </section>
  )
}

/**
 * Asks the user before an agent is removed for good, and offers to export the chat first. Closing the dialog cancels
 * the export.
 */
export async function askWithExport(question: ExportFirstQuestion): Promise<boolean> {
  haptic('medium')
  // The exporter needs an owner that can tell whether it is alive and when it closes. Here that is
  // the dialog's time on screen, so the object below stands for it and collects the listeners
  // until then.
  const closers: (() => void)[] = []
  const dialog = {
    alive: true,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
  }
  // The sheet follows the look of the chat's kind. Without a chat the value doesn't matter, since
  // there is no button to start an export.
  const look = question.chat?.kind === 'DEZIV' ? 'phone' : 'app'
  const chatExport = createChatExport(dialog, (result) => showExportDoneSheet(result, look))
  const isConfirmed = await showAppDialog<boolean>(
    ({ close }) => <ExportFirstDialog {...question} chatExport={chatExport} onClose={close} />,
    { dismissible: 'back', barrier: question.barrier, careful: true },
  )
  // Set before the listeners run, so one that checks `alive` already finds the dialog gone. This
  // happens after either answer and stops an export that the user left by cancelling.
  dialog.alive = false
  for (const close of closers) close()
  // Only a true answer counts as a yes. A dialog that was closed without one gives false, so the
  // agent is kept.
  return isConfirmed === true
}
