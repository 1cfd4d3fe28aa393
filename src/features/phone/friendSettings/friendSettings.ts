import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { type Page, rememberUserPage, router } from '@/core/router'
import { changeConversation } from '@/shared/conversationChanges'
import { forgetDraft } from '@/shared/microChat/conversation/serverDraft'
import { forgetHeader } from '@/shared/microChat/header/headers'
import { announceLateChange, followLateChanges } from '@/shared/microChat/lateChanges'
import { readChatBackground } from '@/shared/microChat/records/chatBackground'
import { chatRoad, conversationKeyOf, forgetSent } from '@/shared/microChat/roads'
import { mustWaitForSending, showToast, tellFailure } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import { deleteFriend, deleteMessages, fetchFriendChat, saveRemark } from './api'
import { type FriendChat, nameOf, readFriendChat, wornAvatars } from './friendChat'

/** Longer operations. Each can only run once at a time. */
export type Work = 'messages' | 'friend' | 'userAvatar' | 'coupleAvatar'

export interface FriendSettingsState {
  readonly chat: FriendChat
  readonly loading: boolean
  readonly loaded: boolean
  readonly error: string | undefined
  readonly working: readonly Work[]
  /** True if the remark or an avatar was changed. */
  readonly changed: boolean
  readonly messagesDeleted: boolean
}

const UNKNOWN: FriendSettingsState = {
  chat: readFriendChat({}, {}),
  loading: true,
  loaded: false,
  error: undefined,
  working: [],
  changed: false,
  messagesDeleted: false,
}

const confirm = (title: string, message: string, yes: string, filled = false): Promise<boolean> =>
  confirmInDialog({ title, message, yes, destructive: true, filled, yesTestId: 'friend-settings-confirm' })

export function createFriendSettings(page: Page, agentId: string) {
  const state = stateHolder(UNKNOWN)
  const chatNow = () => state.get().chat
  const conversationKey = conversationKeyOf(chatRoad, agentId)

  async function load(): Promise<void> {
    if (!agentId.trim()) return state.patch({ loading: false, error: '缺少 model_id' })
    const isNewest = page.latest('load')
    state.patch({ loading: true, error: undefined })
    try {
      const chat = await fetchFriendChat(agentId)
      if (isNewest()) state.patch({ chat, loading: false, loaded: true })
    } catch (error) {
      console.debug('加载智能体信息失败:', error)
      if (isNewest()) state.patch({ loading: false, error: '加载智能体信息失败' })
    }
  }

  /** The user is told the outcome even after leaving the page. */
  async function work(kind: Work, action: () => Promise<void>, failure: string): Promise<void> {
    if (state.get().working.includes(kind)) return
    state.patch({ working: [...state.get().working, kind] })
    try {
      await action()
    } catch (error) {
      tellFailure(error, failure, showToast)
    } finally {
      state.patch({ working: state.get().working.filter((one) => one !== kind) })
    }
  }

  function change(fields: Partial<FriendChat>) {
    state.patch({ chat: { ...chatNow(), ...fields }, changed: true })
    if (!page.alive) announceLateChange(agentId)
  }

  /** Loads what was changed on other pages and in other tabs. The result is dropped if the user changes something here meanwhile. */
  async function renew(): Promise<void> {
    const before = chatNow()
    const chat = await fetchFriendChat(agentId).catch(() => undefined)
    if (chat && chatNow() === before) state.patch({ chat })
  }

  const endWithFriendship = () => page.close({ friendDeleted: true, changed: true })

  /** The result of the page, for the chat below. */
  function answer() {
    const { changed, messagesDeleted, chat } = state.get()
    const { user, agent } = wornAvatars(chat)
    return {
      changed: changed || messagesDeleted,
      remarkName: chat.remark,
      chatRecordsDeleted: messagesDeleted,
      userAvatarUrl: user,
      agentAvatarUrl: agent,
    }
  }
  page.onBack(() => {
    // the chat below must close if the friendship ends, so wait for the answer
    if (mustWaitForSending(state.get().working.includes('friend'))) return false
    page.close(answer())
    return false
  })
  followLateChanges(page, agentId, renew)
  void load()

  return {
    page,
    agentId,
    state: state as Watchable<FriendSettingsState>,
    load,
    renew,
    work,
    change,
    endWithFriendship,

    /**
     * Runs the action when the settings are loaded, because it needs the current ones. Loads them again if that has
     * failed.
     */
    async whenKnown(action: (chat: FriendChat) => unknown): Promise<void> {
      const isThere = rememberUserPage()
      if (!state.get().loaded) await load()
      const { loaded, error } = state.get()
      if (!isThere()) return
      // the card with the error may be scrolled out of view
      if (loaded) await action(chatNow())
      else if (error) showToast(error)
    },

    /** Rejects if the request fails. The sheet then shows the error and keeps the text. */
    async saveRemark(text: string): Promise<void> {
      const remark = await saveRemark(agentId, text.trim())
      change({ remark })
      showToast(remark ? '备注已保存' : '备注已清除')
    },

    /** These settings can also be opened from the profile, so they may have changed there. */
    async openProfile(): Promise<void> {
      await router.push('/dezIVFriendInfo', agentId)
      if (page.alive) await renew()
    },

    async openBackground(): Promise<void> {
      const { ownName, backgroundUrl } = chatNow()
      const given = { model_id: agentId, model_name: ownName, chat_background_url: backgroundUrl }
      const result = asJsonObject(await router.push('/dezIVChatBackground', given))
      if (result?.changed === true) state.patch({ chat: { ...chatNow(), backgroundUrl: readChatBackground(result) } })
    },

    /** If the user has switched to another archive, the page closes to show it. */
    async openArchives(): Promise<void> {
      const given = { model_id: agentId, model_name: nameOf(chatNow()) }
      if ((await router.push('/dezIVChatArchive', given)) === true) page.close({ ...answer(), archiveSwitched: true })
    },

    async deleteMessages(): Promise<void> {
      if (state.get().working.includes('messages')) return
      const question = `确定要删除和「${chatNow().ownName}」的所有聊天记录吗？删除后不可恢复。`
      if (!(await confirm('删除聊天记录', question, '删除'))) return
      const run = async () => {
        await changeConversation(conversationKey, undefined, () => deleteMessages(agentId))
        state.patch({ messagesDeleted: true })
        showToast('聊天记录已删除')
      }
      await work('messages', run, '删除聊天记录失败，请重试')
    },

    async deleteFriend(): Promise<void> {
      if (state.get().working.includes('friend')) return
      const question = `删除${nameOf(chatNow())}后，单聊记录、永久记忆和专属设置会被清除；对方也会从相关群聊中移除，人数不足的群将一并删除。此操作无法恢复，智能体本体和历史创作不会被删除。`
      if (!(await confirm('删除好友', question, '确认删除', true))) return
      const run = async () => {
        await changeConversation(conversationKey, undefined, () => deleteFriend(agentId))
        forgetSent(conversationKey)
        void forgetDraft({ draftType: chatRoad.draftType, targetId: agentId })
        forgetHeader(agentId)
        showToast('已删除好友')
        endWithFriendship()
      }
      await work('friend', run, '删除好友失败')
    },
  }
}

export type FriendSettings = ReturnType<typeof createFriendSettings>
