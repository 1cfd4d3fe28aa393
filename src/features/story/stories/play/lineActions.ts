import { isFailureTold, isPhoneBindRequired, phoneBindMessage } from '@/core/api'
import { prompts } from '@/core/prompts'
import { router } from '@/core/router'
import { checkConversationSummary } from '@/shared/archives'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { changeSurely, isRefusal, tellUnheardRefusal } from '@/shared/outbox'
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { isServerMessageId, reportMessage } from '@/shared/report/messageReport'
import { NARRATOR_ID } from '@/shared/stories'
import { showToast, tellFailure } from '@/ui/feedback'
import { hasServerId, isFromUser, isNarratorLine, isOpeningLine, type StoryMessage } from '../records/storyMessage'
import { fetchStorySave, openSceneStream, rewindStory } from './api'
import { branchSave } from './newSaves'
import { isBusy, latestTurnId, type PlayStore } from './playStore'
import type { Saves } from './saves'
import { consumeStoryStream } from './sceneReading'
import { withoutStreaming } from './turnAssembler'
import { endHearing, LEAVING_MS, noteHeard, sceneOutbox, wasSceneWritten, whyUnheard } from './turnOutbox'

export type LineAction = 'rewind' | 'regenerate' | 'fork' | 'share' | 'report'

const hasWords = ({ streaming, content }: StoryMessage) => !streaming && content.trim() !== ''

/** What can be done with one line, in the order in which it is offered. */
export function actionsFor(line: StoryMessage, latestTurn: string | undefined): LineAction[] {
  if (!hasWords(line)) return []
  const isStored = hasServerId(line)
  const isScene = isStored && !isFromUser(line) && !isOpeningLine(line) && (line.turnId ?? '').trim() !== ''
  const actions: (LineAction | false)[] = [
    isScene && 'rewind',
    isScene && line.turnId === latestTurn && 'regenerate',
    isStored && 'fork',
    'share',
    isStored && !isFromUser(line) && isServerMessageId(line.id) && 'report',
  ]
  return actions.filter((action) => action !== false)
}

const REWIND = {
  title: '回溯剧情',
  body: '将保留这一幕，并删除它之后的所有内容；章节、好感也会回到那时。已经结算的能量不会退还。',
  label: '确认回溯',
}
const REGENERATE = {
  title: '重说这一幕',
  body: '这一幕的旁白和台词都会重新生成，并重新按轮结算能量。',
  label: '开始重说',
}

/** Who the user is in shared lines. */
export interface Speaker {
  readonly name: string
  readonly avatarUrl: string
}

