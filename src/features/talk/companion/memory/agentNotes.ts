import { stateHolder, type Watchable } from '@/core/holders'
import { changeSurely } from '@/shared/outbox'
import { fetchAgentNotes, postAgentNoteDelete, postAgentNoteUpdate } from './api'
import { readAgentNotes, readNoteCut } from './records'
import { showMemoryToast, tellMemoryFailure } from './toast'

export interface AgentNotesState {
  readonly notes: readonly string[]
  readonly failed: boolean
  /** Only one change can be saved at a time. */
  readonly busy: boolean
}

export interface AgentNotesHolder {
  readonly state: Watchable<AgentNotesState>
  /** Never rejects, so that the rest of the memory is shown even if the notes can't be loaded. */
  load(): Promise<void>
  /** Returns whether the note now has the typed text, so that the editor can close. */
  correct(note: string, typed: string): Promise<boolean>
  remove(note: string): Promise<void>
  clear(): Promise<void>
}

interface NotesQuestions {
  confirmDelete(note: string): Promise<boolean>
  confirmClear(): Promise<boolean>
}

/** The notes that an agent has made by itself while chatting. */
export function createAgentNotes(conversationId: string, ask: NotesQuestions): AgentNotesHolder {
  const state = stateHolder<AgentNotesState>({ notes: [], failed: false, busy: false })

  const load = async () => {
    try {
      state.patch({ notes: await fetchAgentNotes(conversationId), failed: false })
    } catch (error) {
      console.debug('读取记忆要点失败:', error)
      state.patch({ failed: state.get().notes.length === 0 })
    }
  }

  /** Checks after a lost answer whether the change was made, and returns the notes as the answer would have. */
  const look = (isDone: (notes: readonly string[]) => boolean) => async () => {
    const notes = await fetchAgentNotes(conversationId)
    return isDone(notes) && { notes }
  }

  /** Returns false if the change failed. */
  const change = async (send: () => Promise<void>, fallback: string): Promise<boolean> => {
    state.patch({ busy: true })
    try {
      await send()
      return true
    } catch (error) {
      tellMemoryFailure(error, fallback)
      // the note may have been deleted elsewhere
      await load()
      return false
    } finally {
      state.patch({ busy: false })
    }
  }

  return {
    state,
    load,
    async correct(note, typed) {
      const text = typed.trim()
      if (!text || text === note) return text === note
      if (state.get().busy) return false
      const isDone = await change(async () => {
        const answer = await changeSurely(
          () => postAgentNoteUpdate(conversationId, note, text),
          look((notes) => notes.includes(text) && !notes.includes(note)),
        )
        const own = state.get().notes.map((known) => (known === note ? text : known))
        state.patch({ notes: readAgentNotes(answer) ?? [...new Set(own)] })
        const kept = readNoteCut(answer)
        showMemoryToast(kept === undefined ? '已修改' : `已修改，超过 ${kept} 字的部分没有保存`)
      }, '修改失败')
      const { notes } = state.get()
      // after a refusal, the note may still have this text, because it was changed elsewhere
      return isDone || (notes.includes(text) && !notes.includes(note))
    },
    async remove(note) {
      if (state.get().busy || !(await ask.confirmDelete(note)) || state.get().busy) return
      await change(async () => {
        const answer = await changeSurely(
          () => postAgentNoteDelete(conversationId, note),
          look((notes) => !notes.includes(note)),
        )
        const { notes } = state.get()
        state.patch({ notes: readAgentNotes(answer) ?? notes.toSpliced(notes.indexOf(note), 1) })
      }, '删除失败')
    },
    async clear() {
      const { busy, notes } = state.get()
      if (busy || notes.length === 0 || !(await ask.confirmClear()) || state.get().busy) return
      await change(async () => {
        await changeSurely(
          () => postAgentNoteDelete(conversationId),
          look((notes) => notes.length === 0),
        )
        state.patch({ notes: [] })
      }, '清空失败')
    },
  }
}
