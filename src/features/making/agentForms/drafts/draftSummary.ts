import { type JsonObject, readObjectList, readRawText, readText, readTime } from '@/core/json'
import { formatAge, formatDate } from '@/ui/text/times'
import type { LeftCreation } from '../create/leftCreation'

/** A draft of a new agent, as shown in the draft box. */
export interface DraftSummary {
  readonly draftId: string
  readonly avatarUrl: string
  readonly name: string
  readonly introduction: string
  readonly updatedAt: Date | undefined
  readonly forceTokenBilling: boolean
  /** Set if the service no longer has the draft, but the device still stores text of it. */
  readonly left?: LeftCreation
}

const readSummary = (draft: JsonObject): DraftSummary => ({
  draftId: readText(draft.draft_id),
  avatarUrl: readText(draft.avatar_url),
  name: readText(draft.model_name),
  introduction: readText(draft.model_introduction),
  updatedAt: readTime(draft.update_time),
  forceTokenBilling: draft.force_token_billing === true || readRawText(draft.force_token_billing) === '1',
})

/** Newest first, drafts without a valid time last. Drafts of type 1 belong to another form, and are left out. */
export const readDraftSummaries = (list: unknown): DraftSummary[] =>
  readObjectList(list, (draft) => (readText(draft.type) === '1' ? undefined : readSummary(draft)))
    .filter((draft) => draft !== undefined && draft.draftId !== '')
    .map((draft) => draft as DraftSummary)
    .sort((a, b) => (b.updatedAt?.getTime() ?? 0) - (a.updatedAt?.getTime() ?? 0))

/** Returns which of the three most important fields are empty. */
export function missingDraftItems({ avatarUrl, name, introduction }: DraftSummary): string[] {
  const items: [label: string, text: string][] = [
    ['形象', avatarUrl],
    ['名字', name],
    ['简介', introduction],
  ]
  return items.filter(([, text]) => text === '').map(([label]) => label)
}

/** For example "5 分钟前编辑". Empty if the time is unknown. */
export const formatDraftEditTime = (time: Date | undefined, now?: Date): string =>
  time ? `${formatAge(time, { days: 30, date: (day) => `${formatDate(day)} `, space: ' ' }, now)}编辑` : ''
