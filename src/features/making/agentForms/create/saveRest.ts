import { apiErrorTextOr } from '@/core/api'
import { leaveWork } from '@/shared/keptWork'
import { type AgentDraft, keptEditOf } from '../agentDraft'
import { isBegunCommand, isCompleteCommand } from '../agentJson'
import { isCompleteRule, saveCommands, saveDisplayRules } from '../api'
import type { UnsavedLists } from '../edit/unsavedList'

/**
 * Saves the commands and display rules of an agent that was just created. If that fails, returns a message for the
 * user, and stores the lists for the form for existing agents.
 */
export async function saveRest(agentId: string, { commands, displayRules }: AgentDraft): Promise<string | undefined> {
  let notice: string | undefined
  let unsaved: UnsavedLists = {}
  const attempt = async (send: () => Promise<void>, what: string, advice: string, lists: UnsavedLists) => {
    try {
      await send()
    } catch (error) {
      const reason = apiErrorTextOr(error, '')
      notice = `智能体已创建，但${what}未保存${reason ? `：${reason}` : `，${advice}`}`
      unsaved = { ...unsaved, ...lists }
    }
  }
  if (commands.some(isCompleteCommand))
    await attempt(() => saveCommands(agentId, commands), '指令', '请到编辑页重新添加', {
      unsavedCommands: { list: commands.filter(isBegunCommand), base: [] },
    })
  if (displayRules.some(isCompleteRule))
    await attempt(() => saveDisplayRules(agentId, displayRules), '正则规则', '请到编辑页重试', {
      unsavedRules: { list: displayRules, base: [] },
    })
  if (notice)
    await leaveWork(keptEditOf(agentId), JSON.stringify(unsaved)).catch((error) =>
      console.debug('保存未完成的内容失败：', error),
    )
  return notice
}
