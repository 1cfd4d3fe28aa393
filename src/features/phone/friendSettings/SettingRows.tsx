/*
 * Draws the rows of the chat settings in four groups, which the page arranges around the rows for
 * the agent's own activity. The rows hold no state: they watch the state of `settings` and start
 * actions there or in other features. Actions that depend on the real chat go through `whenKnown`,
 * while those that need just the agent id or a name to display run directly. Longer work is listed
 * in `working` by kind, and that is how a row knows that it is busy.
 */
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { openActivityBoard } from '@/features/agents/activityBoard'
import { openConversationMemory } from '@/features/talk/companion'
import { exportChatRecords, microChatHistory, openChatSearch } from '@/features/talk/conversations'
import { chooseAgentForPersona, openPersonaPicker } from '@/features/talk/personas'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { chatRoad, conversationKeyOf } from '@/shared/microChat/roads'
import { MenuRow } from '@/ui/MenuRows'
import { changeCoupleAvatar, changeUserAvatar } from './chatAvatars'
import { type FriendChat, nameOf, ownPictureOf, wornAvatars } from './friendChat'
import type { FriendSettings, Work } from './friendSettings'
import { openRemarkSheet } from './sheets/RemarkSheet'
import { tint } from './tint'
import { UserAvatar } from './UserAvatar'

interface RowsProps {
  settings: FriendSettings
}

/**
 * Gives a group of rows the current chat and a way to make taps wait for it. `whenKnown` returns
 * the `busy` and `onTap` props together, and each row spreads them into its `MenuRow`.
 */
function useKnownChat({ settings }: RowsProps) {
  const { chat, loaded, loading, working } = useHolder(settings.state)
  // A row is busy during the first load, or while its own kind of work runs. With `working` at
  // `['messages']`, the row for deleting messages is busy and the one for deleting the friend
  // isn't. Without `work`, the comparison is with undefined and matches nothing, so such a row is
  // busy only in the first load; later reloads don't block it.
  const whenKnown = (action: (chat: FriendChat) => unknown, work?: Work) => ({
    busy: (loading && !loaded) || working.some((one) => one === work),
    // The action receives the chat from `settings.whenKnown`. It should use that argument and not
    // the chat of this render, which may still be the one from before loading.
    onTap: () => void settings.whenKnown(action),
  })
  // `chat` is there even before loading has finished, so a row that would state something about it
  // has to look at `loaded` first.
  return { chat, loaded, working, whenKnown, name: nameOf(chat) }
}

/** The name, look and content of this chat. */
export function ChatRows({ settings }: RowsProps) {
  const { chat, loaded, whenKnown, name } = useKnownChat({ settings })
  const { agentId } = settings
  return (
    <>
      <MenuRow
        icon="edit"
        {...tint('#07c160')}
        title="设置备注"
        subtitle={chat.remark || (loaded ? '未设置备注' : undefined)}
        testId="friend-remark"
        {...whenKnown(() => openRemarkSheet(settings))}
      />
      <MenuRow
        icon="wallpaper"
        {...tint('#4f8cff')}
        title="设置当前聊天背景"
        subtitle="为这个聊天单独设置背景"
        testId="friend-background"
        {...whenKnown(settings.openBackground)}
      />
      <MenuRow
        icon="psychology"
        {...tint('#e879a6')}
        title="记忆与总结"
        subtitle="永久记忆与自动整理设置"
        testId="friend-memory"
        onTap={() => void openConversationMemory({ conversationId: conversationKeyOf(chatRoad, agentId) })}
      />
      <MenuRow
        icon="leaderboard"
        {...tint('#f3ae49')}
        title="活跃榜"
        subtitle={`和${name}聊得最多的人`}
        testId="friend-activity"
        onTap={() => void openActivityBoard({ agentId, name, avatarUrl: wornAvatars(chat).agent ?? '' })}
      />
      <MenuRow
        icon="search"
        {...tint('#4f8cff')}
        title="查找聊天记录"
        subtitle={`按关键词搜索和${name}的聊天`}
        testId="friend-search"
        onTap={() => openChatSearch(microChatHistory(agentId, name))}
      />
      <MenuRow
        icon="ios_share"
        {...tint('#32a982')}
        title="导出聊天记录"
        subtitle="导出成文本，可以保存或发给别人"
        testId="friend-export"
        {...whenKnown((known) => exportChatRecords(microChatHistory(agentId, nameOf(known))))}
      />
      <MenuRow
        icon="inventory_2_outlined"
        {...tint('#7c8ea3')}
        title="聊天存档"
        subtitle="存档当前对话、开始新对话，随时读档"
        testId="friend-archives"
        onTap={() => void settings.openArchives()}
      />
    </>
  )
}

