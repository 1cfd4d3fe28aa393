import { ApiException, apiErrorTextOr, hasCode } from '@/core/api'
import { exportFileName, exportSpeakerLabel, formatExportTime, isAiRole, toPlainTexts } from '@/shared/chatRecords'
import { type DelistedMessage, delistedAgentName, fetchMessagesAfter, type MessageCursor } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { markAiGenerated } from '@/ui/text/markAiGenerated'

/** The chat to export. Its agent may no longer exist. */
export type ExportedChat = Pick<ConversationRef, 'agentId' | 'kind' | 'name'>

export interface ExportedChatFile {
  readonly file: File
  readonly agentName: string
  readonly lineCount: number
}

interface ExportCallbacks {
  /** Called with the number of messages read so far. */
  onRead(count: number): void
  /** Called every second during a pause that the service has asked for, with the seconds left. The last call has 0. */
  onWait(seconds: number): void
  /** Cancels the export. */
  signal?: AbortSignal
}

export interface ExportTools {
  now(): Date
  wait(ms: number): Promise<unknown>
}

const PAGE_SIZE = 500
const PAUSE_SECONDS = 60
/** The limit for a whole export. After that, it fails. */
const MOST_PAUSES = 5

const realTools: ExportTools = {
  now: () => new Date(),
  wait: (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
}

class NothingToExport extends Error {
  override name = 'NothingToExport'
}

const interrupted = () => new ApiException('导出中断：聊天记录没有读完，请稍后重试')

export const exportErrorText = (error: unknown): string =>
  error instanceof NothingToExport ? '没有可导出的聊天记录' : apiErrorTextOr(error, '导出失败，请稍后重试')

const LONGEST_QUOTE = 40

function shortenQuote(quote: string): string {
  const characters = [...quote.replace(/\n/g, ' ')]
  return characters.length > LONGEST_QUOTE ? `${characters.slice(0, LONGEST_QUOTE).join('')}…` : characters.join('')
}

/** Writes one message of a chat or of the messenger as a line of the file. */
export function formatExportLine(
  kind: ConversationRef['kind'],
  message: Pick<DelistedMessage, 'role' | 'createdAt' | 'hasReset'>,
  agentName: string,
  text: string,
  quote = '',
): string {
  const { role, createdAt, hasReset } = message
  const start = createdAt ? `${formatExportTime(createdAt)} ` : ''
  if (kind === 'DEZIV') {
    if (role === 'SYSTEM') return `${start}【${text}】`
    const reply = quote && `（回复「${shortenQuote(quote)}」）`
    return role === 'USER' ? `${start}我：${reply}${text}` : markAiGenerated(`${start}${agentName}：${reply}${text}`)
  }
  const line = `${start}${exportSpeakerLabel(role, agentName)}：${text}${hasReset ? '（已重置）' : ''}`
  return isAiRole(role) ? markAiGenerated(line) : line
}

const writeHead = (agentId: string, agentName: string, now: Date): string =>
  [
    '本文件中标注为 AI 的内容由人工智能生成',
    `与「${agentName}」的聊天记录`,
    `智能体编号：${agentId}`,
    `导出时间：${formatExportTime(now)}`,
    '智能体被删除后名字可能显示为「已删除的智能体」；图片、语音只保留文字说明或链接；作者设置的显示规则不再生效，以下为原文。',
    '',
    '',
  ].join('\n')

async function writePage(kind: ConversationRef['kind'], messages: readonly DelistedMessage[], agentName: string) {
  const plain = await toPlainTexts([...messages.map(({ content }) => content), ...messages.map(({ quote }) => quote)])
  return messages.flatMap((message, place) => {
    const text = plain[place]
    return text ? `${formatExportLine(kind, message, agentName, text, plain[place + messages.length])}\n` : []
  })
}

/**
 * Writes a whole chat into a text file. It is loaded page by page, because it may contain years of messages. If the
 * service refuses too many requests, the export pauses and then continues. It throws if the chat can't be read to its
 * end.
 */
export async function runChatExport(
  chat: ExportedChat,
  { onRead, onWait, signal }: ExportCallbacks,
  { now, wait }: ExportTools = realTools,
): Promise<ExportedChatFile> {
  const { kind, agentId } = chat
  const agentName = delistedAgentName(chat)
  const startedAt = now()
  let pauses = 0

  async function pause() {
    for (let left = PAUSE_SECONDS; left > 0; left--) {
      onWait(left)
      await wait(1000)
      signal?.throwIfAborted()
    }
    onWait(0)
  }
  async function fetchPage(cursor: MessageCursor) {
    for (;;) {
      signal?.throwIfAborted()
      try {
        return await fetchMessagesAfter(kind, agentId, PAGE_SIZE, cursor)
      } catch (error) {
        if (!hasCode(error, 42900) || pauses >= MOST_PAUSES) throw error
        pauses++
        await pause()
      }
    }
  }

  // Browsers keep blobs outside of the page's memory, and large ones on the disk.
  const parts = [new Blob([writeHead(agentId, agentName, startedAt)])]
  let lineCount = 0
  let readCount = 0
  for (let cursor: MessageCursor = {}; ; ) {
    const { messages, after, hasMore } = await fetchPage(cursor)
    const lines = await writePage(kind, messages, agentName)
    if (lines.length > 0) parts.push(new Blob(lines))
    lineCount += lines.length
    readCount += messages.length
    onRead(readCount)
    if (!hasMore) break
    const last = messages.at(-1)
    const next = { place: after.place ?? last?.place, id: after.id ?? last?.id }
    const standsStill = next.id === cursor.id && next.place === cursor.place
    if (!last || !next.id || !next.place || standsStill) throw interrupted()
    cursor = next
  }
  signal?.throwIfAborted()
  if (lineCount === 0) throw new NothingToExport()
  parts.push(new Blob([`\n共 ${lineCount} 条\n`]))
  return { file: new File(parts, exportFileName(agentName, startedAt), { type: 'text/plain' }), agentName, lineCount }
}
