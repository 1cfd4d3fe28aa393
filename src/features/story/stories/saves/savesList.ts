import { apiErrorTextOr } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { isRefusal } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { cutGraphemes } from '@/ui/text/graphemes'
import { beginStory, branchSave } from '../play/newSaves'
import type { StorySave, StorySaveEntry } from '../records/storySave'
import { deleteStorySave, fetchStorySaves, renameStorySave, switchStorySave } from './api'

export interface SavesInput {
  readonly storyId: string
  /** The save that is being played. If undefined, the service's current save counts. */
  readonly conversationId?: string
  /** Called if the sheet was closed while a request is still running. */
  readonly onWaiting?: () => void
}

export interface SavesAnswer {
  /** The save to open now. */
  readonly save?: StorySave
  /** A save was renamed or deleted. */
  readonly isChanged: boolean
  /** The save that was being played has been deleted. */
  readonly isOpenGone: boolean
}

interface SavesState {
  readonly saves: readonly StorySaveEntry[] | undefined
  readonly loadError: string | undefined
  readonly busy: boolean
}

/** Questions to the user. Undefined and false mean that the user has cancelled. */
export interface SavesQuestions {
  rename(name: string): Promise<string | undefined>
  confirmDelete(name: string): Promise<boolean>
}

export const LONGEST_NAME = 16

// biome-ignore lint/suspicious/noControlCharactersInRegex: these characters are removed
const UNFIT = /[\u0000-\u001f\u007f<>]/g

export const sanitizeSaveName = (text: string): string => cutGraphemes(text.replace(UNFIT, '').trim(), LONGEST_NAME)

const say = (text: string) => showSnack(text, { seconds: 2 })

/** The saves of one story. `onChosen` is called with the save that should be opened. */
export function createSavesList(
  { storyId, conversationId }: SavesInput,
  questions: SavesQuestions,
  onChosen: (save: StorySave) => void,
) {
  const state = stateHolder<SavesState>({ saves: undefined, loadError: undefined, busy: false })
  /** Names that couldn't be saved. They are offered again when the same save is renamed. */
  const refusedNames = new Map<string, string>()
  let isClosed = false
  let running: Promise<unknown> = Promise.resolve()
  /** The save to open, if the sheet was closed before it arrived. */
  let late: StorySave | undefined
  let isChanged = false
  let isOpenGone = false

  async function load() {
    try {
      const saves = await fetchStorySaves(storyId)
      state.patch({ saves, loadError: undefined })
    } catch (error) {
      const failed = '存档列表加载失败'
      if (state.get().saves) tellFailure(error, failed, say)
      else state.patch({ loadError: apiErrorTextOr(error, failed) })
    }
  }

  /** Runs one request at a time. If it returns a save, that is opened. Otherwise the list is loaded again. */
  function run(action: () => Promise<StorySave | undefined>, failed: () => string): Promise<boolean> {
    if (state.get().busy) return Promise.resolve(false)
    const going = work(action, failed)
    running = going
    return going
  }

  async function work(action: () => Promise<StorySave | undefined>, failed: () => string): Promise<boolean> {
    state.patch({ busy: true })
    try {
      const save = await action()
      if (isClosed) late = save
      else if (save) onChosen(save)
      else await load()
      return true
    } catch (error) {
      // also tell users who have closed the sheet, because they think that it has worked
      tellFailure(error, failed(), say)
      // the save may have been deleted elsewhere
      if (isRefusal(error) && !isClosed) await load()
      return false
    } finally {
      state.patch({ busy: false })
    }
  }

  const isCurrent = (save: StorySaveEntry) => (conversationId ? save.conversationId === conversationId : save.current)

  return {
    state,
    isCurrent,
    load,

    /** Waits for a running request, and returns what has changed for the page behind the sheet. */
    async close(): Promise<SavesAnswer> {
      isClosed = true
      await running
      return { save: late, isChanged, isOpenGone }
    },

    fork: () =>
      run(
        () => branchSave({ storyId, conversationId }),
        () => '另开分支失败',
      ),
    startNew: () =>
      run(
        () => beginStory({ storyId, conversationId }),
        () => '新存档创建失败',
      ),
    open: (save: StorySaveEntry) =>
      run(
        () => switchStorySave(save.conversationId),
        () => '切换存档失败',
      ),

    async rename(save: StorySaveEntry): Promise<void> {
      const { conversationId: id, saveName } = save
      const typed = await questions.rename(refusedNames.get(id) ?? saveName)
      if (typed === undefined) return
      refusedNames.set(id, typed)
      const isDone = await run(
        async () => {
          await renameStorySave(id, sanitizeSaveName(typed))
          isChanged = true
          return undefined
        },
        () => '存档改名失败',
      )
      if (isDone) refusedNames.delete(id)
    },

    async remove(save: StorySaveEntry): Promise<void> {
      const others = () => (state.get().saves ?? []).filter((other) => other.conversationId !== save.conversationId)
      const wasOpen = isCurrent(save)
      if (wasOpen && others().length === 0) return say('这是唯一的存档，不能删除；可以从头开始一个新存档')
      if (!(await questions.confirmDelete(save.saveName))) return
      let failed = '删除存档失败'
      await run(
        async () => {
          await deleteStorySave(save.conversationId)
          isChanged = true
          // It is deleted, even if the next step fails.
          state.patch({ saves: others() })
          const next = others()[0]
          if (!wasOpen) return undefined
          isOpenGone = true
          failed = '切换存档失败'
          return next && switchStorySave(next.conversationId)
        },
        () => failed,
      )
    },
  }
}

export type SavesList = ReturnType<typeof createSavesList>