/**
 * The keys are the possible results of `ownPictureOf`, so a new kind of picture there needs a text
 * here.
 */
const OWN_PICTURES = {
  couple: '正在使用情侣头像，可更换或取下',
  friend: '已设置专属头像',
  account: '跟随账号头像',
} as const

/** Who the user is in this chat. */
export function PersonaRows({ settings }: RowsProps) {
  const { chat, loaded, whenKnown, name } = useKnownChat({ settings })
  const { agentId } = settings
  // Used for the subtitle and the busy state of this render. The tap decides again from the chat
  // it is given.
  const ownPicture = ownPictureOf(chat)
  // A couple avatar covers the user's avatar for this friend, so while one is worn the row changes
  // that one; otherwise the change wouldn't be visible. For example, an active romance without a
  // `userAvatarUrl` of its own counts as `friend` or `account`, and the tap then leads to
  // `changeUserAvatar`.
  const changeAvatar = (known: FriendChat) =>
    ownPictureOf(known) === 'couple' ? changeCoupleAvatar(settings) : changeUserAvatar(settings)
  return (
    <>
      <MenuRow
        icon="badge"
        {...tint('#8b7cf6')}
        title="当前好友专属人设"
        subtitle="单独编辑，并选择使用专属或全局人设"
        testId="friend-persona"
        onTap={() => void chooseAgentForPersona([{ agentId, name, avatarUrl: wornAvatars(chat).agent ?? '' }])}
      />
      <MenuRow
        icon="account_circle"
        {...tint('#8b7cf6')}
        title="我在该好友面前的头像"
        subtitle={loaded ? OWN_PICTURES[ownPicture] : undefined}
        end={<UserAvatar src={wornAvatars(chat).user} size={40} />}
        testId="friend-user-avatar"
        {...whenKnown(changeAvatar, ownPicture === 'couple' ? 'coupleAvatar' : 'userAvatar')}
      />
      {isRomanceActive(chat.romance) && (
        <MenuRow
          icon="favorite"
          {...tint('#ff5d8f')}
          title="更换情侣头像"
          subtitle={`设置你和${name}的专属情头`}
          testId="friend-couple-avatar"
          {...whenKnown(() => changeCoupleAvatar(settings), 'coupleAvatar')}
        />
      )}
    </>
  )
}

/** Settings that apply to all chats. */
export function SharedRows({ settings }: RowsProps) {
  // These rows work without the loaded chat, so they need neither `whenKnown` nor a busy state.
  // The name only fills the title for the persona picker.
  const name = useHolder(settings.state, ({ chat }) => nameOf(chat))
  return (
    <>
      <MenuRow
        icon="chat_bubble_outline"
        {...tint('#8b7cf6')}
        title="聊天气泡"
        subtitle="预览、购买并更换双方气泡样式"
        onTap={() => void router.push('/chatBubbleCenter')}
      />
      <MenuRow
        icon="groups"
        {...tint('#4f8cff')}
        title="选择全局人设"
        subtitle="切换全局模式下使用的人设"
        onTap={() => void openPersonaPicker(`和${name}的聊天`)}
      />
    </>
  )
}

/** Actions that can't be undone. */
export function EndingRows({ settings }: RowsProps) {
  const { working, whenKnown } = useKnownChat({ settings })
  const messagesDeleted = useHolder(settings.state, (state) => state.messagesDeleted)
  // The same kind is passed to `whenKnown` for that row, so the text and the busy state change
  // together.
  const isDeleting = working.includes('messages')
  // The row stays usable after the messages were deleted, as only its subtitle changes.
  const messages = messagesDeleted ? '当前聊天记录已清空' : '清空和该智能体的聊天内容'
  return (
    <>
      <MenuRow
        danger
        icon="delete_sweep"
        {...tint('var(--error)')}
        title="删除聊天记录"
        subtitle={isDeleting ? '正在删除...' : messages}
        testId="friend-delete-messages"
        {...whenKnown(settings.deleteMessages, 'messages')}
      />
      <MenuRow
        danger
        icon="person_remove"
        {...tint('var(--error)')}
        title="删除好友"
        subtitle="解除好友及恋爱关系，不删除智能体"
        testId="friend-delete"
        {...whenKnown(settings.deleteFriend, 'friend')}
      />
    </>
  )
}
