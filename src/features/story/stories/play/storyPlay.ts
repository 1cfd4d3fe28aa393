/*
 * Builds the object through which a page plays one save. Sender, saves, retelling, line actions
 * and typed text work on one shared store, so each sees what the others change in `state` and
 * `input`. Creating the play already starts loading, and callers watch `state` to learn when the
 * save is there. A typed line goes from `input` through `sendLine` to the sender; endings, twists
 * and suggestions are turns of other kinds that take the same way.
 */
import { onAppLifecycle } from '@/core/appLife'
import { createSoundPlayer } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import { openSavePersonaSheet } from '@/features/talk/personas'
import { userProfile } from '@/shared/people/userProfile'
import { showToast, tellFailure } from '@/ui/feedback'
import { isOpeningLine } from '../records/storyMessage'
import type { StorySave } from '../records/storySave'
import { type TwistKind, twistText } from '../records/turns'
import { fetchStorySave, storeSavePersona } from './api'
import { createEndingNews } from './endingNews'
import { createLineActions } from './lineActions'
import { keepChosenModel } from './models'
import { createPlayStore, isBusy, isGameSave, type StoryStage } from './playStore'
import { createRetelling } from './retelling'
import { createSaves, type Saves } from './saves'
import { createTurnSender } from './turnSender'
import { createTypedLine } from './typedLine'

/** The user can only end a story after this many lines. */
const LINES_FOR_ENDING = 6

/**
 * Both confirmations lead to a turn of the kind `finale`: this one in open stories, FINISH_GAME in
 * card games.
 */
const WRITE_ENDING = {
  title: '写下结局',
  body: '导演会根据到目前为止的剧情，为这个故事写一个结局。写完后这个存档就迎来结局了，之后也可以开个新存档再玩一次。这一幕按一轮正常扣能量。',
  label: '写下结局',
}
const FINISH_GAME = {
  title: '结束这一局',
  body: '主持人会根据到目前为止的经历写出这一局的结局和结算。结束后这一局就不能再继续了，可以「再来一局」。这一轮按一轮正常扣能量。',
  label: '结束并结算',
}

