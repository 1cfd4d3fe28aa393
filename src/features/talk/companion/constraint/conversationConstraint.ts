import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { createRestoredWork, type RestoredWork } from '@/shared/restoredWork'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchConversationConstraint, putConversationConstraint } from './api'

export const CONSTRAINT_LIMIT = 200

export interface ConstraintState {
  readonly loading: boolean
  readonly saving: boolean
  readonly loadError?: string
  /** Shown below the text, which isn't lost. */
  readonly saveError?: string
  readonly savedValue: string
  readonly text: string
}

export interface ConstraintHolder {
  readonly state: Watchable<ConstraintState>
  readonly restored: RestoredWork
  load(): Promise<void>
  type(text: string): void
  /** Returns whether it was saved. */
  save(): Promise<boolean>
  /** Call this when the sheet is closed. The result of a running save is then shown on the page. */
  close(): void
}

const SAVE_FAILED = '对话约束保存失败，请稍后重试'

/** The user's wishes for how an agent talks. They apply to all conversations with it. */
export function createConversationConstraint(
  agentId: string,
  /** Asked if the constraint has changed since the unsaved text was begun. Returns true to save that text. */
  wantsUnsaved: () => Promise<boolean>,
): ConstraintHolder {
  const place = `constraint ${agentId}`
  const basePlace = `${place} before`
  /** What the constraint was when the unsaved text was begun. */
  let base = ''
  const dropUnsaved = () => {
    unsavedTexts.drop(place)
    unsavedTexts.drop(basePlace)
  }
  const state = stateHolder<ConstraintState>({ loading: true, saving: false, savedValue: '', text: '' })
  const restored = createRestoredWork()
  let isClosed = false
  const holder: ConstraintHolder = {
    state,
    restored,
    async load() {
      state.patch({ loading: true, loadError: undefined })
      try {
        const [savedValue] = await Promise.all([fetchConversationConstraint(agentId), unsavedTexts.ready()])
        const unsaved = unsavedTexts.read(place)
        const text = unsaved ?? savedValue
        base = (unsaved === undefined ? undefined : unsavedTexts.read(basePlace)) ?? savedValue
        state.patch({ savedValue, text, loading: false })
        if (text !== savedValue) restored.offer(() => holder.type(savedValue))
      } catch (error) {
        state.patch({ loading: false, loadError: apiErrorTextOr(error, '对话约束加载失败，请稍后重试') })
      }
    },
    type(text) {
      state.patch({ text, saveError: undefined })
      if (text.trim() === state.get().savedValue) return dropUnsaved()
      unsavedTexts.keep(place, text)
      unsavedTexts.keep(basePlace, base)
    },
    async save() {
      const { saving, loading, text } = state.get()
      if (saving || loading) return false
      restored.close()
      state.patch({ saving: true, saveError: undefined })
      const typed = text.trim()
      // another tab or device may have changed it meanwhile
      const now = await fetchConversationConstraint(agentId).catch(() => base)
      if (now !== base && now !== typed && !(await wantsUnsaved())) {
        dropUnsaved()
        base = now
        state.patch({ savedValue: now, text: now, saving: false })
        return false
      }
      try {
        const savedValue = await putConversationConstraint(agentId, typed)
        dropUnsaved()
        base = savedValue
        state.patch({ savedValue, text: savedValue, saving: false })
        if (isClosed) showToast('对话约束已保存')
        return true
      } catch (error) {
        if (isClosed) tellFailure(error, SAVE_FAILED)
        state.patch({ saving: false, saveError: apiErrorTextOr(error, SAVE_FAILED) })
        return false
      }
    },
    close() {
      isClosed = true
    },
  }
  return holder
}
