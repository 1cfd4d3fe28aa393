import { apiErrorTextOr } from '@/core/api'
import { leaveWork } from '@/shared/keptWork'
import { type AgentDraft, keptEditOf } from '../agentDraft'
import { isBegunCommand, isCompleteCommand } from '../agentJson'
import { isBegunRule, isCompleteRule, saveCommands, saveDisplayRules } from '../api'
import type { UnsavedList, UnsavedLists } from '../edit/unsavedList'

/**
 * Saves the commands and display rules of an agent that was just created. Incomplete ones, and all of them if this fails,
 * are stored for the form for existing agents. Returns a message for the user after a failure.
 */
export async function saveRest(agentId: string, { commands, displayRules }: AgentDraft): Promise<string | undefined> {
  let notice: string | undefined
  async function save<T>(
    list: readonly T[],
    isComplete: (entry: T) => boolean,
    send: (agentId: string, list: readonly T[]) => Promise<void>,
    [what, advice]: readonly [string, string],
  ): Promise<UnsavedList<T> | undefined> {
    let base = list.filter(isComplete)
    try {
      if (base.length > 0) await send(agentId, base)
    } catch (error) {
      base = []
      const reason = apiErrorTextOr(error, '')
      notice = `智能体已创建，但${what}未保存${reason ? `：${reason}` : `，${advice}`}`
    }
    return base.length < list.length ? { list, base } : undefined
  }
  const unsaved: UnsavedLists = {
    unsavedCommands: await save(commands.filter(isBegunCommand), isCompleteCommand, saveCommands, [
      '指令',
      '请到编辑页重新添加',
    ]),
    unsavedRules: await save(displayRules.filter(isBegunRule), isCompleteRule, saveDisplayRules, [
      '正则规则',
      '请到编辑页重试',
    ]),
  }
  if (unsaved.unsavedCommands || unsaved.unsavedRules)
    await leaveWork(keptEditOf(agentId), JSON.stringify(unsaved)).catch((error) =>
      console.debug('保存未完成的内容失败：', error),
    )
  return notice
}
