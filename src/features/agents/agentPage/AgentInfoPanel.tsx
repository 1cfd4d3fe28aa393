/*
 * Lays out the readable details of one agent, from a header with its actions down to a large enter
 * button. `detail` supplies the loaded values, while `agent` carries the actions and the live
 * state, so sections that can act receive both. The sections hold hardly any logic of their own:
 * they pass these two on to smaller components, and a tap ends in a method of `agent` or in a
 * route.
 */
import type { ReactNode } from 'react'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { AgentPostsEntryCard } from '@/features/community/posts'
import { AgentCardDetailPanel } from '@/features/making/agentCards'
import { TokenBillingNotice } from '@/features/making/agentForms'
import { HtmlIntroCard } from '@/features/talk/companion'
import { haptic } from '@/platform/phone'
import type { AgentDetail } from '@/shared/agents'
import { AgentCardBadge } from '@/shared/agents/AgentCardBadge'
import { ReviewStatusBadges, showReviewStatusSheet } from '@/shared/contentReview'
import type { PostAgentRef } from '@/shared/records/references'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { AboutSection } from './AboutSection'
import styles from './AgentInfoPanel.module.css'
import { AgentLikeButton, AgentStatsRow } from './AgentLike'
import { EnterPill } from './AgentPageBars'
import { AuthorGuide, Greeting, TagCloud } from './AgentWordSections'
import { enterIcon, enterLabel } from './agentWords'
import { CommentsEntry } from './CommentsEntry'
import { CreatorCard } from './CreatorCard'
import type { OpenedAgent } from './openedAgent'
import { ReviewStatusChip } from './ReviewStatusChip'

interface PanelProps {
  agent: OpenedAgent
  detail: AgentDetail
}

/** Everything that users can read about an agent before they chat with it. */
export function AgentInfoPanel({ agent, detail }: PanelProps) {
  // These two decide on the card contents below: the detail panel appears for 'GROUP' and 'GAME'
  // cards and loads by id, so other card types get no such section.
  const { agentId, cardType } = detail
  // Sections without content are left out as a whole, heading included, as with an empty tag list.
  // The introduction has two forms: with `hasBeauty` it goes to the HTML card with its markup
  // intact, and `allowScript` decides whether scripts may run there. Otherwise `AboutSection`
  // strips the markup and shows plain text. The review chip needs `hasAuthor`, because it leads to
  // editing.
  return (
    <section className={styles.panel}>
      <span className={styles.handle} />
      <PanelHeader agent={agent} detail={detail} />
      <AgentStatsRow detail={detail} />
      <LeaderboardEntry detail={detail} />
      {detail.forceTokenBilling && <TokenBillingNotice />}
      {(cardType === 'GROUP' || cardType === 'GAME') && (
        <Section title="卡片内容">
          <AgentCardDetailPanel agentId={agentId} />
        </Section>
      )}
      {detail.tags.length > 0 && (
        <Section title="标签">
          <TagCloud tags={detail.tags} />
        </Section>
      )}
      <Section title="关于">
        {detail.hasBeauty ? (
          <HtmlIntroCard
            introduction={detail.introduction}
            agentName={detail.agentName}
            scriptsAllowed={detail.allowScript}
          />
        ) : (
          <AboutSection detail={detail} />
        )}
      </Section>
      <Section title="作者导语">
        <AuthorGuide detail={detail} />
      </Section>
      <Section title="开场白">
        <Greeting text={detail.openingRemarks} />
      </Section>
      <Section title="评论区">
        <CommentsEntry agent={agent} detail={detail} />
      </Section>
      <AgentPostsEntryCard agent={toPostAgent(detail)} />
      <Section title="创作者">
        <CreatorCard detail={detail} />
      </Section>
      {detail.hasAuthor && <ReviewStatusChip agent={agent} detail={detail} />}
      <PrimaryEnterButton agent={agent} detail={detail} />
    </section>
  )
}

