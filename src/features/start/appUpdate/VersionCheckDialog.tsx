/*
 * Lets the user ask for a version check and shows it as waiting, failed, up to date or update
 * found. The check lives in a holder, so a retry refreshes it inside the same dialog. A found
 * update is handed out as the dialog's result, and only after this dialog has closed does the
 * update dialog open.
 */
import { type AsyncHolder, asyncHolder, useLoaded } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { showAppDialog } from '@/ui/sheets'
import { showUpdateDialog } from './UpdateDialog'
import styles from './VersionCheckDialog.module.css'
import { checkAppVersion, type UpdateInfo, type VersionCheckResult } from './versionCheck'

interface VersionCheckDialogProps {
  check: AsyncHolder<VersionCheckResult>
  /**
   * Called without an update when there is nothing to go on with.
   */
  onClose: (update?: UpdateInfo) => void
}

function VersionCheckDialog({ check, onClose }: VersionCheckDialogProps) {
  const { loading, value, error } = useLoaded(check)
  // Serves both buttons of the result view. When the version is current, value.update is
  // undefined, so the dialog closes and no other follows.
  const close = () => {
    haptic()
    onClose(value?.update)
  }
  // Comes before the error check, so that a retry shows the spinner even if the holder still has
  // the old failure.
  if (loading)
    return (
      <section className={styles.card}>
        <Spinner size={40} />
        <p className={styles.wait}>正在检查更新...</p>
      </section>
    )
  if (error || !value)
    return (
      <section className={styles.card}>
        <Icon name="error_outline" size={44} color="var(--error)" />
        <h2>检查失败</h2>
        <p>请检查网络后重试</p>
        <div className={styles.choice}>
          <SecondaryButton label="关闭" height={44} onTap={onClose} />
          <PrimaryButton label="重试" height={44} glow={false} onTap={() => void check.refresh()} />
        </div>
      </section>
    )
  const { installedVersion, update } = value
  return (
    <section className={styles.card}>
      <span className={styles.mark} data-found={update ? '' : undefined}>
        <Icon name={update ? 'system_update' : 'check'} size={26} />
      </span>
      <h2>{update ? '发现新版本' : '已是最新版本'}</h2>
      <p>{update ? `新版本 v${update.newVersion} 可用` : `当前版本 v${installedVersion}`}</p>
      <div className={styles.choice}>
        {update ? (
          <PrimaryButton label="查看更新" height={44} glow={false} onTap={close} />
        ) : (
          <SecondaryButton label="好的" height={44} onTap={close} />
        )}
      </div>
    </section>
  )
}

/** Checks for an update at the user's request, and offers it. */
export async function showVersionCheckDialog() {
  // A new holder for each call, so an earlier answer is never shown again.
  const check = asyncHolder(() => checkAppVersion())
  const update = await showAppDialog<UpdateInfo>(({ close }) => <VersionCheckDialog check={check} onClose={close} />, {
    dismissible: 'back',
  })
  // Closing the dialog in another way gives no update either, and then it ends here.
  if (update) await showUpdateDialog(update)
}
