import { stateHolder, type Watchable } from '@/core/holders'
import { type InstallerAnswer, packageInstaller } from '@/platform/packageInstaller'
import { reloadApp } from '@/platform/servedBuild'
import { downloadUpdatePackage, findPackageFault } from './updatePackage'
import type { UpdateInfo } from './versionCheck'

export interface AppUpdateState {
  readonly phase: 'idle' | 'downloading' | 'ready'
  /** 0 to 1 */
  readonly progress: number
  readonly errorText: string | undefined
}

const DOWNLOAD_FAILED = '下载失败或安装包校验不通过，请重试'
const NOT_OPENED = '无法拉起安装器，请改用浏览器下载安装'
const INSTALLER_TEXTS: Partial<Record<InstallerAnswer['kind'], string>> = {
  permissionDenied: '系统拒绝了安装请求，请改用浏览器下载安装',
  fileNotFound: '安装包丢失，请重新下载',
  noAppToOpen: '未找到安装器，请改用浏览器下载安装',
}

export interface AppUpdate {
  readonly state: Watchable<AppUpdateState>
  /** Downloads and installs the package. If it has already been downloaded, only installs it. */
  start(): Promise<void>
  cancel(): void
}

const UNTOUCHED: AppUpdateState = { phase: 'idle', progress: 0, errorText: undefined }

/** In a browser, reloading is enough: the server already has the new version. */
export const updateByReload: AppUpdate = { state: stateHolder(UNTOUCHED), start: async () => reloadApp(), cancel() {} }

/** Downloads a newer version and opens it in the phone's installer. */
export function createAppUpdate(
  info: UpdateInfo,
  installer = packageInstaller,
  download = downloadUpdatePackage,
): AppUpdate {
  const state = stateHolder(UNTOUCHED)
  const fail = (errorText: string) => state.set({ phase: 'idle', progress: 0, errorText })
  /** The current download. A cancelled one may still be ending. */
  let running: AbortController | undefined
  let isInstalling = false
  let verified: File | undefined

  async function install(file: File) {
    if (isInstalling) return
    isInstalling = true
    state.patch({ errorText: undefined })
    try {
      const { kind, message } = await installer.open(file)
      if (kind === 'done') return
      console.debug('拉起安装器失败:', kind, message)
      state.patch({ errorText: INSTALLER_TEXTS[kind] ?? NOT_OPENED })
    } catch (error) {
      console.debug('拉起安装器失败:', error)
      state.patch({ errorText: NOT_OPENED })
    } finally {
      isInstalling = false
    }
  }

  async function fetchAndInstall() {
    const fault = findPackageFault(info)
    if (fault) return fail(fault)
    const own = new AbortController()
    const isCurrent = () => running === own
    running = own
    const isAllowed = await installer.requestPermission().catch(() => false)
    if (!isCurrent()) return
    if (!isAllowed) {
      running = undefined
      return fail('需要安装权限才能更新')
    }
    state.set({ phase: 'downloading', progress: 0, errorText: undefined })
    const file = await download(info, own.signal, (received, total) => {
      if (isCurrent() && total > 0) state.patch({ progress: Math.min(received / total, 1) })
    })
    if (!isCurrent()) return
    running = undefined
    if (!file) return fail(DOWNLOAD_FAILED)
    verified = file
    state.set({ phase: 'ready', progress: 1, errorText: undefined })
    await install(file)
  }

  return {
    state,

    async start() {
      if (running) return
      await (verified ? install(verified) : fetchAndInstall())
    },

    cancel() {
      if (!running) return
      running.abort()
      running = undefined
      fail(DOWNLOAD_FAILED)
    },
  }
}