/** The agent's entry in a post that recommends it. */
const toPostAgent = (detail: AgentDetail): PostAgentRef => ({
  agentId: detail.agentId,
  name: detail.agentName,
  avatarUrl: detail.avatarUrl,
  intro: '',
  connectCount: detail.connectCount,
  cardType: detail.cardType,
  available: true,
  unavailableReason: '',
})

/**
 * Gives the panel's blocks a common heading. It draws the heading even if the children render
 * nothing, so a condition has to wrap the whole section, as it does for the tags.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section>
    <h2 className={styles.heading}>{title}</h2>
    {children}
  </section>
)

/**
 * Puts the agent's picture, name and review badges beside the like button and the enter pill. A
 * picture that can't be shown is replaced by a face icon. For a private agent, `isPrivate` is also
 * passed as `showAgent`.
 */
function PanelHeader({ agent, detail }: PanelProps) {
  return (
    <header className={styles.header}>
      <span className={styles.avatar}>
        <CachedImageView
          src={detail.avatarUrl}
          variant="thumb"
          className={styles.face}
          errorView={<Icon name="face" size={34} />}
        />
      </span>
      <div className={styles.words}>
        <p className={styles.title}>
          <span className={styles.name}>{detail.agentName}</span>
          <AgentCardBadge cardType={detail.cardType} textSize={11} />
        </p>
        <ReviewStatusBadges
          agentState={detail.contentReviewState}
          sideState={detail.sideSummaryState}
          isPrivate={detail.isPrivate}
          showAgent={detail.isPrivate}
          onTap={() =>
            void showReviewStatusSheet({
              agentId: detail.agentId,
              // The sheet knows just the agent's id. Editing and chatting are handed in as
              // callbacks, so they run through the same `agent` as the other buttons on the page.
              onEdit: () => void agent.edit(detail),
              // Goes through `agent.enter` like the pill and the bottom button, so they share one
              // way into the chat.
              onChat: () => void agent.enter(detail),
            })
          }
        />
        <p className={styles.author}>{detail.authorHandle}</p>
      </div>
      <div className={styles.actions}>
        <AgentLikeButton agent={agent} detail={detail} />
        <EnterPill agent={agent} detail={detail} testId="agent-info-header-enter" />
      </div>
    </header>
  )
}

/**
 * A fixed teaser for the activity board. It loads nothing itself, so it looks the same for an
 * agent without any contributors.
 */
function LeaderboardEntry({ detail }: { detail: AgentDetail }) {
  const open = () => {
    haptic('selection')
    const { agentId, agentName, avatarUrl } = detail
    // Passes the name and picture along with the id, since they are already loaded here. The keys
    // are in snake case, unlike the fields of `detail`, and must keep the spelling that the route
    // expects.
    void router.push('/modelActivityLeaderboard', { model_id: agentId, model_name: agentName, avatar_url: avatarUrl })
  }
  return (
    <button type="button" className={styles.leaderboard} onClick={open}>
      <span className={styles.medal}>
        <Icon name="workspace_premium" size={24} />
      </span>
      <span className={styles.leaderboardWords}>
        <strong>活跃贡献榜</strong>
        <span>查看贡献最多的前 100 位玩家</span>
      </span>
      <span className={styles.top}>TOP 100</span>
      <Icon name="chevron_right" size={20} color="var(--text-dim)" />
    </button>
  )
}

function PrimaryEnterButton({ agent, detail }: PanelProps) {
  // Subscribes to the state that `EnterPill` also watches, so a tap on either button makes both
  // busy until entering ends.
  const isEntering = useHolder(agent.entering)
  // The card type selects the label and the icon. The second argument gives this large button its
  // own wording, which the small pill does without. The text serves both as the accessible label
  // and as the visible one.
  const label = enterLabel(detail.cardType, '立即开始对话')
  return (
    <ActionButton
      label={label}
      className={styles.enter}
      spinnerSize={22}
      busy={isEntering}
      testId="agent-info-primary-enter"
      onTap={() => void agent.enter(detail)}
    >
      <Icon name={enterIcon(detail.cardType)} size={20} />
      <span>{label}</span>
    </ActionButton>
  )
}
