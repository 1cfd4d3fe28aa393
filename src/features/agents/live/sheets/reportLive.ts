import { isEndpointMissing } from '@/core/refusals'
import { sendContentReport } from '@/shared/report/api'
import { showReportSheet } from '@/shared/report/ReportSheet'
import { showToast } from '@/ui/feedback'
import { countGraphemes, cutGraphemes } from '@/ui/text/graphemes'
import type { LiveMessage } from '../records/messages'
import { NAMELESS } from '../records/viewer'
import type { LiveRoom } from '../room/liveRoom'

const LONGEST_QUOTE = 80

/** Shortens a long comment without splitting an emoji. */
const quote = (line: string): string =>
  `[弹幕] ${countGraphemes(line) > LONGEST_QUOTE ? `${cutGraphemes(line, LONGEST_QUOTE)}…` : line}`

interface Reported {
  /** The reported text, with the name of who said it. */
  readonly line?: string
  readonly title?: string
}

/** Reports a room or something that was said there. Older services only accept a report on the agent. */
async function report({ roomId, state }: Pick<LiveRoom, 'roomId' | 'state'>, { line = '', title }: Reported) {
  const name = state.get().room.name.trim()
  const subject = title ?? (line ? '举报这条弹幕' : name ? `举报直播间「${name}」` : '举报直播间')
  const isReported = await showReportSheet(subject, `live-room ${roomId} ${line}`, async (reasonCode, text) => {
    const description = [line && quote(line), text].filter(Boolean).join(' ')
    try {
      await sendContentReport('live-room', roomId, { reasonCode, description: description || undefined })
    } catch (error) {
      if (!isEndpointMissing(error)) throw error
      const described = ['[直播间举报]', description].filter(Boolean).join(' ')
      await sendContentReport('standard-agent', roomId, { reasonCode, description: described })
    }
  })
  if (isReported) showToast('举报已提交，我们会尽快核实处理')
}

const leaveField = () => (document.activeElement as HTMLElement | null)?.blur()

export const reportRoom = (room: LiveRoom): Promise<void> => report(room, {})

export async function reportSentence(room: LiveRoom, content: string) {
  if (!content.trim()) return
  leaveField()
  await report(room, { line: `主播：${content.trim()}`, title: '举报主播的这句话' })
}

export async function reportComment(room: LiveRoom, { content, sender }: LiveMessage) {
  if (!sender || !content.trim()) return
  leaveField()
  const said = content.trim()
  await report(room, { line: sender.name === NAMELESS ? said : `${sender.name}：${said}` })
}
