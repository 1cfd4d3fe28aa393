import { pickBool, pickInt, pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readObjectList, timeAt } from '@/core/json'

/** Where an agent lives: in the app itself or in the simulated phone's messenger. */
export type AgentKind = 'ORDINARY' | 'SIM_QQ'

/** The result of the safety check for one part of an agent. */
export interface ReviewSection {
  readonly section: string
  readonly decision: string
  readonly reason: string
  /** The text that was objected to. */
  readonly quote: string
}

/** Something attached to the agent, such as a command, that is checked with it. */
export interface ReviewSideItem {
  readonly kind: string
  readonly key: string
  readonly state: number | undefined
  readonly reason: string
}

export const REVIEW_PASSED = 1
export const REVIEW_REJECTED = 2
/** A person is reviewing the agent. */
export const REVIEW_MANUAL = 3

/** The state of an agent's safety check. */
export interface ContentReviewStatus {
  /** 0: running, 1: passed, 2: rejected, 3: reviewed by a person. */
  readonly state: number | undefined
  readonly reason: string
  readonly sections: readonly ReviewSection[]
  readonly manualReason: string
  readonly deadlineAt: Date | undefined
  readonly canChat: boolean
  readonly canAppeal: boolean
  readonly sideItems: readonly ReviewSideItem[]
}

/** Ten digits are seconds, thirteen are milliseconds. */
function pickMoment(object: JsonObject, keys: readonly string[]): Date | undefined {
  const value = pickInt(object, keys) ?? 0
  return value > 0 ? timeAt(value > 99_999_999_999 ? value : value * 1000) : undefined
}

const parseSection = (item: JsonObject): ReviewSection => ({
  section: pickTextOr(item, ['section']),
  decision: pickTextOr(item, ['decision']),
  reason: pickTextOr(item, ['reason']),
  quote: pickTextOr(item, ['quote']),
})

const parseSideItem = (item: JsonObject): ReviewSideItem => ({
  kind: pickTextOr(item, ['kind']).toUpperCase(),
  key: pickTextOr(item, ['key']),
  state: pickInt(item, ['state']),
  reason: pickTextOr(item, ['reason']),
})

export function parseContentReviewStatus(data: unknown): ContentReviewStatus | undefined {
  const object = asJsonObject(data)
  if (!object) return undefined
  return {
    state: pickInt(object, ['state']),
    reason: pickTextOr(object, ['reason']),
    sections: readObjectList(object.sections, parseSection),
    manualReason: pickText(object, ['manual_reason', 'manualReason']) ?? '',
    deadlineAt: pickMoment(object, ['deadline_at', 'deadlineAt']),
    canChat: pickBool(object, ['can_chat', 'canChat'], true),
    canAppeal: pickBool(object, ['can_appeal', 'canAppeal'], false),
    sideItems: readObjectList(object.side_items ?? object.sideItems, parseSideItem),
  }
}

/** Whether the author must be told: the agent was rejected, is reviewed by a person, or can't chat yet. */
export const reviewNeedsSheet = ({ state, canChat }: ContentReviewStatus): boolean =>
  state === REVIEW_REJECTED || state === REVIEW_MANUAL || (state === 0 && !canChat)

/** The states of the commands that can't be used at the moment, by command id. */
export function commandReviewStates({ sideItems }: ContentReviewStatus): ReadonlyMap<string, number> {
  const states = new Map<string, number>()
  for (const { kind, key, state } of sideItems)
    if (kind === 'COMMAND' && key && state !== undefined && [0, REVIEW_REJECTED, REVIEW_MANUAL].includes(state))
      states.set(key, state)
  return states
}

const SECTION_LABELS: Readonly<Record<string, string>> = {
  公开资料: 'PUBLIC PUBLIC_PROFILE PROFILE',
  名称: 'NAME',
  简介: 'INTRO DESCRIPTION',
  签名: 'SIGNATURE',
  设定: 'PROMPT SETTING FULL_PROMPT PROMOTE MODEL_PROMPT',
  世界书: 'WORLD_BOOK WORLDBOOK',
  说话示例: 'EXAMPLES DIALOGUE_EXAMPLES',
  标签: 'TAGS TAG',
  图片: 'IMAGES IMAGE',
  头像: 'AVATAR',
  美化简介: 'BEAUTY BEAUTY_INTRO',
  开场白: 'OPENING OPENINGS GREETING',
  戳一戳文案: 'POKE',
  相册: 'ALBUM',
  角色设定: 'CHARACTERS CHARACTER',
  规则: 'RULES',
  结局: 'ENDINGS',
  直播设定: 'LIVE',
  指令: 'COMMAND',
  显示正则: 'REGEX REGEX_SET',
  关系网: 'EDGE',
}

/** Turns "world_book#2" into "世界书". Unknown parts keep their name. */
export function sectionLabel(section: string): string {
  const text = section.trim()
  if (!text) return '内容'
  const key = text.toUpperCase().split(/[#:\s]/, 1)[0] ?? ''
  return Object.keys(SECTION_LABELS).find((label) => SECTION_LABELS[label]?.split(' ').includes(key)) ?? text
}

const SIDE_LABELS: Readonly<Record<string, string>> = { COMMAND: '指令', REGEX_SET: '显示正则', EDGE: '关系网连线' }

/** The objections that the author sees. */
export function reviewRows({ sections, sideItems }: ContentReviewStatus): ReviewSection[] {
  const rejected = sections.filter(({ decision }) => decision.toUpperCase() === 'REJECT')
  const switchedOff = sideItems
    .filter(({ state }) => state === REVIEW_REJECTED)
    .map(({ kind, reason }) => ({
      section: SIDE_LABELS[kind] ?? '附属内容',
      decision: 'REJECT',
      reason: reason ? `${reason}（该项已停用）` : '该项已停用',
      quote: '',
    }))
  return [...(rejected.length > 0 ? rejected : sections.filter(({ reason }) => reason)), ...switchedOff]
}
