/*
 * Loads all entries of a chat history, joins them into one text and passes it on as a file to
 * share. One export runs at a time, and the symbol in `running` identifies it. A change of user
 * clears that symbol, so an export that is still loading finds that it no longer owns the slot and
 * stops without sharing.
 */
import { session } from '@/core/session'
import { shareTextFile } from '@/platform/textFile'
import { exportFileName, formatExportTime } from '@/shared/chatRecords'
import { hideSnack, showSnack, showToast, tellFailure } from '@/ui/feedback'
import { markAiGenerated } from '@/ui/text/markAiGenerated'
import type { ChatHistoryEntry, ChatHistorySource } from '../search/chatHistory'
import { SAVED_INSTEAD } from './ExportDoneSheet'

function writeLine({ time, special, speaker, text, aiGenerated }: ChatHistoryEntry): string {
  const start = time ? `${formatExportTime(time)} ` : ''
  if (special) return `${start}【${text}】`
  const line = `${start}${speaker}：${text}`
  return aiGenerated ? markAiGenerated(line) : line
}

const buildExportText = (name: string, entries: readonly ChatHistoryEntry[], now: Date): string =>
  [
    '本文件中标注为 AI 的内容由人工智能生成',
    `与「${name}」的聊天记录`,
    `导出时间：${formatExportTime(now)}`,
    `共 ${entries.length} 条`,
    '',
    ...entries.map(writeLine),
    '',
  ].join('\n')

/**
 * Each export has its own symbol, not a flag, so an old one can't mistake the next user's export
 * for itself.
 */
let running: symbol | undefined
// The next user must not receive the previous user's chat.
session.onUserChange(() => {
  if (running) hideSnack()
  running = undefined
})

/** Shares a whole chat as a text file, and tells the user if that fails. */
export async function exportChatRecords(source: ChatHistorySource): Promise<void> {
  if (running) return
  const mine = Symbol()
  running = mine
  // stays until the export is done, which may take minutes
  showSnack('正在整理聊天记录…', { seconds: 150 })
  try {
    const entries = await source.loadAllEntries()
    // The user may have changed while the entries were loading.
    if (running !== mine) return
    if (entries.length === 0) return showToast('还没有聊天记录')
    const now = new Date()
    const text = buildExportText(source.name, entries, now)
    const file = new File([text], exportFileName(source.name, now), { type: 'text/plain' })
    const end = await shareTextFile(file, `与「${source.name}」的聊天记录（${entries.length} 条）`)
    if (end === 'saved') showToast(SAVED_INSTEAD)
  } catch (error) {
    if (running === mine) tellFailure(error, '导出失败，请稍后重试', showToast)
  } finally {
    // Without this check, an outdated export would release the slot and hide the snack of a newer
    // one.
    if (running === mine) {
      running = undefined
      hideSnack()
    }
  }
}
