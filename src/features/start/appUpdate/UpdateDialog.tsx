/*
 * Shows the dialog for a newer version and carries the user through download, installation,
 * failure and retry. An updater made for this one dialog holds phase, progress and error, and the
 * dialog redraws from its state. The buttons start or cancel it, and closing the dialog ends its
 * work in any case.
 */
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { hasHost } from '@/platform/host'
import { openInBrowser } from '@/platform/openInBrowser'
import { isWebAddress } from '@/shared/webPage'
import { PrimaryButton, SecondaryButton, TextButton } from '@/ui/buttons'
import { showToast, tellFailure } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { showAppDialog } from '@/ui/sheets'
import { type AppUpdate, type AppUpdateState, createAppUpdate, updateByReload } from './appUpdate'
import styles from './UpdateDialog.module.css'
import type { UpdateInfo } from './versionCheck'

interface UpdateDialogProps {
  info: UpdateInfo
  update: AppUpdate
  onLater: () => void
}

/**
 * During a download the only button is the one that cancels, and a compulsory update does not even
 * have that. The back guard reads the phase from the holder when it is asked, not from the last
 * drawing. Otherwise the main button says install again when ready, retry after an error and
 * update now in the remaining case.
 */
function UpdateDialog({ info, update, onLater }: UpdateDialogProps) {
  const { newVersion, description, mustUpdate, apkUrl } = info
  const { phase, progress, errorText } = useHolder(update.state)
  const isDownloading = phase === 'downloading'
  // A download is only cancelled by "取消下载", not by the back key or a stray tap.
  useBackGuard(() => update.state.get().phase !== 'downloading')
  // The browser is a second way for when the download failed or the installation may need another
  // try, and only if the address is one for the web.
  const canBrowse = (errorText !== undefined || phase === 'ready') && isWebAddress(apkUrl)
  const browse = () =>
    void openInBrowser(apkUrl).catch((error) => tellFailure(error, '无法打开浏览器，请稍后重试', showToast))
  return (
    <section className={styles.card} data-testid="app-update">
      <span className={styles.badge}>
        <Icon name="system_update" size={28} />
      </span>
      <h2 className={styles.title}>发现新版本 v{newVersion}</h2>
      {description && <p className={styles.notes}>{description}</p>}
      {phase !== 'idle' && <DownloadProgress phase={phase} progress={progress} />}
      {errorText && (
        <p className={styles.error} role="alert">
          {errorText}
        </p>
      )}
      {isDownloading ? (
        !mustUpdate && <TextButton label="取消下载" color="var(--text-secondary)" onTap={update.cancel} />
      ) : (
        <>
          <PrimaryButton
            label={phase === 'ready' ? '重新安装' : errorText === undefined ? '立即更新' : '重试'}
            onTap={() => void update.start()}
          />
          {canBrowse && <SecondaryButton label="用浏览器下载安装" onTap={browse} />}
          {!mustUpdate && <TextButton label="稍后再说" color="var(--text-secondary)" onTap={onLater} />}
        </>
      )}
    </section>
  )
}

/**
 * Progress runs from 0 to 1, which is also the default range of the progress element: 0.256 reads
 * 25.6%.
 */
const DownloadProgress = ({ phase, progress }: Pick<AppUpdateState, 'phase' | 'progress'>) => (
  <div className={styles.progress} data-ready={phase === 'ready' || undefined}>
    <progress className={styles.bar} value={progress} aria-label="下载进度" />
    <p>{phase === 'ready' ? '下载完成，正在安装...' : `下载中 ${(progress * 100).toFixed(1)}%`}</p>
  </div>
)

/**
 * Offers a newer version. Returns true if the user postponed it, undefined if the dialog was closed otherwise. Closing
 * it cancels a running download.
 */
export async function showUpdateDialog(info: UpdateInfo): Promise<true | undefined> {
  // Without a host there is nothing to download into, so the update is done by reloading.
  const update = hasHost() ? createAppUpdate(info) : updateByReload
  try {
    return await showAppDialog<true>(
      ({ close }) => <UpdateDialog info={info} update={update} onLater={() => close(true)} />,
      { dismissible: !info.mustUpdate },
    )
  } finally {
    // Also runs after a postponed update or a failing dialog, so cancel has to cope with nothing
    // being under way.
    update.cancel()
  }
}