export function createLineActions(
  store: PlayStore,
  saves: Saves,
  speaker: () => Speaker,
  putFailedTurnAside: () => void,
) {
  const { page, state, stage, selection } = store
  const isSceneOpen = () =>
    sceneOutbox.state.get().some(({ place, state: end }) => place === state.get().conversationId && end !== 'returned')
  let isRegenerating = false
  let hasOpenScene = isSceneOpen()

  // Whoever left while a scene was written anew, and is back before its end, sees it come.
  page.onClose(
    sceneOutbox.state.watch(() => {
      const wasOpen = hasOpenScene
      hasOpenScene = isSceneOpen()
      if (isRegenerating) return
      if (wasOpen && !hasOpenScene) void saves.reloadStorySave()
      followScenes()
    }),
  )

  const takeRefused = () =>
    sceneOutbox.state
      .get()
      .filter(({ place, state: end }) => place === state.get().conversationId && end === 'refused')
      .flatMap(({ id }) => sceneOutbox.take(id) ?? [])

  /** The user had left when the service said no to a scene that was to be written anew. */
  function followScenes() {
    for (const entry of takeRefused()) tellUnheardRefusal(entry, '这一幕没有重说成功')
  }

  async function rewindToMessage({ turnId, turnNo }: StoryMessage): Promise<void> {
    if (!turnId || !store.mayBegin() || !(await stage.confirm(REWIND))) return
    if (!page.alive || !store.mayBegin()) return
    state.patch({ switching: true })
    try {
      const { conversationId, save } = state.get()
      const deleted = await changeSurely(
        () => rewindStory(conversationId, turnId),
        async () => (await fetchStorySave(conversationId)).turnNo === turnNo && (save?.turnNo ?? turnNo) - turnNo,
      )
      if (page.alive) {
        const isKept = (line: StoryMessage) => line.turnNo <= turnNo || isOpeningLine(line)
        store.setMessages((now) => now.filter(isKept), { switching: false })
        await saves.reloadStorySave()
      }
      const memory = '记忆不会随回溯删除，如需修改可到「记忆与总结」里编辑'
      showToast(deleted < 1 ? '已在这一幕' : `已回溯 ${deleted} 轮剧情。${memory}`, { long: true })
    } catch (error) {
      // whoever has left hears of it all the same
      if (!page.alive) {
        if (!isFailureTold(error))
          showToast(isRefusal(error) ? '故事回溯失败' : '没有收到故事回溯的结果，请打开故事确认')
        return
      }
      tellFailure(error, '故事回溯失败', showToast)
      state.patch({ switching: false })
      // The answer may have been lost on its way back.
      await saves.reloadStorySave()
    }
  }

  async function regenerateLatestScene({ turnId }: StoryMessage): Promise<void> {
    if (!turnId || !store.mayBegin()) return
    const isAllowed = () => page.alive && turnId === latestTurnId(state.get()) && !isBusy(state.get())
    if (!isAllowed() || !(await stage.confirm(REGENERATE)) || !isAllowed()) return
    putFailedTurnAside()
    const { conversationId, chosenModelId, messages, progress } = state.get()
    const scene = messages.filter((line) => line.turnId === turnId && !isFromUser(line))
    store.setMessages((now) => now.filter((line) => !scene.includes(line)), {
      sending: true,
      progress: { ...progress, suggestions: [] },
    })
    store.view().scrollToNewest()
    let stopListening = () => {}
    isRegenerating = true
    try {
      await sceneOutbox.send({ place: conversationId, key: turnId }, ({ id }, { signal, heard }) => {
        noteHeard(id)
        stopListening = page.onClose(() => setTimeout(() => sceneOutbox.hangUp(id), LEAVING_MS))
        const events = openSceneStream(conversationId, turnId, chosenModelId, id, signal)
        const isListening = () => page.alive
        const hear = () => {
          noteHeard(id)
          heard()
        }
        return consumeStoryStream(store, events, { isListening, heard: hear }).finally(() => endHearing(id))
      })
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
      // The old scene stands until the service says otherwise.
      store.setMessages((now) => [...now.filter((line) => line.turnId !== turnId || isFromUser(line)), ...scene], {
        sending: false,
        progress,
      })
      if (isWritten) console.debug('重说的一幕已经写好:', error)
      else if (isUnclear) showToast(whyUnheard())
      else if (isPhoneBindRequired(error)) prompts.bindPhone(phoneBindMessage((error as { data?: unknown }).data))
      else if (!tellEnergyShortage(error)) tellFailure(error, '这一幕重说失败', showToast)
      await saves.reloadStorySave()
    } finally {
      isRegenerating = false
      stopListening()
    }
  }

  async function forkFromMessage({ id }: StoryMessage): Promise<void> {
    const open = state.get().save
    const save = open && (await saves.openOther(() => branchSave(open, id), '另开分支失败', false))
    if (save) showToast(`已从这里另开分支：${save.saveName}`)
  }

  function toggleSelection(line: StoryMessage) {
    if (!hasWords(line)) return
    store.view().blurInput()
    selection.toggle(line.id)
  }

  function reportLine(line: StoryMessage) {
    const isNarrator = isNarratorLine(line)
    const speakerId = isNarrator || line.senderId === NARRATOR_ID ? undefined : line.senderId
    return reportMessage({
      messageId: line.id,
      agentId: speakerId || (state.get().save?.cardAgentId ?? ''),
      agentName: isNarrator ? '' : line.senderName,
      scene: 'STORY',
    })
  }

  const share = (line: StoryMessage): SharedMessage => {
    const { name, avatarUrl } = isFromUser(line) ? speaker() : { name: line.senderName, avatarUrl: line.avatarUrl }
    const isNarrator = isNarratorLine(line)
    return {
      id: line.id,
      senderType: isFromUser(line) ? 'USER' : isNarrator ? 'NARRATOR' : 'AGENT',
      senderName: name,
      senderAvatarUrl: avatarUrl,
      content: line.content.trim(),
      messageType: isNarrator ? 'NARRATOR' : 'TEXT',
      createTime: String(line.messageOrder),
    }
  }

  const actions: Record<LineAction, (line: StoryMessage) => unknown> = {
    rewind: rewindToMessage,
    regenerate: regenerateLatestScene,
    fork: forkFromMessage,
    share: toggleSelection,
    report: reportLine,
  }

  return {
    followScenes,
    toggleSelection,
    act: async (action: LineAction, line: StoryMessage): Promise<void> => void (await actions[action](line)),

    async shareSelectedMessages(): Promise<void> {
      const { messages, save } = state.get()
      const shared = messages.filter(({ id, content }) => selection.ids.get().has(id) && content.trim()).map(share)
      if (!save || shared.length === 0) return
      selection.clear()
      const { storyId, backgroundUrl } = save
      await router.push('/storyComment', {
        story_id: storyId,
        shared_messages: shared,
        share_background_url: backgroundUrl,
      })
    },
  }
}
