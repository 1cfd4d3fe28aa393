import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { forgetWork } from '@/shared/keptWork'
import { showSnack, tellFailure } from '@/ui/feedback'
import { askInDialog } from '@/ui/sheets'
import { keptNameOf } from '../agentDraft'
import { deleteDraft, fetchDrafts } from '../api'
import type { DraftSummary } from './draftSummary'

const confirmDeletion = ({ name }: DraftSummary) =>
  askInDialog<boolean>({
    title: '删除草稿',
    message: `确定删除“${name || '未命名智能体'}”吗？删除后无法恢复。`,
    actions: [
      { label: '取消', value: false, quiet: true },
      { label: '删除', value: true, destructive: true, testId: 'confirm-delete-draft' },
    ],
  })

/** The agents that were left half-way. */
export function createDraftBox(page: Pick<Page, 'alive'>, confirm = confirmDeletion) {
  const drafts = asyncHolder(async () => (await fetchDrafts()).filter(({ draftId }) => !removed.has(draftId)))
  const deleting = stateHolder<ReadonlySet<string>>(new Set())
  /** A list that was asked for before a deletion must not bring the draft back. */
  const removed = new Set<string>()
  const mark = (id: string, isDeleting: boolean) =>
    deleting.set((old) => new Set(isDeleting ? [...old, id] : [...old].filter((other) => other !== id)))

  const openForm = async (draftId?: string) => {
    await (draftId ? router.push('/createAgent', draftId) : router.push('/createAgent'))
    if (page.alive) await drafts.refresh()
  }
  return {
    drafts,
    deleting: deleting as Watchable<ReadonlySet<string>>,
    async open({ draftId }: DraftSummary) {
      if (!deleting.get().has(draftId)) await openForm(draftId)
    },
    async startNew() {
      haptic('selection')
      await openForm()
    },
    async remove(draft: DraftSummary) {
      const { draftId } = draft
      if (deleting.get().has(draftId) || (await confirm(draft)) !== true || deleting.get().has(draftId)) return
      mark(draftId, true)
      try {
        await deleteDraft(draftId)
        removed.add(draftId)
        drafts.set((all = []) => all.filter((other) => other.draftId !== draftId))
        void forgetWork(keptNameOf(draftId))
        showSnack('草稿已删除')
      } catch (error) {
        tellFailure(error, '请稍后重试', (text) => showSnack(`删除失败：${text}`))
        // it may be gone all the same
        if (page.alive) void drafts.refresh()
      } finally {
        mark(draftId, false)
      }
    },
  }
}

export type DraftBox = ReturnType<typeof createDraftBox>
