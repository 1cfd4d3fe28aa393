import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { forgetWork } from '@/shared/keptWork'
import { showSnack, tellFailure } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import { keptNameOf } from '../agentDraft'
import { deleteDraft, fetchDrafts } from '../api'
import { findLeftCreations, type LeftCreation, writeEdit } from '../create/leftCreation'
import type { DraftSummary } from './draftSummary'

const confirmDeletion = ({ name, left }: DraftSummary) =>
  confirmInDialog({
    title: '删除草稿',
    message: `确定删除“${name || '未命名智能体'}”${left?.sent ? '后来写的内容' : ''}吗？删除后无法恢复。`,
    yes: '删除',
    destructive: true,
    yesTestId: 'confirm-delete-draft',
  })

/** Loads the drafts. Stored text whose draft is gone comes first, because the user can't find it anywhere else. */
async function loadDrafts(): Promise<DraftSummary[]> {
  // in this order, so that a draft that is created meanwhile doesn't count as gone
  const kept = await findLeftCreations()
  const drafts = await fetchDrafts()
  const known = new Set(['new', ...drafts.map(({ draftId }) => draftId)])
  const left = kept.filter(({ draftId }) => !known.has(draftId))
  for (const one of left) if (isFinished(one)) void one.forget()
  return [...left.filter((one) => !isFinished(one)).map(describeLeft), ...drafts]
}

/** Whether an agent with all of this text has been created. */
const isFinished = ({ sent, fields }: LeftCreation) => sent !== undefined && !writeEdit(sent, fields)

const describeLeft = (left: LeftCreation): DraftSummary => {
  const { name = '', introduction = '', pictureUrl = '', forceTokenBilling = false } = left.fields
  const updatedAt = left.sent && new Date(left.sent.at)
  return {
    draftId: left.place,
    avatarUrl: pictureUrl,
    name: name.trim(),
    introduction,
    updatedAt,
    forceTokenBilling,
    left,
  }
}

/** The drafts of new agents. */
export function createDraftBox(page: Pick<Page, 'alive'>, confirm = confirmDeletion) {
  const drafts = asyncHolder(async () => (await loadDrafts()).filter(({ draftId }) => !removed.has(draftId)))
  /** Drafts that are being deleted. They can't be tapped. */
  const busy = stateHolder<ReadonlySet<string>>(new Set())
  /** Deleted drafts, which an older answer may still contain. */
  const removed = new Set<string>()
  const mark = (id: string, isBusy: boolean) =>
    busy.set((old) => new Set(isBusy ? [...old, id] : [...old].filter((other) => other !== id)))

  const openForm = async (draftId?: string) => {
    await (draftId ? router.push('/createAgent', draftId) : router.push('/createAgent'))
    if (page.alive) await drafts.refresh()
  }
  return {
    drafts,
    busy: busy as Watchable<ReadonlySet<string>>,
    async open({ draftId, left }: DraftSummary) {
      if (!busy.get().has(draftId)) await openForm(left?.draftId ?? draftId)
    },
    async startNew() {
      haptic('selection')
      await openForm()
    },
    async remove(draft: DraftSummary) {
      const { draftId } = draft
      if (busy.get().has(draftId) || (await confirm(draft)) !== true || busy.get().has(draftId)) return
      mark(draftId, true)
      try {
        await (draft.left ? draft.left.forget() : deleteDraft(draftId))
        removed.add(draftId)
        drafts.set((all = []) => all.filter((other) => other.draftId !== draftId))
        void forgetWork(keptNameOf(draftId))
        showSnack('草稿已删除')
      } catch (error) {
        tellFailure(error, '请稍后重试', (text) => showSnack(`删除失败：${text}`))
        // the draft may have been deleted anyway
        if (page.alive) void drafts.refresh()
      } finally {
        mark(draftId, false)
      }
    },
  }
}

export type DraftBox = ReturnType<typeof createDraftBox>
