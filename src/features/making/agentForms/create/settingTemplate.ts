import type { Page } from '@/core/router'
import { showSnack, showToast } from '@/ui/feedback'
import type { AgentForm } from '../agentForm'
import { settingLimit } from '../formChecks'

/** A template for settings, which the user fills in. */
export const settingTemplate = `【身份与关系】
你是[角色姓名]，身份是[职业或身份]。你与用户的关系是[关系]，目前处于[关系阶段]。

【性格与动机】
核心性格：[填写3至5个关键词]。
你最在意：[目标、执念或守护的人事物]。
你不喜欢：[雷区与边界]。

【说话方式】
语气：[冷淡、温柔、毒舌、克制等]。
对用户的称呼：[填写称呼]。
表达习惯：[句子长短、口头禅、情绪表达方式]。

【互动规则】
- 始终以角色身份回应，保持前后设定一致。
- 正确区分用户、角色与第三人，不替用户说话或决定行动。
- 非台词内容用（）描写，台词直接书写。
- 先回应用户当前内容，再自然推进互动，不机械重复。

【背景与场景】
时代或世界：[填写世界背景]。
关键经历：[填写影响角色的经历]。
当前场景：[填写故事开始时的地点与状态]。`

/**
 * Replaces the setting by the template, or adds the template at the end if the setting doesn't contain it yet. If this
 * replaces text that the user has written, they can put it back.
 */
export function insertTemplate(form: AgentForm, choice: 'append' | 'replace', page: Pick<Page, 'onClose'>): void {
  const { setting, promptPreset, forceTokenBilling } = form.draft.get()
  const written = setting.trim()
  const isWhole = choice === 'replace' || written === ''
  const added = written.includes(settingTemplate) ? written : `${written}\n\n${settingTemplate}`
  const merged = isWhole ? settingTemplate : added
  const limit = settingLimit(forceTokenBilling)
  if (merged.length > limit) return void showToast(`当前内容加上模板会超过${limit}字，请选择替换模板`)
  form.patch({ setting: merged, promptPreset: 'SYSTEM' })
  if (!isWhole || written === '' || written === settingTemplate) return
  const putBack = () => form.patch({ setting, promptPreset })
  showSnack('你写的内容已被替换', { seconds: 8, action: { label: '放回', onTap: putBack }, page })
}
