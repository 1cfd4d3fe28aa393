/*
 * Lets the user report a call: the sheet gets a callback that sends the chosen reason, to one
 * service for the 'STANDARD' scene and to another for the rest. Thanks are shown only if the
 * sheet's result is truthy.
 */
import { sendContentReport, sendPhoneAgentReport } from '@/shared/report/api'
import { showReportSheet } from '@/shared/report/ReportSheet'
import { showToast } from '@/ui/feedback'
import type { CallScene } from './api'

export async function reportCall(agentId: string, agentName: string, scene: CallScene): Promise<void> {
  const name = agentName.trim()
  const subject = name ? `举报「${name}」的通话内容` : '举报这次通话的内容'
  const isReported = await showReportSheet(subject, `call ${scene} ${agentId}`, (reasonCode, words) => {
    // `filter(Boolean)` drops missing or blank words, so the tag then stands alone without a
    // trailing space.
    const report = { reasonCode, description: ['[通话举报]', words?.trim()].filter(Boolean).join(' ') }
    return scene === 'STANDARD'
      ? sendContentReport('standard-agent', agentId, report)
      : sendPhoneAgentReport(agentId, report)
  })
  if (isReported) showToast('举报已提交，我们会尽快核实处理')
}
