/*
 * Checks the contents of an agent draft and words the messages for the user.
 * `missingRequiredFields` collects the headings of empty required fields and `tellMissing` turns
 * them into one sentence, while the two list checks stop at the first fault and return undefined
 * if there is none. Nothing here changes the draft or keeps state, and the list checks count
 * graphemes after trimming.
 */
import { countGraphemes } from '@/ui/text/graphemes'
import type { AgentDraft, DialogueExample, WorldBookEntry } from './agentDraft'
import { settingTemplate } from './create/settingTemplate'
import { MOST_ENTRIES, MOST_EXAMPLES } from './readAgentDraft'

/**
 * The messages below repeat these numbers as text, so a changed limit needs its message changed,
 * too.
 */
export const LIMITS = {
  name: 20,
  introduction: 50_000,
  openingRemarks: 500,
  setting: 5000,
  /** For agents that are billed by tokens. */
  longSetting: 50_000,
  entry: 500,
  keyword: 20,
  keywords: 10,
  userText: 300,
  reply: 500,
} as const

export const settingLimit = (forceTokenBilling: boolean) => (forceTokenBilling ? LIMITS.longSetting : LIMITS.setting)

export const UPLOADING = '图片还在上传中，请稍后再保存'

/** Each check returns an error message for the user, or undefined. */
type Fault = string | undefined

/** New forms start with the template. If the user hasn't changed it, the field counts as empty. */
const isOnlyTemplate = ({ setting }: AgentDraft) => setting.trim() === settingTemplate

/** Returns the headings of the missing fields. */
export function missingRequiredFields(draft: AgentDraft): string[] {
  const fields: [name: string, isThere: boolean][] = [
    ['背景图片', draft.pictureUrl.trim() !== ''],
    ['智能体姓名', draft.name.trim() !== ''],
    ['性别', draft.sex !== 0],
    ['对外简介', draft.introduction.trim() !== ''],
    ['作者导语', draft.motto.trim() !== ''],
    ['设定', draft.setting.trim() !== '' && !isOnlyTemplate(draft)],
    ['分类', Boolean(draft.categoryId?.trim())],
  ]
  return fields.filter(([, isThere]) => !isThere).map(([name]) => name)
}

/**
 * `missing` holds headings from `missingRequiredFields`. The setting is recognised by its heading,
 * so both functions must use the same word.
 */
export function tellMissing(missing: readonly string[], draft: AgentDraft): string {
  // the field doesn't look empty, so the message says what is missing
  const setting = isOnlyTemplate(draft) ? '设定（模板里的方括号要换成角色自己的内容）' : '设定'
  return `请完善以下必填项：${missing.map((name) => (name === '设定' ? setting : name)).join('、')}`
}

export function checkWorldBook(entries: readonly WorldBookEntry[]): Fault {
  if (entries.length > MOST_ENTRIES) return '世界书最多30条'
  let total = 0
  for (const { keywords, secondaryKeywords, content } of entries) {
    const length = countGraphemes(content.trim())
    // An entry without content adds nothing to the total, and its keywords aren't checked. It
    // still counts towards the number of entries above.
    if (length === 0) continue
    if (length > LIMITS.entry) return '单条世界书内容不能超过500字'
    if ([...keywords, ...secondaryKeywords].some((word) => countGraphemes(word.trim()) > LIMITS.keyword))
      return '世界书关键词不能超过20字'
    if (Math.max(keywords.length, secondaryKeywords.length) > LIMITS.keywords) return '每条世界书最多10个关键词'
    if (keywords.length === 0 && secondaryKeywords.length > 0) return '填了二级关键词就必须填一级关键词'
    total += length
  }
  return total > 8000 ? '世界书合计不能超过8000字' : undefined
}

export function checkDialogueExamples(examples: readonly DialogueExample[]): Fault {
  if (examples.length > MOST_EXAMPLES) return '说话示例最多填写4组'
  let total = 0
  for (const { userText, agentReplies } of examples) {
    const asked = countGraphemes(userText.trim())
    const replies = agentReplies.map((reply) => countGraphemes(reply.trim())).filter((length) => length > 0)
    if (asked === 0 && replies.length === 0) continue
    if (asked === 0 || replies.length === 0) return '每组说话示例都要填写用户话语和角色回复'
    if (asked > LIMITS.userText) return '示例中的用户话语不能超过300字'
    if (replies.some((length) => length > LIMITS.reply)) return '单条角色示例回复不能超过500字'
    // The sum starts at `asked`: a user text of 100 with replies of 200 and 300 adds 600. Four
    // groups with one full reply each would make 3200, so the total is a limit of its own.
    total += replies.reduce((sum, length) => sum + length, asked)
  }
  return total > 1800 ? '全部说话示例合计不能超过1800字' : undefined
}
