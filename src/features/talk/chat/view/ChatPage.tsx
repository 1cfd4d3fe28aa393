import { useCallback, useEffect, useMemo, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { animatedBackgroundAutoplay } from '@/core/media/autoplay'
import { router, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { equippedBubble } from '@/shared/chatBubble/equippedBubble'
import { reportMessage } from '@/shared/report/messageReport'
import { SecureScreenGuard } from '@/shared/screenProtection/SecureScreenGuard'
import { lookUpFaces } from '@/shared/talk/lookUpFaces'
import type { TalkListHandle } from '@/shared/talk/TalkList'
import { useTalkView } from '@/shared/talk/talkStore'
import { WhenSlow } from '@/shared/talk/WhenSlow'
import { AiDisclosureLabel, AiDisclosureLine } from '@/ui/aiMarks'
import type { TextField } from '@/ui/form/TextInput'
import { ChatBackground } from '@/ui/media/ChatBackground'
import { openChatController } from '../chatController'
import { chatAppearance, loadAppearance } from '../chatPreferences'
import type { ChatController } from '../chatState'
import { tokenBilled } from '../replyOptions'
import { replyOutbox } from '../replyOutbox'
import { AffinityBar } from './AffinityBar'
import { ChatInputBar } from './ChatInputBar'
import { ChatLoadErrorView, ChatLoadingView } from './ChatLoadStates'
import styles from './ChatPage.module.css'
import { ChatTopBar } from './ChatTopBar'
import { fetchSheetsAhead, openChatSettings, openRetellSheet } from './chatSheets'
import { CommandChipBar } from './commands/CommandChipBar'
import { MessageList } from './MessageList'
import { ModelChip } from './ModelChip'
import type { MessageActions } from './messageMenu'
import { ChatFeatureStrip } from './panels/ChatFeatureStrip'
import { InspirationPanel } from './panels/InspirationPanel'
import { SlidePanel } from './panels/SlidePanel'
import { ReturnToChatPill } from './ReturnToChatPill'
import { RollbackOverlay } from './RollbackOverlay'
import { endRehearsal, rehearseChat } from './rehearseChat'
import { TokenBillingBadge, TokenCostHint } from './tokenBillingNotes'
import { useDoubleTap } from './useDoubleTap'
import { useSteadyHeight } from './useSteadyHeight'

/** When to load the code of the sheets: the messages have been rendered by then, and their requests sent. */
const AHEAD_MS = 1500

const leave = () => void router.back()

/** The fonts of the texts in a chat. */
const FACES = [
  '400 14px',
  '600 14px',
  '700 14px',
  'italic 400 13px',
  '700 12.5px',
  '600 12px',
  '600 15px',
  '600 11px',
  '600 10px',
  '400 10px',
  '700 11px',
  'italic 500 13px',
  'italic 400 12px',
]

/** Loads what every chat needs, as soon as the code of this page is there. Usually this is before the first tap. */
export function prepareChats() {
  void replyOutbox.ready()
  void equippedBubble.ensure()
  void loadAppearance()
  lookUpFaces(FACES)
  rehearseChat(LoadedChat)
}

export default function ChatPage({ agentId }: { agentId: string }) {
  const chat = usePageHolder((page) => {
    endRehearsal()
    return openChatController(page, agentId)
  })
  const status = useHolder(chat.state, (state) => state.status)
  const errorText = useHolder(chat.state, (state) => state.errorText)
  const { avatarUrl, backgroundVideoUrl } = useHolder(chat.agent)
  const allowVideo = useHolder(animatedBackgroundAutoplay)
  const background = useRef<HTMLDivElement>(null)
  useSteadyHeight(background)
  const isLoaded = status === 'success'
  useEffect(() => {
    if (!isLoaded) return
    const timer = setTimeout(fetchSheetsAhead, AHEAD_MS)
    return () => clearTimeout(timer)
  }, [isLoaded])
  return (
    <SecureScreenGuard agentId={agentId}>
      <div className={styles.page} data-testid="chat-page">
        <div ref={background} className={styles.background}>
          <ChatBackground imageUrl={avatarUrl} videoUrl={backgroundVideoUrl} allowVideo={allowVideo} />
        </div>
        {isLoaded && <LoadedChat chat={chat} />}
        {status === 'loading' && (
          <WhenSlow>
            <ChatLoadingView onBack={leave} />
          </WhenSlow>
        )}
        {status === 'error' && (
          <ChatLoadErrorView message={errorText} onBack={leave} onRetry={() => void chat.loadChat()} />
        )}
      </div>
    </SecureScreenGuard>
  )
}

export function LoadedChat({ chat }: { chat: ChatController }) {
  const isVisible = useHolder(chat.chatUiVisible)
  const isRewinding = useHolder(chat.rewinding)
  const onTap = useDoubleTap(chat.toggleChatUi)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a double tap only shows the background picture
    // biome-ignore lint/a11y/useKeyWithClickEvents: see above
    <div className={styles.scaffold} onClick={onTap}>
      {/* Hidden instead of removed, so that the list keeps its scroll position. */}
      <div className={styles.chat} data-visible={isVisible} inert={!isVisible}>
        <ChatColumn chat={chat} />
      </div>
      {isRewinding && <RollbackOverlay />}
      {!isVisible && (
        <div className={styles.aside}>
          <AiDisclosureLine text="内容由人工智能生成" ground="rgb(8 8 16 / 45%)" color="rgb(255 255 255 / 80%)" />
          <ReturnToChatPill onTap={chat.toggleChatUi} />
        </div>
      )}
    </div>
  )
}

function ChatColumn({ chat }: { chat: ChatController }) {
  const agent = useHolder(chat.agent)
  const busy = useHolder(chat.state, (state) => state.busy)
  const isTokenBilled = useHolder(tokenBilled.of(chat.agentId))
  const preparing = useHolder(chat.preparing)
  const affinity = useHolder(chat.affinity)
  const openPanel = useHolder(chat.openPanel)
  const appearance = useHolder(chatAppearance)
  const displayRules = useHolder(chat.displayRules)
  const { allowScript, hasVoice } = agent
  const skin = useHolder(equippedBubble.state).value
  const look = useMemo(
    () => ({ ...appearance, skin, displayRules, allowScript }),
    [appearance, skin, displayRules, allowScript],
  )
  const input = useRef<TextField>(null)
  const list = useRef<TalkListHandle>(null)
  useTalkView(chat, input, list)

  const actions = useMemo<MessageActions>(
    () => ({
      rewind: (reply) => void chat.rewindTo(reply),
      sendAgain: (message) => void chat.sendAgain(message),
      takeBack: chat.takeBack,
      voice: hasVoice ? chat : undefined,
      report: ({ id }) =>
        void reportMessage({
          messageId: id,
          agentId: chat.agentId,
          agentName: chat.agent.get().agentName,
          scene: 'ORDINARY',
        }),
    }),
    [chat, hasVoice],
  )
  const retell = useCallback(() => {
    haptic('medium')
    input.current?.blur()
    chat.closePanels()
    void openRetellSheet(chat)
  }, [chat])
  const openSettings = () => {
    input.current?.blur()
    void openChatSettings(chat)
  }
  const Panel = openPanel === 'inspiration' ? InspirationPanel : ChatFeatureStrip
  return (
    <>
      <ChatTopBar
        agent={agent}
        billingBadge={isTokenBilled && <TokenBillingBadge agentId={chat.agentId} />}
        onBack={() => {
          chat.closePanels()
          leave()
        }}
        onEnergy={chat.tools.openEnergyPage}
        onVoiceCall={chat.tools.startVoiceCall}
        onSettings={openSettings}
      />
      {affinity !== null && !appearance.hideAffinityBar && (
        <div className={styles.affinity}>
          {affinity && <AffinityBar affinity={affinity} onTap={() => void router.push('/agentBond', chat.agentId)} />}
        </div>
      )}
      <AiDisclosureLabel margin="0 12px 6px" ground="rgb(8 8 16 / 62%)" />
      <MessageList
        ref={list}
        chat={chat}
        look={look}
        actions={actions}
        onRetell={retell}
        onContinue={chat.continueReply}
      />
      <div className={styles.aboveInput} data-crowded={openPanel === 'inspiration' ? '' : undefined}>
        <CommandChipBar chat={chat} />
        <div className={styles.models}>
          {!appearance.hideModelSwitcher && <ModelChip agentId={chat.agentId} />}
          {isTokenBilled && <TokenCostHint agentId={chat.agentId} />}
        </div>
      </div>
      <ChatInputBar
        ref={input}
        text={chat.input}
        agentName={agent.agentName}
        busy={busy}
        preparing={preparing}
        onSend={() => void chat.sendMessage()}
        onFocus={chat.closePanels}
        onInspiration={() => chat.togglePanel('inspiration')}
        inspirationOpen={openPanel === 'inspiration'}
        onTools={() => chat.togglePanel('tools')}
        toolsOpen={openPanel === 'tools'}
      />
      <SlidePanel>{openPanel && <Panel chat={chat} />}</SlidePanel>
    </>
  )
}
