/*
 * Builds the side drawer with the settings of one chat. Most rows watch a holder and write through
 * a setter, so a change applies without a save step and comes back through the holder. What
 * belongs to this chat is read from its controller or from holders looked up by agentId, while
 * appearance and streaming come from holders that aren't tied to an agent. Opening the drawer also
 * starts a refresh of the models, and mounting it asks for a new context estimate.
 */
import { type ReactNode, type Ref, useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { animatedBackgroundAutoplay, setAnimatedBackgroundAutoplay } from '@/core/media/autoplay'
import { router } from '@/core/router'
import { CompanionRows } from '@/features/talk/companion'
import { agentChatHistory, exportChatRecords, openChatSearch } from '@/features/talk/conversations'
import type { AgentDetail } from '@/shared/agents'
import { framePathOf, skinKeyOf } from '@/shared/chatBubble/bubblePalette'
import { equippedBubble } from '@/shared/chatBubble/equippedBubble'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { SettingLinkRow, SettingSwitchRow, SettingsSectionTitle } from '@/ui/SettingRows'
import { type Opened, showAppDrawer } from '@/ui/sheets'
import { billingKey } from '../../billing'
import { refreshChatModels } from '../../chatModels'
import { chatAppearance, setStreamedReplies, updateChatAppearance } from '../../chatPreferences'
import type { ChatController } from '../../chatState'
import { contextEstimate, isUsageCurrent } from '../../contextUsage'
import { longMemory, streamReplies, tokenBilled } from '../../replyOptions'
import { showBillingExplanation } from '../BillingExplanation'
import { BubbleColorSection } from './BubbleColorSection'
import styles from './ChatSettingsDrawer.module.css'
import { ContextUsageCard } from './ContextUsageCard'
import { ConversationRows } from './ConversationRows'
import { LongMemorySection } from './LongMemorySection'
import { ModelStatusList } from './ModelStatusList'
import { PersonaRows } from './PersonaRows'
import { ThinkingRow } from './ThinkingRow'
import { useSteadySection } from './useSteadySection'

interface DrawerProps {
  chat: ChatController
  onClose: () => void
}

/** The settings of a chat, and links to everything that belongs to it. */
function ChatSettingsDrawer({ chat, onClose }: DrawerProps) {
  const { agentId } = chat
  const agent = useHolder(chat.agent)
  // Read here and passed down, because the model list depends on whether long memory is on for
  // this agent.
  const longMemoryOn = useHolder(longMemory.of(agentId)).enabled
  const models = useSteadySection()
  // The arrow function returns the result of the call, which React takes as the cleanup.
  // scheduleContextEstimate must therefore return a function or nothing.
  useEffect(() => chat.scheduleContextEstimate(250), [chat])
  return (
    <nav className={styles.drawer} aria-label="聊天设置" data-testid="chat-settings">
      <ChatAgentHeader agent={agent} />
      <Group>
        <BackgroundRow agent={agent} />
      </Group>
      <Group title="回复方式">
        <StreamingRow />
      </Group>
      <Group>
        <CompanionRows agentId={agentId} agentName={agent.agentName} />
      </Group>
      <Group title="聊天外观">
        <AppearanceRows />
        <SettingLinkRow
          icon="favorite_border"
          title="羁绊"
          subtitle="相识天数、好感度、对话数，可生成分享图"
          onTap={() => {
            // The drawer is closed before the page is pushed, whereas the row for chat bubbles
            // doesn't close it.
            onClose()
            void router.push('/agentBond', agentId)
          }}
        />
        <SettingLinkRow
          icon="search"
          title="查找聊天记录"
          subtitle="按关键词搜索正在聊的这段对话"
          onTap={() => openChatSearch(agentChatHistory(agentId, agent.agentName))}
        />
        <SettingLinkRow
          icon="share_outlined"
          title="导出聊天记录"
          subtitle="导出成文本，可以保存或发给别人"
          onTap={() => void exportChatRecords(agentChatHistory(agentId, agent.agentName))}
        />
        <ConversationRows chat={chat} onClose={onClose} />
        <SettingLinkRow
          icon="chat_bubble_outline"
          title="聊天气泡"
          subtitle="实时预览、购买并更换双方气泡"
          onTap={() => void router.push('/chatBubbleCenter')}
        />
        <BubbleColorRows />
      </Group>
      <Group title="角色设定">
        <PersonaRows chat={chat} />
      </Group>
      <Group title="上下文">
        <ContextUsage chat={chat} />
      </Group>
      <Group title="LLM 模型" ref={models}>
        <ModelStatusList longMemoryOn={longMemoryOn} />
        <ThinkingRow agentId={agentId} />
        <LongMemorySection agentId={agentId} />
      </Group>
    </nav>
  )
}

/**
 * The ref ends up on the section element itself, which is how the drawer passes the model group to
 * useSteadySection. Without a title the group has no heading.
 */
const Group = ({ title, children, ref }: { title?: string; children: ReactNode; ref?: Ref<HTMLElement> }) => (
  <section ref={ref} className={styles.group}>
    {title && <SettingsSectionTitle title={title} />}
    {children}
  </section>
)

/**
 * The text 在线 is fixed and not looked up anywhere.
 */
const ChatAgentHeader = ({ agent }: { agent: AgentDetail }) => (
  <header className={styles.agent}>
    <span className={styles.picture}>
      <CachedImageView src={agent.avatarUrl} variant="thumb" eager errorView={<Icon name="face" size={28} />} />
    </span>
    <div className={styles.words}>
      <h2>{agent.agentName}</h2>
      <p>在线</p>
    </div>
  </header>
)

function BackgroundRow({ agent }: { agent: AgentDetail }) {
  const autoplay = useHolder(animatedBackgroundAutoplay)
  // A URL of only spaces counts as no video. The switch then shows off and gets no onChange, but
  // the stored preference isn't touched and counts again for an agent with a video.
  const hasVideo = agent.backgroundVideoUrl.trim() !== ''
  return (
    <SettingSwitchRow
      icon="movie_outlined"
      title="动态背景自动播放"
      subtitle={hasVideo ? '开启后自动循环播放视频背景' : '当前智能体没有动态背景'}
      value={hasVideo && autoplay}
      onChange={hasVideo ? setAnimatedBackgroundAutoplay : undefined}
    />
  )
}

function StreamingRow() {
  // The subtitle describes the mode that is on now, not what a tap would change it to.
  const isStreaming = useHolder(streamReplies)
  return (
    <SettingSwitchRow
      icon="flash_on"
      title="流式输出"
      subtitle={isStreaming ? '发送和继续时，回复会边生成边显示' : '发送和继续时，等待完整回复后显示'}
      value={isStreaming}
      onChange={(value) => void setStreamedReplies(value)}
      testId="chat-streaming"
    />
  )
}

function AppearanceRows() {
  // Each switch passes only its own field, so updateChatAppearance has to keep the others. For the
  // two hide switches, on means that the element is hidden.
  const { specialTextStyle, hideModelSwitcher, hideAffinityBar } = useHolder(chatAppearance)
  return (
    <>
      <SettingSwitchRow
        icon="format_quote"
        title="对话文本特殊样式"
        subtitle={
          specialTextStyle ? '开启后，（）内容显示为动作标签，不再显示括号' : '关闭后，（）内容保留括号，以淡色斜体显示'
        }
        value={specialTextStyle}
        onChange={(value) => void updateChatAppearance({ specialTextStyle: value })}
      />
      <SettingSwitchRow
        icon="auto_awesome"
        title="隐藏模型切换按钮"
        subtitle={hideModelSwitcher ? '输入栏上方不再显示，仍可在此侧边栏切换模型' : '输入栏上方显示当前模型与能量消耗'}
        value={hideModelSwitcher}
        onChange={(value) => void updateChatAppearance({ hideModelSwitcher: value })}
        testId="chat-hide-model"
      />
      <SettingSwitchRow
        icon="favorite"
        title="隐藏好感度条"
        subtitle={hideAffinityBar ? '顶部不再显示，好感度照常累积，可在羁绊页查看' : '顶部显示好感度等级与进度'}
        value={hideAffinityBar}
        onChange={(value) => void updateChatAppearance({ hideAffinityBar: value })}
      />
    </>
  )
}

/**
 * The first byte is the opacity: 0xb3 is 179 of 255, about 70%, and 0xcc is 204 of 255, exactly
 * 80%. The presets for the user's side start with 0xff and are opaque. No value may be repeated
 * within a list, because the swatches use it as their key.
 */
const AGENT_COLORS = [0xb3101020, 0xcc101020, 0xcc172033, 0xcc1b2630, 0xcc261b30, 0xcc302016]
const USER_COLORS = [0xff8c7bff, 0xff5e7cff, 0xff00a884, 0xffff8a4c, 0xffec5f87, 0xff6c7a89]

function BubbleColorRows() {
  const { agentBubbleColor, userBubbleColor } = useHolder(chatAppearance)
  // A skin matters here only if framePathOf finds a frame for it. Both descriptions then give way
  // to the hint that the colors take effect once the skin is taken off, but a color can still be
  // picked and is saved. Without such a skin the hint is falsy and the usual descriptions are
  // shown.
  const skin = useHolder(equippedBubble.state).value
  // bubbles of the store have their own colors
  const hint = skin && framePathOf(skinKeyOf(skin)) && `取下气泡「${skin.name}」后生效`
  return (
    <>
      <BubbleColorSection
        title="AI 气泡颜色"
        description={hint || '控制左侧回复气泡'}
        current={agentBubbleColor}
        presets={AGENT_COLORS}
        onPick={(color) => void updateChatAppearance({ agentBubbleColor: color })}
      />
      <BubbleColorSection
        title="我的气泡颜色"
        description={hint || '控制右侧发送气泡'}
        current={userBubbleColor}
        presets={USER_COLORS}
        onPick={(color) => void updateChatAppearance({ userBubbleColor: color })}
      />
    </>
  )
}

function ContextUsage({ chat }: { chat: ChatController }) {
  const { agentId } = chat
  const state = useHolder(contextEstimate.of(agentId))
  const key = useHolder(billingKey.of(agentId))
  const isBilled = useHolder(tokenBilled.of(agentId))
  // An estimate is stale if there is a usage to show but it no longer fits the current billing
  // key. One that failed or has no usage yet isn't marked as stale. The explanation of the billing
  // is offered only if the chat is billed by tokens.
  return (
    <ContextUsageCard
      state={state}
      isStale={!state.failed && state.usage !== undefined && !isUsageCurrent(state, key)}
      onRefresh={() => chat.scheduleContextEstimate(0)}
      onExplain={isBilled ? () => void showBillingExplanation(agentId) : undefined}
    />
  )
}

export async function openChatSettings(chat: ChatController): Promise<void> {
  // Not awaited, so the drawer opens without waiting for the service and the list is updated when
  // the refresh is done.
  void refreshChatModels()
  await showAppDrawer(({ close }: Opened<void>) => <ChatSettingsDrawer chat={chat} onClose={close} />)
}
