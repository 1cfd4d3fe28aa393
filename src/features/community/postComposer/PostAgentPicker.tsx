/*
 * Lets the user choose the agent that a post recommends, from the agents they created or those
 * they have chatted with. The `picker` owns the tab, the search, the notice and a paged list per
 * tab; this component only renders them and passes taps back. A tap on a row goes to
 * `picker.pick`, and meanwhile `checkingId` marks the row that is busy. An empty list leads either
 * to a hint about the search or to a guide for creating an agent, after which the list is
 * refreshed.
 */
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { AgentSquareAvatar } from '@/features/community/posts'
import { SecondaryButton, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { SearchField } from '@/ui/SearchField'
import { Spinner } from '@/ui/Spinner'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView } from '@/ui/states'
import { TabStrip } from '@/ui/TabStrip'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import type { AgentPicker } from './agentPicker'
import type { PostAgentCandidate } from './candidate'
import styles from './PostAgentPicker.module.css'

interface PostAgentPickerProps {
  picker: AgentPicker
  /**
   * Comes from the parent and not from the picker's state, so a row is marked as selected only
   * once the parent passes its id.
   */
  selectedId: string | undefined
  /** undefined if the service requires an agent */
  onSkip: (() => void) | undefined
}

/**
 * Skipping needs both an `onSkip` and a state without `requireAgent`, so the button also
 * disappears if that flag is set while the picker is open.
 */
export function PostAgentPicker({ picker, selectedId, onSkip }: PostAgentPickerProps) {
  // `search` is the text in the field, while `keyword` decides what an empty list means: with a
  // keyword nothing matched, without one there are no agents to offer.
  const { tab, search, keyword, notice, checkingId, requireAgent } = useHolder(picker.state)
  // Each tab has its own list. The scroll area below uses the tab as its key, so switching mounts
  // a new one and doesn't carry over the scroll position.
  const list = picker.lists[tab]
  return (
    <div className={styles.picker}>
      <p className={styles.hint}>每条帖子都要推荐一个崽：可以是你创建的，也可以是你聊过的</p>
      {notice && (
        <p role="alert" className={styles.notice} data-testid="post-agent-picker-notice">
          <Icon name="info" size={18} />
          {notice}
        </p>
      )}
      <SearchField
        className={styles.search}
        value={search}
        onChange={picker.search}
        hint="搜索智能体名字"
        wholeWords
        testId="post-agent-search"
      />
      <TabStrip
        label="哪些智能体"
        value={tab}
        onChange={picker.selectTab}
        tabs={[
          { value: 'own', label: '我创建的' },
          { value: 'linked', label: '我聊过的' },
        ]}
      />
      <ScrollArea key={tab} className={styles.list}>
        <PagedList
          list={list}
          end=""
          failedText="加载失败，点这里重试"
          empty={
            keyword ? (
              <EmptyStateView icon="search_off" title="没有找到相关的智能体" />
            ) : (
              <CreationGuide onReturn={list.refresh} />
            )
          }
        >
          {(candidates) => (
            <ul>
              {candidates.map((candidate) => (
                <PostAgentCandidateRow
                  key={candidate.agentId}
                  candidate={candidate}
                  selected={candidate.agentId === selectedId}
                  busy={candidate.agentId === checkingId}
                  onTap={() => void picker.pick(candidate)}
                />
              ))}
            </ul>
          )}
        </PagedList>
      </ScrollArea>
      {onSkip && !requireAgent && (
        <div className={styles.skip}>
          <TextButton label="暂不关联，直接发帖" testId="post-agent-skip" onTap={onSkip} />
        </div>
      )}
    </div>
  )
}

/** Calls `onReturn` when the user comes back from creating an agent. */
const CreationGuide = ({ onReturn }: { onReturn: () => void }) => (
  <EmptyStateView icon="smart_toy" title="先去创建一个崽，或者和喜欢的崽聊满 5 句" testId="post-agent-empty-guide">
    <SecondaryButton
      label="去创建"
      height={40}
      expand={false}
      onTap={() => void router.push('/createAgent').then(onReturn)}
    />
  </EmptyStateView>
)

interface PostAgentCandidateRowProps {
  candidate: PostAgentCandidate
  selected: boolean
  /**
   * The picker is checking this candidate. The spinner then takes the place of the check mark or
   * arrow.
   */
  busy: boolean
  /**
   * Also called for candidates that aren't eligible, so the receiver has to deal with them.
   */
  onTap: () => void
}

/**
 * A row that can't be chosen is only marked with `data-refused` and not disabled, so it still
 * reacts to taps. Its icon is picked in order: spinner if busy, check mark if selected, arrow if
 * eligible, otherwise nothing.
 */
function PostAgentCandidateRow({ candidate, selected, busy, onTap }: PostAgentCandidateRowProps) {
  // The second line of an eligible agent is its intro, or the number of connections if the intro
  // is empty. For others it is the reason, with a general text only if that is null or undefined.
  const { agentId, name, avatarUrl, intro, connectCount, eligible, ineligibleReason } = candidate
  return (
    <li>
      <button
        type="button"
        className={styles.row}
        data-refused={eligible ? undefined : ''}
        aria-pressed={selected}
        data-testid={`post-agent-candidate-${agentId}`}
        onClick={onTap}
      >
        <AgentSquareAvatar src={avatarUrl} size={44} />
        <span className={styles.words}>
          <b>{name}</b>
          <span>
            {eligible
              ? intro || `${formatCompactCount(connectCount)} 连接`
              : (ineligibleReason ?? '暂时不能推荐这个智能体')}
          </span>
        </span>
        {busy ? (
          <Spinner size={18} />
        ) : selected ? (
          <Icon name="check_circle" size={20} color="var(--accent-light)" label="已选" />
        ) : (
          eligible && <Icon name="chevron_right" size={20} color="var(--text-dim)" />
        )}
      </button>
    </li>
  )
}