/** Plays one save of a story or card. */
export function createStoryPlay(page: Page, conversationId: string, stage: StoryStage) {
  const store = createPlayStore(page, conversationId, stage)
  const { state, input } = store
  const music = createSoundPlayer(page, { kind: 'music', loop: true, volume: 0.28 })
  let musicUrl = ''

  // Applying a save with the same url again leaves the music as it is, so it doesn't start over.
  // Another url, or none, stops it. The url is remembered even if playing fails, so `toggleMusic`
  // can try it again.
  function playStoryBackgroundMusic(save: StorySave) {
    const url = save.backgroundMusicUrl.trim()
    if (url === musicUrl) return
    musicUrl = url
    music.stop()
    // The story continues without music.
    if (url) music.play(url).catch((error) => console.debug('背景音乐播放失败:', error))
  }

  // `sending` and `saves` need each other
  const sending = createTurnSender(store, (): Saves => saves)
  const typedLine = createTypedLine(store)
  const saves = createSaves(store, {
    playMusic: playStoryBackgroundMusic,
    moveTo: typedLine.moveTo,
    // `retelling` is declared further down, so no save may be opened before the setup has got past
    // it. `saves.load()` is called after that.
    onOpened() {
      sending.saveOpened()
      retelling.saveOpened()
    },
  })
  const retelling = createRetelling(store, saves, sending.putFailedTurnAside)
  const lines = createLineActions(
    store,
    saves,
    () => {
      // Read at each call, because the profile may arrive after the play was created. An empty
      // name also becomes 我.
      const { userName = '', avatarUrl = '' } = userProfile.state.get().value ?? {}
      return { name: userName || '我', avatarUrl }
    },
    retelling.retellScene,
  )

  const tellEnding = createEndingNews(store, saves.playAgain)

  typedLine.moveTo(conversationId)
  void userProfile.ensure()
  void saves.load()

  // Before the first load there is no save, so not being busy isn't enough.
  const isFree = () => state.get().save !== undefined && !isBusy(state.get())
  const hasNoEnding = () => state.get().progress.ending === undefined

  page.onClose(
    onAppLifecycle((life) => {
      // the user may have played on another device meanwhile
      if (life === 'resumed' && isFree()) void saves.reloadStorySave()
    }),
  )

  return {
    page,
    state,
    /** For components that don't show the lines. */
    controls: store.controls,
    input,
    music: music.state,
    attachView: store.attachView,
    selection: store.selection,
    load: saves.load,
    loadOlder: saves.loadOlderStoryMessages,
    skipOpening: saves.skipOpening,
    startNewSave: saves.startNewSave,
    startNewCardGame: saves.startNewCardGame,
    applyStorySave: saves.applyStorySave,
    reload: saves.reloadStorySave,
    retryFailedTurn: sending.retryFailedTurn,
    dismissFailedTurn: sending.dismissFailedTurn,
    ...lines,

    // The text leaves the input before the first `await`, so a second tap finds nothing to send.
    // If the play isn't free, the text stays where it is.
    async sendLine(): Promise<void> {
      const text = input.get().trim()
      if (!text || !isFree()) return
      input.set('')
      // Awaited only at the end: `typedLine` has to be updated when the turn starts, not when it
      // is over.
      const sent = sending.send({ kind: 'message', text })
      typedLine.update()
      await sent
    },
    suggest: (text: string) => sending.send({ kind: 'suggestion', text }),
    continueStory: () => sending.send({ kind: 'continueStory', text: '（让剧情继续）' }),
    twist: (kind: TwistKind) => sending.send({ kind: 'twist', text: twistText(kind), twistId: kind.id }),

    // Opening, failed and streaming lines don't count. With 5 other lines the user gets a toast,
    // with 6 the confirmation.
    async writeEnding(): Promise<void> {
      const { save, messages } = state.get()
      if (!isFree() || save?.storyType !== 'OPEN' || !hasNoEnding()) return
      const said = messages.filter((line) => !isOpeningLine(line) && !line.failed && !line.streaming)
      if (said.length < LINES_FOR_ENDING) return showToast('故事才刚开始，再多玩几轮再写结局吧')
      if (await stage.confirm(WRITE_ENDING)) await sending.send({ kind: 'finale', text: '（请导演为故事写下结局）' })
    },
    async finishGame(): Promise<void> {
      if (!isFree() || !isGameSave(state.get().save) || !hasNoEnding()) return
      if (await stage.confirm(FINISH_GAME)) await sending.send({ kind: 'finale', text: '（结束这一局，进入结算）' })
    },
    async enterEnding(): Promise<void> {
      if (hasNoEnding()) await sending.send({ kind: 'finale', text: '（进入结局）' })
    },
    /** Call this when the page is visible again: the story may have ended while another page covered it. */
    tellEnding,
    // The stage answers true if the user wants to play again.
    async showResult(): Promise<void> {
      const { ending, game, endingRank } = state.get().progress
      if (ending && (await stage.showSettlement(ending, game, endingRank))) await saves.playAgain()
    },

    loadModels: saves.loadModels,
    chooseModel(chosenModelId: number) {
      state.patch({ chosenModelId })
      keepChosenModel(state.get().conversationId, chosenModelId)
    },
    /** Without an id the narrator decides who answers. */
    addressTo(agentId: string | undefined) {
      // An empty id counts as no id.
      state.patch({ targetResponderId: agentId || undefined })
      if (agentId) store.view().focusInput()
    },
    setScenic: (scenicMode: boolean) => state.patch({ scenicMode }),

    // The user asked for the music here, so a failure is told, unlike when a save starts it.
    async toggleMusic(): Promise<void> {
      if (!musicUrl) return showToast('这个故事没有配置背景音乐')
      await music.toggle(musicUrl).catch((error) => tellFailure(error, '背景音乐播放失败', showToast))
    },

    /** "存档与分支": the user may open another save there. */
    async openSaves(): Promise<void> {
      const { save } = state.get()
      if (!save || !store.mayBegin()) return
      const { storyId, conversationId: open } = save
      // Given to the stage, which can block the play while it waits; the block ends with the
      // answer.
      const holdTurns = () => state.patch({ switching: true })
      const answer = await stage.openSaves({ storyId, conversationId: open, onWaiting: holdTurns })
      if (!page.alive) return
      state.patch({ switching: false })
      // A chosen save comes first. Otherwise a deleted open save needs a full load, and a mere
      // change only a reload.
      const { save: chosen, isChanged, isOpenGone } = answer
      if (chosen) saves.applyStorySave(chosen, true)
      else if (isOpenGone) await saves.load()
      else if (isChanged) await saves.reloadStorySave()
    },

    async editSavePersona(): Promise<void> {
      const { save } = state.get()
      if (!save) return
      const persona = await openSavePersonaSheet({
        place: `story ${save.conversationId}`,
        title: '本存档人设',
        scopePhrase: '这个存档',
        initial: save.persona,
        load: async () => (await fetchStorySave(save.conversationId)).persona,
        onSave: (edited) => storeSavePersona(save.conversationId, edited),
      })
      // Read again because the save may have changed while the sheet was open. The persona is put
      // into the present save, so newer turns aren't lost, and is left out if another save is open
      // by now.
      const now = state.get().save
      if (!persona || !page.alive || now?.conversationId !== save.conversationId) return
      state.patch({ save: { ...now, persona } })
      showToast(persona.custom ? '本存档人设已保存，下一轮起生效' : '已改回跟随专属 / 全局人设')
    },
  }
}

export type StoryPlay = ReturnType<typeof createStoryPlay>
