import { apiErrorTextOr, encodePathSegment } from '@/core/api'
import { awaitConversationChanges } from '@/shared/conversationChanges'
import { chatModels, loadChatModels } from '@/shared/models'
import { showToast, tellFailure } from '@/ui/feedback'
import { isStoredLine, type StoryMessage } from '../records/storyMessage'
import type { StorySave } from '../records/storySave'
import { withoutTurnExtras } from '../records/storyState'
import { fetchOlderLines, fetchStorySave, OLDER_LINES } from './api'
import { keepChosenModel, pickStoryModelType, storyModels } from './models'
import { beginCard, beginStory } from './newSaves'
import { hasFreshOpening, markOpeningSeen, readOpeningSeen, revealStoryOpening } from './openings'
import { isGameSave, type PlayStore } from './playStore'
import { createTurnAssembler } from './turnAssembler'

/** If a save comes with fewer lines than this, there are no older ones. */
const WHOLE_WINDOW = 100

/** What else changes when another save is opened. */
interface SaveFollowers {
  playMusic(save: StorySave): void
  /** Called before the save is shown, so that typed text stays with the old one. */
  moveTo(conversationId: string, isNewBranch?: boolean): void
  onOpened(): void
}

/** Loads saves into the page: the first one, another one, or the same one again after a turn. */
export function createSaves(store: PlayStore, { playMusic, moveTo, onOpened }: SaveFollowers) {
  const { page, state } = store

  /** Shows a save in place of the current one. */
  function applyStorySave(save: StorySave, mayReveal = false) {
    const isMine = store.beginRun()
    const openingPlaying = mayReveal && hasFreshOpening(save)
    store.assembler = createTurnAssembler(save.conversationId)
    moveTo(save.conversationId, save.isNewBranch)
    if (save.isNewBranch) keepChosenModel(save.conversationId, state.get().chosenModelId)
    page.moveTo(`/stories/chat/${encodePathSegment(save.conversationId)}`)
    store.selection.clear()
    state.patch({
      conversationId: save.conversationId,
      save,
      progress: withoutTurnExtras(save.state),
      messages: openingPlaying ? [] : save.messages,
      chosenModelId: pickStoryModelType(state.get().models, save),
      loading: false,
      loadError: undefined,
      sending: false,
      switching: false,
      openingPlaying,
      loadingOlder: false,
      hasOlder: save.messages.length >= WHOLE_WINDOW,
      olderFailed: false,
      targetResponderId: undefined,
      failedTurn: undefined,
      stateToken: '',
    })
    playMusic(save)
    store.view().scrollToNewest()
    if (openingPlaying) void playOpening(save, isMine)
    onOpened()
  }

  async function playOpening(save: StorySave, isMine: () => boolean) {
    await revealStoryOpening(store, save, isMine)
    if (isMine()) endOpening(save)
  }

  function endOpening(save: StorySave) {
    store.beginRun()
    store.setMessages(() => save.messages, { openingPlaying: false })
    markOpeningSeen(save.conversationId)
    store.view().scrollToNewest()
    onOpened()
  }

  /** If the models are loaded after the save, the one that the save prefers is chosen now. */
  async function loadModels(): Promise<void> {
    await loadChatModels()
    const models = storyModels(chatModels.get())
    const { save, models: known, chosenModelId } = state.get()
    const isLate = save !== undefined && known.length === 0
    state.patch({ models, chosenModelId: isLate ? pickStoryModelType(models, save) : chosenModelId })
  }

  async function load(): Promise<void> {
    const isMine = store.beginRun()
    const { conversationId } = state.get()
    state.patch({ loading: true, loadError: undefined, openingPlaying: false })
    void loadModels()
    try {
      // if another page is rewinding the save, a new message would be deleted, too
      await awaitConversationChanges(`story:${conversationId}`)
      const [save, isSeen] = await Promise.all([fetchStorySave(conversationId), readOpeningSeen(conversationId)])
      if (isMine()) applyStorySave(save, !isSeen)
    } catch (error) {
      if (isMine()) state.patch({ loading: false, loadError: apiErrorTextOr(error, '故事存档加载失败') })
    }
  }

  /** Returns undefined if the request fails. */
  const fetchOpenSave = () =>
    fetchStorySave(state.get().conversationId).catch((error) => console.debug('故事存档加载失败:', error))

  /**
   * Replaces the lines that were made on this page by the saved ones. The answer is ignored if there is a newer reload
   * or if the next turn has begun. Returns the save if it is shown.
   */
  async function reloadStorySave(): Promise<StorySave | undefined> {
    const isOpen = store.joinRun()
    const isLatest = page.latest('reload')
    const save = await fetchOpenSave()
    if (!save || !isOpen() || !isLatest() || state.get().sending) return undefined
    showReloaded(save)
    return save
  }

  function showReloaded(save: StorySave) {
    const { progress, failedTurn, openingPlaying } = state.get()
    // the opening is still being shown letter by letter
    if (openingPlaying) return state.patch({ save })
    const first = save.messages[0]?.messageOrder
    const { affectionChanges } = progress
    const failedId = failedTurn?.requestId
    const isStored = save.messages.some(({ clientRequestId }) => clientRequestId === failedId)
    const isFailedLine = (line: StoryMessage) => line.failed && !isStored && line.clientRequestId === failedId
    store.setMessages(
      (now) => [
        ...(first === undefined ? [] : now.filter(({ messageOrder }) => messageOrder < first)),
        ...save.messages,
        ...now.filter(isFailedLine),
      ],
      { save, progress: { ...withoutTurnExtras(save.state), affectionChanges } },
    )
    if (save.turnNo > 0) markOpeningSeen(save.conversationId)
  }

  async function loadOlderStoryMessages(): Promise<void> {
    const { loading, loadingOlder, hasOlder, openingPlaying, messages, conversationId } = state.get()
    const orders = messages.filter(isStoredLine).map(({ messageOrder }) => messageOrder)
    if (loading || loadingOlder || !hasOlder || openingPlaying || orders.length === 0) return
    const isOpen = store.joinRun()
    state.patch({ loadingOlder: true, olderFailed: false })
    try {
      const older = await fetchOlderLines(
        conversationId,
        orders.reduce((a, b) => Math.min(a, b)),
      )
      if (!isOpen()) return
      const known = new Set(state.get().messages.map(({ id }) => id))
      const added = older.filter(({ id }) => !known.has(id))
      // If the service sends the same lines again, there are no older ones.
      const hasOlder = older.length >= OLDER_LINES && added.length > 0
      store.setMessages((now) => (added.length > 0 ? [...added, ...now] : now), { loadingOlder: false, hasOlder })
    } catch (error) {
      console.debug('更早的故事记录加载失败:', error)
      if (isOpen()) state.patch({ loadingOlder: false, olderFailed: true })
    }
  }

  /** Opens another save on this page. Nothing can be sent until it is loaded. */
  async function openOther(
    fetch: () => Promise<StorySave>,
    failed: string,
    mayReveal = true,
  ): Promise<StorySave | undefined> {
    if (!store.mayBegin()) return undefined
    state.patch({ switching: true })
    try {
      const save = await fetch()
      if (!page.alive) return undefined
      applyStorySave(save, mayReveal)
      return save
    } catch (error) {
      if (page.alive) tellFailure(error, failed, showToast)
      return undefined
    } finally {
      state.patch({ switching: false })
    }
  }

  async function startNewCardGame(): Promise<void> {
    const { save } = state.get()
    const cardId = save?.cardAgentId
    if (cardId) await openOther(() => beginCard(save, cardId), '开局失败')
  }

  /** The result of a game is shown shortly before the turn has ended, so this waits for the end. */
  async function playAgain(): Promise<void> {
    await store.turnEnded()
    await startNewCardGame()
  }

  return {
    load,
    loadModels,
    applyStorySave,
    fetchOpenSave,
    showReloaded,
    reloadStorySave,
    loadOlderStoryMessages,
    openOther,
    startNewCardGame,
    playAgain,

    skipOpening() {
      const { openingPlaying, save } = state.get()
      if (openingPlaying && save) endOpening(save)
    },

    /** The menu item "从头开始新存档". For cards it is "再来一局" or "重新开始". */
    async startNewSave(): Promise<void> {
      const { save } = state.get()
      if (!save || !store.mayBegin()) return
      const { cardAgentId, cardType, playerName, playerRole } = save
      const label = isGameSave(save) ? '再来一局' : '重新开始'
      const isCard = cardAgentId !== undefined && cardType !== undefined
      const question = isCard
        ? { title: label, label, body: '现在这一局会留在存档列表里，随时可以切回来。新的一局会使用作者最新的设定。' }
        : {
            title: '从头开始新存档',
            label: '开始新存档',
            body: '当前存档会保留在存档列表里，随时可以切回来。新存档会使用作者最新的设定。',
          }
      if (!(await store.stage.confirm(question)) || !page.alive) return
      if (isCard) await startNewCardGame()
      else await openOther(() => beginStory(save, { playerName, playerRole }), '新存档创建失败')
    },
  }
}

export type Saves = ReturnType<typeof createSaves>
