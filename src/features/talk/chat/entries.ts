/*
 * Builds the chat's actions that lead to other pages, to the report flow or to a banner saying why
 * something can't be opened. Most actions first tidy up the chat through `prepare`, then check
 * whether the feature is available. Pages opened through `openPaidPage` are awaited, so that
 * prices can be loaded again afterwards.
 */
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { aiPricing, loadBillingConfig } from '@/shared/pricing'
import { reportContent } from '@/shared/report/contentReport'
import { showInAppBanner } from '@/ui/feedback'
import type { ChatStore } from './chatStore'

/** Texts that the service makes from a conversation. They are shown on a separate page. */
export type InsightType = 'CONVERSATION_STORY' | 'DIARY' | 'IMPRESSION'

/**
 * `satisfies` makes the type check fail if an insight type has no text here.
 */
const CLOSED_INSIGHTS = {
  CONVERSATION_STORY: '对话转故事正在维护，请稍后再试',
  DIARY: '查看日记本正在维护，请稍后再试',
  IMPRESSION: '查看印象正在维护，请稍后再试',
} satisfies Record<InsightType, string>

/**
 * The switches are read on each call, so prices that were loaded again take effect at the next
 * tap.
 */
const isInsightOpen = (type: InsightType): boolean => {
  const { conversationStoryEnabled, diaryEnabled, impressionEnabled } = aiPricing.get()
  return { CONVERSATION_STORY: conversationStoryEnabled, DIARY: diaryEnabled, IMPRESSION: impressionEnabled }[type]
}

/**
 * These names are the parameters of the opened pages, so they must change together with them.
 */
interface AgentArgs {
  model_id: string
  model_name: string
  avatar_url: string
}

/** The actions that open other pages from the chat. */
export function createEntries(chat: ChatStore) {
  const { agentId, agent, page } = chat

  // Runs before the availability checks, so the panels are closed even if only a banner follows.
  function prepare() {
    haptic('medium')
    chat.view().blurInput()
    chat.closePanels()
  }

  /** Reloads the prices afterwards, because the user may have used up a free turn on the page. */
  async function openPaidPage(open: (about: AgentArgs) => Promise<unknown>) {
    const { agentName, avatarUrl } = agent.get()
    // The agent is read just before opening, so a changed name or picture is passed on. The wait
    // matters, because prices loaded any earlier would miss what happens on the page.
    await open({ model_id: agentId, model_name: agentName, avatar_url: avatarUrl })
    // Nobody waits for this, and it is skipped if the chat was closed in the meantime.
    if (page.alive) void loadBillingConfig()
  }

  return {
    openCharacterInsight(type: InsightType) {
      prepare()
      if (isInsightOpen(type))
        void openPaidPage((about) => router.push('/characterInsight', { ...about, feature_type: type }))
      else showInAppBanner({ title: '功能暂未开放', message: CLOSED_INSIGHTS[type], icon: 'build_circle_outlined' })
    },

    openPhoneInspection() {
      prepare()
      if (aiPricing.get().phoneInspectionEnabled) void openPaidPage((about) => router.push('/phoneInspection', about))
      else
        showInAppBanner({
          title: '玩法暂未开放',
          message: '查手机玩法正在维护，请稍后再试',
          icon: 'build_circle_outlined',
        })
    },

    startVoiceCall() {
      prepare()
      const { hasVoice, agentName: agent_name, avatarUrl: avatar_url } = agent.get()
      // This doesn't go through `openPaidPage`, so the prices aren't loaded again after a call.
      if (hasVoice) void router.push('/dezIVAiCall', { model_id: agentId, agent_name, avatar_url, source: 'STANDARD' })
      else
        showInAppBanner({
          title: '暂时无法通话',
          message: '这个智能体还没有配置音色，请联系作者设置后再试。',
          icon: 'phone_outlined',
        })
    },

    reportAgent() {
      prepare()
      void reportContent({
        kind: 'standard-agent',
        id: agentId,
        subject: agent.get().agentName,
        thank: () => showInAppBanner({ title: '举报已提交', message: '我们会尽快核查处理', icon: 'check_circle' }),
      })
    },

    // Uses its own steps instead of `prepare`: a lighter haptic, and the input isn't blurred here.
    openCreatePostForAgent() {
      haptic('selection')
      chat.closePanels()
      const { agentName, avatarUrl } = agent.get()
      void router.push('/createPost', {
        agentId,
        name: agentName,
        avatarUrl,
        intro: '',
        connectCount: 0,
        available: true,
        unavailableReason: '',
      })
    },

    openEnergyPage() {
      prepare()
      void router.push('/energyPage')
    },
  }
}
