import { isPhoneBindRequired, phoneBindMessage } from '@/core/api'
import { prompts } from '@/core/prompts'
import { checkConversationSummary } from '@/shared/archives'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { isRefusal, isUnderWay, tellUnheardRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { isFromUser, type StoryMessage } from '../records/storyMessage'
import { openSceneStream } from './api'
import { isBusy, latestTurnId, type PlayStore } from './playStore'
import type { Saves } from './saves'
import { consumeStoryStream } from './sceneReading'
import { withoutStreaming } from './turnAssembler'
import { endHearing, LEAVING_MS, noteHeard, sceneOutbox, wasSceneWritten, whyUnheard } from './turnOutbox'

const QUESTION = {
  title: '重说这一幕',
  body: '这一幕的旁白和台词都会重新生成，并重新按轮结算能量。',
  label: '开始重说',
}

function explain(error: unknown, isWritten: boolean) {
  if (isWritten) console.debug('重说的一幕已经写好:', error)
  else if (!isRefusal(error)) showToast(whyUnheard())
  else if (isPhoneBindRequired(error)) prompts.bindPhone(phoneBindMessage((error as { data?: unknown }).data))
  else if (!tellEnergyShortage(error)) tellFailure(error, '这一幕重说失败', showToast)
}

/** Writes the latest scene again, in other words. The old scene is kept until the new one is complete. */
export function createRetelling(store: PlayStore, saves: Saves, putFailedTurnAside: () => void) {
  const { page, state, stage } = store
  const entriesHere = () => sceneOutbox.state.get().filter(({ place }) => place === state.get().conversationId)
  const isOpen = () => entriesHere().some((entry) => entry.state !== 'returned')
  let isRunning = false
  let wasOpen = isOpen()
  /** Another page, or this one before it was closed, has ordered a scene that isn't finished. */
  let isAwaited = false

  const takeRefused = () =>
    entriesHere()
      .filter((entry) => entry.state === 'refused')
      .flatMap(({ id }) => sceneOutbox.take(id) ?? [])

  /** Refusals that came after the user had left the page. */
  function tellRefused() {
    for (const entry of takeRefused()) tellUnheardRefusal(entry, '这一幕没有重说成功')
  }

  /**
   * If the user left while the scene was being written and returns before its end, nothing else can be sent until then,
   * and the new scene is loaded.
   */
  function follow() {
    const hasEnded = wasOpen && !isOpen()
    wasOpen = isOpen()
    if (isRunning || !state.get().save) return
    const isWritten = entriesHere().some(isUnderWay)
    if (isWritten) state.patch({ sending: true })
    else if (isAwaited) store.endTurn()
    isAwaited = isWritten
    if (hasEnded) void saves.reloadStorySave()
    tellRefused()
  }
  page.onClose(sceneOutbox.state.watch(follow))

  /** Shows the new scene while it is being written, as long as the page is open. */
  async function writeAnew(turnId: string) {
    const { conversationId, chosenModelId } = state.get()
    let leave = () => {}
    const request = sceneOutbox.send({ place: conversationId, key: turnId }, ({ id }, line) => {
      noteHeard(id)
      leave = page.onClose(() => setTimeout(() => sceneOutbox.hangUp(id), LEAVING_MS))
      return consumeStoryStream(store, openSceneStream(conversationId, turnId, chosenModelId, id, line.signal), {
        isListening: () => page.alive,
        heard() {
          noteHeard(id)
          line.heard()
        },
      }).finally(() => endHearing(id))
    })
    await request.finally(() => leave())
  }

  async function retell(turnId: string): Promise<void> {
    const { conversationId, messages, progress } = state.get()
    const scene = messages.filter((line) => line.turnId === turnId && !isFromUser(line))
    store.setMessages((now) => now.filter((line) => !scene.includes(line)), {
      sending: true,
      progress: { ...progress, suggestions: [] },
    })
    store.view().scrollToNewest()
    try {
      await writeAnew(turnId)
      if (!page.alive) return
      store.endTurn()
      await saves.reloadStorySave()
      checkConversationSummary(`story:${conversationId}`).catch(console.debug)
    } catch (error) {
      const isUnclear = !isRefusal(error)
      if (isUnclear && page.alive) store.setMessages(withoutStreaming)
      const isWritten = isUnclear && (await wasSceneWritten(conversationId, turnId))
      if (!page.alive) return
      takeRefused()
      const isOther = (line: StoryMessage) => line.turnId !== turnId || isFromUser(line)
      store.setMessages((now) => [...now.filter(isOther), ...scene], { sending: false, progress })
      explain(error, isWritten)
      await saves.reloadStorySave()
    }
  }

  return {
    /** Call this when a save is shown. */
    saveOpened() {
      isAwaited = false
      follow()
    },

    async retellScene({ turnId }: StoryMessage): Promise<void> {
      if (!turnId || !store.mayBegin()) return
      const isAllowed = () => page.alive && turnId === latestTurnId(state.get()) && !isBusy(state.get())
      if (!isAllowed() || !(await stage.confirm(QUESTION)) || !isAllowed()) return
      putFailedTurnAside()
      isRunning = true
      await retell(turnId).finally(() => {
        isRunning = false
      })
    },
  }
}
