/*
 * Shows a group chat with its title bar, background, messages and input bar. `OpenGroupChat`
 * creates one `GroupChat` for the page and hands it down, and each part below subscribes to the
 * holders it needs. `ChatBody` decides between the error, the loading view and the chat, and
 * connects the list and the input to the shared talk view. `MessageList` then draws the messages
 * that can be seen, with names and pictures from `useLook`. User actions go back to the methods of
 * the same `GroupChat`.
 */
import { useMemo, useRef } from 'react'
import { failureKindOf } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, type ScreenProps, usePageHolder } from '@/core/router'
import { groupRoad } from '@/shared/microChat/roads'
import { userProfile } from '@/shared/people/userProfile'
import { TalkList, type TalkListHandle } from '@/shared/talk/TalkList'
import { useTalkView } from '@/shared/talk/talkStore'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { IconButton } from '@/ui/buttons'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import type { TextField } from '@/ui/form/TextInput'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import styles from './GroupChatPage.module.css'
import { GroupInputBar } from './GroupInputBar'
import { type GroupLook, GroupMessageRow, GroupTypingRow } from './GroupMessageRow'
import { createGroupChat, type GroupChat, isSeen } from './groupChat'
import { choosePersona } from './personaSheet'

/** Loads what all group chats need, at the same time as the page's code. */
export function prepareGroupChats() {
  // Neither call is awaited: they only give the loading a head start, and the chat opens without
  // waiting for them here.
  void groupRoad.outbox.ready()
  void userProfile.ensure()
}

/** The messenger's chat with several agents, who answer one after another. */
export default function GroupChatPage({ groupId = '', groupName }: ScreenProps<'/dezIVGroup'>) {
  // A blank id ends here, so `createGroupChat` gets only a trimmed id with content. The check is
  // outside `OpenGroupChat` because hooks can't be called conditionally.
  if (groupId.trim()) return <OpenGroupChat groupId={groupId.trim()} groupName={groupName} />
  return (
    <PageFrame title={groupName}>
      <EmptyStateView icon="cloud_off" title="缺少真实群聊ID" />
    </PageFrame>
  )
}

function OpenGroupChat({ groupId, groupName }: { groupId: string; groupName: string }) {
  const chat = usePageHolder((page) => createGroupChat(page, groupId, groupName))
  // Undefined until the group is loaded. Until then the title is the name passed to the screen,
  // and the persona sheet gets an empty member list.
  const group = useHolder(chat.group.state, ({ value }) => value)
  return (
    <PageFrame
      title={<span className={styles.title}>{group?.name || groupName}</span>}
      actions={
        <>
          <IconButton icon="psychology" size={22} label="记忆与总结" onTap={chat.openMemory} />
          <IconButton
            icon="badge"
            size={22}
            label="选择我的人设"
            onTap={() => void choosePersona(group?.members ?? [])}
          />
          <IconButton icon="more_horiz" size={22} label="群设置" onTap={chat.openSettings} />
        </>
      }
      onBack={() => {
        // The panel is part of the chat's state, so it is closed explicitly before leaving.
        chat.closePanel()
        void router.back()
      }}
      fixed
      className={styles.page}
      testId="group-chat"
    >
      <div className={styles.room} data-picture={group?.backgroundUrl ? '' : undefined}>
        {group?.backgroundUrl && (
          <div className={styles.background}>
            <CachedImageView src={group.backgroundUrl} eager />
          </div>
        )}
        <ChatBody chat={chat} />
      </div>
    </PageFrame>
  )
}

function ChatBody({ chat }: { chat: GroupChat }) {
  const { value: group, error: groupError, loading } = useHolder(chat.group.state)
  const status = useHolder(chat.conversation.state, (state) => state.status)
  const chatError = useHolder(chat.conversation.state, (state) => state.error)
  // Both refs are created here, above the components that fill them, because `useTalkView` needs
  // the input and the list together.
  const input = useRef<TextField>(null)
  const list = useRef<TalkListHandle>(null)
  // Must stay above the early returns, since React needs the same hooks at each render. The refs
  // are still null while the loading or error view is shown.
  useTalkView(chat, input, list)
  // A failed conversation comes first. A group error counts only if there is no group and no load
  // is running: if a reload fails while the group is known, the result is undefined and the chat
  // stays on screen.
  const error = status === 'error' ? chatError : group || loading ? undefined : groupError
  if (error) {
    const isSlow = failureKindOf(error) === 'timeout'
    return (
      <LoadErrorView title={isSlow ? '群聊加载超时，请重试' : '群聊加载失败'} retryLabel="重试" onRetry={chat.retry} />
    )
  }
  // Both the conversation and the group are needed, so the slower of the two ends the loading
  // view.
  if (status === 'loading' || !group) return <LoadingView label="正在加载群聊..." />
  return (
    <>
      <MicroChatAiDisclosureLine text="内容由人工智能生成 · 群内角色并非真人" margin="6px 12px 0" />
      <MessageList chat={chat} ref={list} />
      <GroupInputBar chat={chat} ref={input} />
    </>
  )
}

/**
 * Members are put in a map by agent id, so that a row needn't search the list. The memo keeps the
 * same object until the members or the user's picture change.
 */
function useLook(chat: GroupChat): GroupLook {
  const members = useHolder(chat.group.state, ({ value }) => value?.members)
  // Empty until the profile is loaded.
  const ownAvatar = useHolder(userProfile.state, ({ value }) => value?.avatarUrl ?? '')
  return useMemo(
    () => ({ members: new Map(members?.map((member) => [member.agentId, member])), ownAvatar }),
    [members, ownAvatar],
  )
}

function MessageList({ chat, ref }: { chat: GroupChat; ref: React.Ref<TalkListHandle> }) {
  const messages = useHolder(chat.conversation.state, (state) => state.messages)
  const isTyping = useHolder(chat.conversation.state, (state) => state.isTyping)
  const recalled = useHolder(chat.recalled)
  const look = useLook(chat)
  // Messages that `isSeen` turns down stay in the conversation but get no row. The empty view
  // below goes by the rows, so it also appears if all messages are unseen.
  const rows = useMemo(() => messages.filter(isSeen), [messages])
  // A tap on the message area closes the tool panel.
  const area = useMemo(() => ({ ...closeKeyboardOnDrag, onClick: chat.closePanel }), [chat])
  // While an agent is typing, the list is shown even without rows, because the typing row is its
  // end.
  if (rows.length === 0 && !isTyping)
    return (
      <div className={styles.empty}>
        <EmptyStateView icon="chat_bubble_outline" title="还没有聊天记录" message="发送第一条消息开始聊天吧" />
      </div>
    )
  // A row's key is its `requestId` if it has one, so the row isn't rebuilt if only the message's
  // `id` changes.
  return (
    <TalkList
      ref={ref}
      rows={rows}
      label="群聊记录"
      busy={isTyping}
      fromTop
      end={isTyping && <GroupTypingRow chat={chat} look={look} />}
      area={area}
      className={styles.rows}
      testId="group-messages"
    >
      {(message) => (
        <GroupMessageRow
          key={message.requestId ?? message.id}
          message={message}
          chat={chat}
          look={look}
          isRecalled={recalled.has(message.id)}
        />
      )}
    </TalkList>
  )
}
