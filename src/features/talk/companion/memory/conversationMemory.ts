/*
 * Holds the editor and the summary settings of one conversation and carries out their changes.
 * Typed text is also put in unsavedTexts, next to the memory it was based on; load uses this pair
 * to reopen an interrupted edit, and startEdit to ask if the memory has changed since. An edit
 * runs from load through startEdit and type to saveEdit or cancelEdit. One flag for each kind of
 * save keeps a second one from starting, and failed saves end in a toast, not in a rejection.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { offerToKeep } from '@/shared/offerToKeep'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { fetchAutoSummaryConfig, fetchPermanentMemory, postAutoSummaryConfig, postPermanentMemory } from './api'
import { type AutoSummaryConfig, NO_SUMMARIES } from './records'
import { showMemoryToast, tellMemoryFailure } from './toast'

export interface ConversationMemoryState {
  readonly loading: boolean
  readonly loadFailed: boolean
  /** The permanent memory as the service has it. */
  readonly savedContent: string
  readonly editing: boolean
  readonly savingMemory: boolean
  readonly summaryConfig: AutoSummaryConfig
  readonly savingConfig: boolean
}

export interface ConversationMemoryHolder {
  readonly state: Watchable<ConversationMemoryState>
  /** The text in the editor. */
  readonly text: Watchable<string>
  load(): Promise<void>
  startEdit(): Promise<void>
  cancelEdit(): void
  type(text: string): void
  saveEdit(): Promise<void>
  toggleAutoSummary(enabled: boolean): Promise<void>
  setSummaryInterval(turnInterval: number): Promise<void>
}

interface MemoryQuestions {
  /** Asked before an empty text is saved, which deletes the memory. */
  confirmEmpty(): Promise<boolean>
  confirmToggle(enabled: boolean, accumulatedTurns: number): Promise<boolean>
  /** Asked if the memory has changed since the unsaved text was typed. Returns true to continue with that text. */
  wantsUnsaved(): Promise<boolean>
}

/** The permanent memory of one conversation, and the settings for its automatic summaries. */
export function createConversationMemory(conversationId: string, ask: MemoryQuestions): ConversationMemoryHolder {
  const place = `memory ${conversationId}`
  /** Stores what the memory was when the unsaved text was begun, because the service also changes the memory. */
  const basePlace = `${place} before`
  // The two entries must go together, since a text without its base would no longer match any
  // memory when loading.
  const dropUnsaved = () => {
    unsavedTexts.drop(place)
    unsavedTexts.drop(basePlace)
  }
  const text = stateHolder('')
  const state = stateHolder<ConversationMemoryState>({
    loading: true,
    loadFailed: false,
    savedContent: '',
    editing: false,
    savingMemory: false,
    summaryConfig: NO_SUMMARIES,
    savingConfig: false,
  })

  function type(typed: string) {
    text.set(typed)
    const { savedContent } = state.get()
    // Spaces around the saved text don't count as a change: with '我叫小雨' saved, typing ' 我叫小雨 '
    // leaves nothing unsaved.
    if (typed.trim() === savedContent) return dropUnsaved()
    unsavedTexts.keep(place, typed)
    unsavedTexts.keep(basePlace, savedContent)
  }

  async function saveConfig(changes: Partial<AutoSummaryConfig>) {
    // Nothing is awaited between this check and setting the flag, so two quick taps can't both get
    // through.
    if (state.get().savingConfig) return
    state.patch({ savingConfig: true })
    try {
      // Merged with the newest settings, so { turnInterval: 30 } leaves enabled as it is. The
      // state changes only once the service has answered.
      const next = { ...state.get().summaryConfig, ...changes }
      state.patch({ summaryConfig: await postAutoSummaryConfig(conversationId, next) })
    } catch (error) {
      tellMemoryFailure(error, '设置保存失败')
    }
    state.patch({ savingConfig: false })
  }

  return {
    state,
    text,
    async load() {
      state.patch({ loading: true, loadFailed: false })
      try {
        // If either request fails, the whole load fails, because an edit must not start from an
        // unknown memory. The unsaved texts have to be ready before they are read below.
        const [savedContent, summaryConfig] = await Promise.all([
          fetchPermanentMemory(conversationId),
          fetchAutoSummaryConfig(conversationId),
          unsavedTexts.ready(),
        ])
        const unsaved = unsavedTexts.read(place)
        // Text typed over memory A opens at once if the service still has A. If it now has B, the
        // text stays stored and startEdit asks about it.
        const editing = unsaved !== undefined && unsavedTexts.read(basePlace) === savedContent
        if (editing) text.set(unsaved)
        state.patch({ savedContent, summaryConfig, editing, loading: false })
      } catch {
        state.patch({ loading: false, loadFailed: true })
      }
    },
    async startEdit() {
      const { loadFailed, savedContent } = state.get()
      if (loadFailed) return
      const unsaved = unsavedTexts.read(place)
      // The question comes only if there is unsaved text that differs from the memory. After a
      // yes, the text is based on the present memory, so the next load opens it without asking.
      const goesOn = unsaved !== undefined && unsaved.trim() !== savedContent && (await ask.wantsUnsaved())
      if (goesOn) unsavedTexts.keep(basePlace, savedContent)
      else dropUnsaved()
      text.set(goesOn ? unsaved : savedContent)
      state.patch({ editing: true })
    },
    cancelEdit() {
      const typed = text.get()
      dropUnsaved()
      state.patch({ editing: false })
      if (typed.trim() === state.get().savedContent) return
      // Putting the text back goes through type, which stores it again with the memory as it is at
      // that moment.
      offerToKeep(() => {
        type(typed)
        state.patch({ editing: true })
      })
    },
    type,
    async saveEdit() {
      const { savingMemory, loadFailed, savedContent } = state.get()
      if (savingMemory || loadFailed) return
      const content = text.get().trim()
      if (!content && savedContent && !(await ask.confirmEmpty())) return
      // Checked again because another save may have begun while the question about the empty text
      // was open.
      if (state.get().savingMemory) return
      state.patch({ savingMemory: true })
      // a new summary may have changed the memory meanwhile: ask before overwriting it
      const now = await fetchPermanentMemory(conversationId).catch(() => savedContent)
      // With A loaded and B typed, finding C asks the user, but finding B doesn't, as the result
      // is the same. If the memory can't be fetched, it counts as unchanged. After a no, the
      // editor closes and shows C, while B stays stored for the next startEdit.
      if (now !== savedContent && now !== content) {
        state.patch({ savedContent: now })
        if (!(await ask.wantsUnsaved())) return state.patch({ editing: false, savingMemory: false })
      }
      try {
        await postPermanentMemory(conversationId, content)
        // Dropped only after the service has accepted the text. If the save fails, the editor
        // stays open and the text is still stored.
        dropUnsaved()
        state.patch({ savedContent: content, editing: false })
        showMemoryToast('永久记忆已保存')
      } catch (error) {
        tellMemoryFailure(error, '保存失败')
      }
      state.patch({ savingMemory: false })
    },
    async toggleAutoSummary(enabled) {
      const { savingConfig, summaryConfig } = state.get()
      if (savingConfig || enabled === summaryConfig.enabled) return
      if (await ask.confirmToggle(enabled, summaryConfig.accumulatedTurns)) await saveConfig({ enabled })
    },
    setSummaryInterval: (turnInterval) => saveConfig({ turnInterval }),
  }
}
