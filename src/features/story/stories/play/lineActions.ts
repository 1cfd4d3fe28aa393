import { isFailureTold } from '@/core/api'
import { router } from '@/core/router'
import { changeConversation } from '@/shared/conversationChanges'
import { changeSurely, isRefusal } from '@/shared/outbox'
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { isServerMessageId, reportMessage } from '@/shared/report/messageReport'
import { NARRATOR_ID } from '@/shared/stories'
import { showToast, tellFailure } from '@/ui/feedback'
import { hasServerId, isFromUser, isNarratorLine, isOpeningLine, type StoryMessage } from '../records/storyMessage'
import { fetchStorySave, rewindStory } from './api'
import { branchSave } from './newSaves'
import type { PlayStore } from './playStore'
import type { Saves } from './saves'

export type LineAction = 'rewind' | 'regenerate' | 'fork' | 'share' | 'report'

const hasWords = ({ streaming, content }: StoryMessage) => !streaming && content.trim() !== ''

/** The actions for a line, in the order of its menu. */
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

/** The user's name and picture in shared lines. */
export interface Speaker {
  readonly name: string
  readonly avatarUrl: string
}

export function createLineActions(
  store: PlayStore,
  saves: Saves,
  speaker: () => Speaker,
  retellScene: (line: StoryMessage) => Promise<void>,
) {
  const { page, state, stage, selection } = store

  async function rewindToMessage({ turnId, turnNo }: StoryMessage): Promise<void> {
    if (!turnId || !store.mayBegin() || !(await stage.confirm(REWIND))) return
    if (!page.alive || !store.mayBegin()) return
    state.patch({ switching: true })
    try {
      const { conversationId, save } = state.get()
      const deleted = await changeSurely(
        () => changeConversation(`story:${conversationId}`, page, () => rewindStory(conversationId, turnId)),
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
      // tell users even if they have left the page
      if (!page.alive) {
        if (!isFailureTold(error))
          showToast(isRefusal(error) ? '故事回溯失败' : '没有收到故事回溯的结果，请打开故事确认')
        return
      }
      tellFailure(error, '故事回溯失败', showToast)
      state.patch({ switching: false })
      // The story may have been rewound, although the answer got lost.
      await saves.reloadStorySave()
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
    regenerate: retellScene,
    fork: forkFromMessage,
    share: toggleSelection,
    report: reportLine,
  }

  return {
    toggleSelection,
    act: async (action: LineAction, line: StoryMessage): Promise<void> => void (await actions[action](line)),

    async shareSelectedMessages(): Promise<void> {
      const { messages, save } = state.get()
      const shared = messages.filter(({ id, content }) => selection.ids.get().has(id) && content.trim()).map(share)
      if (!save || shared.length === 0) return
      selection.clear()
      const { storyId, cardAgentId, backgroundUrl } = save
      const quote = { shared_messages: shared, share_background_url: backgroundUrl }
      // a card is an agent, with its comments on the agent's page
      if (cardAgentId) await router.push('/agentComment', { model_id: cardAgentId, ...quote })
      else await router.push('/storyComment', { story_id: storyId, ...quote })
    },
  }
}
