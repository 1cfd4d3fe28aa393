import { stateHolder } from '@/core/holders'
import { isGone } from '@/core/refusals'
import { type Page, router } from '@/core/router'
import { openConversationMemory } from '@/features/talk/companion'
import { openConversation } from '@/shared/microChat/conversation'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { messageWords } from '@/shared/microChat/records/messageWords'
import { groupRoad } from '@/shared/microChat/roads'
import { removeSurely } from '@/shared/outbox'
import { userProfile } from '@/shared/people/userProfile'
import { resetOnBack } from '@/shared/talk/resetOnBack'
import { createTalkStore } from '@/shared/talk/talkStore'
import { showToast } from '@/ui/feedback'
import { deleteMessage } from '../api'
import type { GroupMember } from '../group'
import { openGroups } from '../openGroup'

/** False for messages of the user that the service hasn't confirmed yet. Their id is the request id. */
export const isStored = ({ id, requestId, sendStatus }: MicroChatMessage): boolean =>
  id !== requestId || sendStatus === 'SUCCESS'

/** True for messages that are sent when there is a network again. The user can still delete them. */
export const isWaiting = ({ sendStatus }: MicroChatMessage): boolean => sendStatus === 'WAITING'

/**
 * Hides messages without text, which the service sometimes returns, and failed ones, because their text goes back into
 * the input.
 */
export const isSeen = (message: MicroChatMessage): boolean =>
  messageWords(message) !== '' && (isStored(message) || message.sendStatus !== 'FAILED')

export function createGroupChat(page: Page, groupId: string, givenName: string) {
  const { attachView, view } = createTalkStore(page)
  const group = openGroups.of(groupId)
  const nameOf = () => group.state.get().value?.name || givenName
  const conversation = openConversation(page, groupRoad, groupId, () => ({ name: nameOf() }))
  const isPanelOpen = stateHolder(false)
  resetOnBack(page, isPanelOpen, Boolean)
  /** The name of the member that the user replies to. It is only shown, not sent. */
  const replyTarget = stateHolder('')
  /** Messages that the user has recalled. They are only hidden on this device, until the page is closed. */
  const recalled = stateHolder<ReadonlySet<string>>(new Set())
  const removeMessage = removeSurely((id) => deleteMessage(groupId, id))

  page.onClose(
    group.deleted.watch(() => {
      // otherwise a draft would stay visible in the list of conversations
      conversation.input.set('')
      if (router.canPop()) page.close(true)
      else router.replace('/dezIV')
    }),
  )
  const loadPeople = () => {
    void group.refresh()
    void userProfile.ensure()
  }
  loadPeople()

  /** The user can end the friendship there, which removes the agent from the group. */
  async function openAgent(agentId: string): Promise<void> {
    await router.push('/dezIVFriendInfo', agentId)
    if (page.alive) void group.refresh()
  }
  const describe = () => ({ group_id: groupId, group_name: nameOf() })

  return {
    groupId,
    page,
    group,
    conversation,
    isPanelOpen,
    replyTarget,
    recalled,
    attachView,
    view,
    closePanel: () => isPanelOpen.set(false),
    togglePanel() {
      view().blurInput()
      isPanelOpen.set((isOpen) => !isOpen)
      view().scrollToNewest()
    },
    async sendText(): Promise<void> {
      const members = group.state.get().value?.members ?? []
      if (members.length > 0 && !members.some(({ isAvailable }) => isAvailable))
        return showToast('群内暂无可回复的智能体，请先在群设置中更换成员')
      if (conversation.state.get().isBusy || !conversation.input.get().trim()) return
      replyTarget.set('')
      isPanelOpen.set(false)
      view().scrollToNewest()
      // the group may have been deleted on another device
      if (isGone(await conversation.sendText())) void group.refresh()
    },
    /** Puts the name before the typed text. Without a name, adds an "@" at the end, where the user types the name. */
    mention(name?: string) {
      conversation.input.set((typed) => (name ? `@${name} ${typed}` : `${typed}@`))
      isPanelOpen.set(false)
      view().focusInput()
    },
    answerTo(name: string) {
      replyTarget.set(name)
      view().focusInput()
    },
    recall: (id: string) => recalled.set((ids) => new Set(ids).add(id)),
    async deleteMessage(id: string): Promise<void> {
      if (conversation.discard(id)) return
      await removeMessage(id)
      conversation.revise(id, () => undefined)
    },
    retry() {
      loadPeople()
      void conversation.load()
    },
    openAgent: (agentId: string) => void openAgent(agentId),
    openMember({ agentId, isAvailable, unavailableReason }: GroupMember) {
      if (isAvailable) void openAgent(agentId)
      else showToast(unavailableReason)
    },
    openMemory: () => void openConversationMemory({ conversationId: `sim-group:${groupId}` }),
    openSettings: () => void router.push('/dezIVGroupSettings', describe()),
    openMembers: () => void router.push('/dezIVGroupMembers', describe()),
  }
}

export type GroupChat = ReturnType<typeof createGroupChat>
