/*
 * Builds the chat screen for one agent. `OpenChat` creates the `MicroChat` object, which is handed
 * down to every part of the screen; the parts read its holders themselves and call its methods.
 * `ChatView` draws the header and the background, `ChatBody` decides between loading, failure and
 * the conversation, and `MessageList` draws the rows. While messages are selected, the header and
 * the input are each replaced by a bar. `prepareMicroChats` starts shared loading and a rehearsal
 * of `ChatView`, which has to end before a real chat is created.
 */
import { useCallback, useMemo, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { router, type ScreenProps, usePageHolder } from '@/core/router'
import { NamelessAgentPage } from '@/shared/agents/NamelessAgentPage'
import { equippedBubble } from '@/shared/chatBubble/equippedBubble'
import { chatRoad } from '@/shared/microChat/roads'
import { useEndOfFriendship } from '@/shared/microChat/useEndOfFriendship'
import { userProfile } from '@/shared/people/userProfile'
import { SecureScreenGuard } from '@/shared/screenProtection/SecureScreenGuard'
import { lookUpFaces } from '@/shared/talk/lookUpFaces'
import { TalkList, type TalkListHandle } from '@/shared/talk/TalkList'
import { useTalkView } from '@/shared/talk/talkStore'
import { WhenSlow } from '@/shared/talk/WhenSlow'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import type { TextField } from '@/ui/form/TextInput'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { createMicroChat, loadFailureText, type MicroChat } from '../microChat'
import { ChatHeader } from './ChatHeader'
import { ChatInputBar } from './ChatInputBar'
import { ChatPanels } from './ChatPanels'
import { TypingIndicatorRow } from './chatLines'
import { ChatEmptyView, StrangerView } from './chatStates'
import { guessRowHeight } from './guessRowHeight'
import { type ChatLook, MessageRow } from './MessageRow'
import styles from './MicroChatPage.module.css'
import { endRehearsal, rehearseMicroChat } from './rehearseMicroChat'
import { SelectionBar, ShareBar } from './SelectionBars'
import { withExtras } from './withExtras'

/** The fonts of the texts in a chat. */
const FACES = ['500 15px', '800 17px', '600 11px', '500 10.5px', '500 10px', '800 11px']

/** Loads what every chat needs. Called as soon as this page's code is loaded, which is usually before the first tap. */
export function prepareMicroChats() {
  // None of these calls is awaited, so preparing doesn't hold up the caller, and a chat may open
  // before they are done.
  void chatRoad.outbox.ready()
  void equippedBubble.ensure()
  void userProfile.ensure()
  lookUpFaces(FACES)
  // The rehearsal gets the same `ChatView` that the real page renders. `OpenChat` stops it with
  // `endRehearsal`.
  rehearseMicroChat(ChatView)
}

/** The messenger's chat with one agent. */
export default function MicroChatPage(props: ScreenProps<'/dezIVChat'>) {
  // The check sits outside `OpenChat`, so that its hooks run and a chat is created only when there
  // is an agent id.
  return props.agentId ? <OpenChat {...props} /> : <NamelessAgentPage title="微聊" />
}

function OpenChat(props: ScreenProps<'/dezIVChat'>) {
  const chat = usePageHolder((page) => {
    // Comes first, so that the rehearsal is over by the time the real chat is created.
    endRehearsal()
    const opened = createMicroChat(page, props)
    const { sharedImage } = props
    // Belongs to the creation of the chat and not to the render body, where a new render would
    // send the picture again. It isn't awaited, so the chat opens without waiting for the upload
    // code.
    if (sharedImage) void withExtras(({ sendSharedPicture }) => sendSharedPicture(opened, sharedImage))
    return opened
  })
  useEndOfFriendship(chat.endWithFriendship)
  return (
    <SecureScreenGuard agentId={chat.agentId} kind="SIM_QQ">
      <ChatView chat={chat} />
    </SecureScreenGuard>
  )
}

/**
 * Takes nothing but the chat, without page props or screen protection, so the rehearsal can render
 * it too.
 */
function ChatView({ chat }: { chat: MicroChat }) {
  const header = useHolder(chat.header)
  // Selection mode has no flag of its own: it lasts as long as at least one id is selected.
  // `ChatBody` uses the same test, which keeps the top and bottom bars in step.
  const isChoosing = useHolder(chat.selection.ids, (ids) => ids.size > 0)
  const { agentId, openAside } = chat
  // Parameters for the call page, which takes the name as `agent_name`. The pages opened from
  // `MorePanel` get it as `model_name`.
  const agent = { model_id: agentId, agent_name: header.agentName, avatar_url: header.agentAvatar }
  return (
    <div className={styles.page} data-testid="micro-chat-page">
      {isChoosing ? (
        <SelectionBar chat={chat} />
      ) : (
        <ChatHeader
          chat={chat}
          header={header}
          onBack={() => {
            // The panels are closed before the navigation starts, so they aren't left open in the
            // chat that is being left.
            chat.closePanels()
            void router.back()
          }}
          onInfo={() => void chat.openInfo()}
          onRomance={() => void chat.openRomance()}
          onSpark={() => void openAside('/dezIVSpark', { model_id: agentId })}
          onCall={() => void openAside('/dezIVAiCall', agent)}
          onSettings={() => void chat.openSettings()}
        />
      )}
      <div className={styles.room} data-picture={header.backgroundUrl ? '' : undefined}>
        {header.backgroundUrl && (
          <div className={styles.background}>
            <CachedImageView src={header.backgroundUrl} eager />
          </div>
        )}
        <MicroChatAiDisclosureLine text="内容由人工智能生成 · 当前角色并非真人" margin="6px 12px 0" />
        <ChatBody chat={chat} />
      </div>
    </div>
  )
}

function ChatBody({ chat }: { chat: MicroChat }) {
  // Only the status and the error are selected here. Messages and the typing state are read in
  // `MessageList`, so a new message alone doesn't change what this component depends on.
  const status = useHolder(chat.conversation.state, (state) => state.status)
  const error = useHolder(chat.conversation.state, (state) => state.error)
  const input = useRef<TextField>(null)
  const list = useRef<TalkListHandle>(null)
  // Has to stand above the early returns, as hooks must run in every render. Both refs are empty
  // while the chat is loading or has failed, and `input` is also empty while `ShareBar` takes the
  // place of the input.
  useTalkView(chat, input, list)
  const isChoosing = useHolder(chat.selection.ids, (ids) => ids.size > 0)
  // Sharing needs the avatar with the same fallback that the rows use, so it comes from `useLook`
  // and not straight from the header.
  const { userAvatar } = useLook(chat)
  if (status === 'loading')
    return (
      <WhenSlow>
        <LoadingView label="正在加载聊天..." />
      </WhenSlow>
    )
  // Every remaining status except success ends here. Strangers get their own view, and anything
  // else is treated as a load error with a retry.
  if (status !== 'success')
    return (
      <div className={styles.failed}>
        {status === 'strangers' ? (
          <StrangerView chat={chat} />
        ) : (
          <LoadErrorView message={loadFailureText(error)} onRetry={chat.retry} />
        )}
      </div>
    )
  return (
    <>
      <MessageList chat={chat} ref={list} />
      {isChoosing ? (
        <ShareBar chat={chat} onShare={() => void withExtras(({ shareChosen }) => shareChosen(chat, userAvatar))} />
      ) : (
        <ChatInputBar chat={chat} ref={input} />
      )}
      <ChatPanels chat={chat} />
    </>
  )
}

/**
 * Combines the header, the user's profile and the equipped bubble into the one object that all
 * rows receive.
 */
function useLook(chat: MicroChat): ChatLook {
  const { agentName, agentAvatar, userAvatar } = useHolder(chat.header)
  const ownAvatar = useHolder(userProfile.state, ({ value }) => value?.avatarUrl ?? '')
  const skin = useHolder(equippedBubble.state, ({ value }) => value)
  // The picture from the chat's header takes precedence; the one from the profile fills in when
  // the header has none or hasn't got it yet.
  const shownAvatar = userAvatar || ownAvatar
  // Keeps the object's identity while its four values stay the same. A new object in each render
  // would defeat the `memo` of `MessageRow` and render every row again.
  return useMemo(
    () => ({ agentName, agentAvatar, userAvatar: shownAvatar, skin }),
    [agentName, agentAvatar, shownAvatar, skin],
  )
}

function MessageList({ chat, ref }: { chat: MicroChat; ref: React.Ref<TalkListHandle> }) {
  // Each row's key is the message's `requestId`, or its `id` if there is none. React therefore
  // keeps the same row when a message gets another `id` but retains its `requestId`.
  const messages = useHolder(chat.conversation.state, (state) => state.messages)
  const isTyping = useHolder(chat.conversation.state, (state) => state.isTyping)
  const look = useLook(chat)
  // A click anywhere in the message area closes the panels, and a drag closes the keyboard. The
  // empty view gets the same handlers, so both work before the first message.
  const area = useMemo(() => ({ ...closeKeyboardOnDrag, onClick: chat.closePanels }), [chat])
  // The wrapper passes no arguments on, whatever the list or the empty view calls it with.
  const refresh = useCallback(() => chat.refresh(), [chat])
  // A chat without messages still needs the list while the agent is typing, because the typing
  // indicator is the list's end row.
  if (messages.length === 0 && !isTyping) return <ChatEmptyView onRefresh={refresh} area={area} />
  return (
    <TalkList
      ref={ref}
      rows={messages}
      label="聊天记录"
      busy={isTyping}
      fromTop
      end={isTyping && <TypingIndicatorRow chat={chat} name={look.agentName} avatarUrl={look.agentAvatar} />}
      onRefresh={refresh}
      guessHeight={guessRowHeight}
      area={area}
      className={styles.rows}
      testId="micro-chat-messages"
    >
      {(message) => <MessageRow key={message.requestId ?? message.id} message={message} chat={chat} look={look} />}
    </TalkList>
  )
}
