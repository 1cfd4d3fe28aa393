import { isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showToast } from '@/ui/feedback'
import {
  type ExportedChat,
  type ExportedChatFile,
  type ExportTools,
  exportErrorText,
  runChatExport,
} from './chatExporter'

export interface ExportProgress {
  /** The chat that is being exported. Undefined if there is none. */
  readonly exportingKey: string | undefined
  readonly readCount: number
  /** Seconds left of a pause that the service has asked for. */
  readonly waitSeconds: number
}

const IDLE: ExportProgress = { exportingKey: undefined, readCount: 0, waitSeconds: 0 }

export const exportKeyOf = ({ kind, agentId }: Pick<ExportedChat, 'kind' | 'agentId'>): string => `${kind}:${agentId}`

export const exportWaitLabel = (seconds: number): string => `导出量较大，稍候自动继续…（${seconds} 秒）`

/** For a single button that starts the export and shows its progress. */
export function exportButtonLabel({ exportingKey, readCount, waitSeconds }: ExportProgress): string {
  if (exportingKey === undefined) return '先导出聊天记录'
  return waitSeconds > 0 ? exportWaitLabel(waitSeconds) : `正在导出，已读取 ${readCount} 条`
}

/**
 * Exports chats for a page or dialog, one at a time. Closing the page cancels the export without a message. `showDone`
 * offers the file to the user.
 */
export function createChatExport(
  page: Pick<Page, 'alive' | 'onClose'>,
  showDone: (result: ExportedChatFile) => unknown,
  tools?: ExportTools,
) {
  const state = stateHolder(IDLE)
  const left = new AbortController()
  page.onClose(() => left.abort())

  return {
    state: state as Watchable<ExportProgress>,
    async start(chat: ExportedChat): Promise<void> {
      if (state.get().exportingKey !== undefined) return
      haptic()
      state.set({ ...IDLE, exportingKey: exportKeyOf(chat) })
      const callbacks = {
        onRead: (readCount: number) => state.patch({ readCount }),
        onWait: (waitSeconds: number) => state.patch({ waitSeconds }),
        signal: left.signal,
      }
      try {
        const result = await runChatExport(chat, callbacks, tools)
        state.set(IDLE)
        if (page.alive) showDone(result)
      } catch (error) {
        if (page.alive && !isFailureTold(error)) showToast(exportErrorText(error))
      } finally {
        state.set(IDLE)
      }
    },
  }
}
