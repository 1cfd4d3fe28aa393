/*
 * Lets the user search the given agents and choose up to `room` of them. The query only filters
 * the rows that are drawn, while the choice is kept apart, so agents that a later search hides
 * stay chosen and are still added. Confirming closes the sheet with the choice; closing it
 * otherwise passes no agents.
 */
import { useState } from 'react'
import { Tappable } from '@/ui/buttons'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTag } from '@/ui/form/FormTag'
import { Icon } from '@/ui/Icon'
import { SearchField } from '@/ui/SearchField'
import { showAppSheet } from '@/ui/sheets'
import { StoryAvatar } from '../play/view/StoryAvatar'
import styles from './editor.module.css'
import type { StoryAgentOption } from './storyDraft'

/** Returns the agents in the order in which the user has chosen them. */
export const chooseAgents = (agents: readonly StoryAgentOption[], room: number) =>
  showAppSheet<readonly StoryAgentOption[]>(
    ({ close }) => <AgentPickerSheet agents={agents} room={room} onChosen={close} onClose={() => close()} />,
    { heightShare: 0.82 },
  )

interface AgentPickerSheetProps {
  agents: readonly StoryAgentOption[]
  /** How many more agents the story can have. */
  room: number
  onChosen: (agents: readonly StoryAgentOption[]) => void
  onClose: () => void
}

function AgentPickerSheet({ agents, room, onChosen, onClose }: AgentPickerSheetProps) {
  const [query, setQuery] = useState('')
  // Holds the same objects as `agents`, in the order of the taps. Both `includes` and the removal
  // compare by identity, so copies wouldn't match.
  const [chosen, setChosen] = useState<readonly StoryAgentOption[]>([])
  // An empty query is contained in every text, so all agents are shown until something is typed.
  const wanted = query.trim().toLowerCase()
  const found = agents.filter(({ name, introduction }) =>
    [name, introduction].some((text) => text.toLowerCase().includes(wanted)),
  )
  // Builds on the latest choice, so two quick taps both count. The slice enforces the limit even
  // then: with room for 2 and [a, b] chosen, adding c gives [a, b, c], cut back to [a, b].
  const toggle = (agent: StoryAgentOption) =>
    setChosen((old) => (old.includes(agent) ? old.filter((other) => other !== agent) : [...old, agent].slice(0, room)))
  return (
    <FormSheet
      title="添加故事角色"
      subtitle={`已选 ${chosen.length}/${room}`}
      onClose={onClose}
      testId="story-agent-picker"
      footer={
        <FormMainButton
          icon="check"
          label={`添加 ${chosen.length} 位角色`}
          onTap={chosen.length > 0 ? () => onChosen(chosen) : undefined}
          testId="story-agent-picker-add"
        />
      }
    >
      <SearchField value={query} onChange={setQuery} hint="搜索智能体" wholeWords />
      <div>
        {found.length === 0 && <p className={styles.none}>没有匹配的智能体</p>}
        {found.map((agent) => {
          const isChosen = chosen.includes(agent)
          // With the limit reached, chosen rows can still be tapped to make room, and the others
          // lose their action.
          const canToggle = isChosen || chosen.length < room
          return (
            <AgentRow
              key={agent.agentId}
              agent={agent}
              isChosen={isChosen}
              onTap={canToggle ? () => toggle(agent) : undefined}
            />
          )
        })}
      </div>
    </FormSheet>
  )
}

/**
 * Keeps no state of its own. A blank introduction gives way to a line that says whether the agent
 * can be published with the story.
 */
function AgentRow({ agent, isChosen, onTap }: { agent: StoryAgentOption; isChosen: boolean; onTap?: () => void }) {
  const { name, avatarUrl, introduction, owned, publishable } = agent
  return (
    <Tappable className={styles.agent} onTap={onTap}>
      <StoryAvatar picture={avatarUrl} name={name} size={44} round />
      <span className={styles.words}>
        <b>
          <span>{name}</span>
          <FormTag text={owned ? '我的' : '已连接'} color={owned ? undefined : 'var(--mint)'} />
          {!publishable && <FormTag text="仅草稿" color="var(--error)" />}
        </b>
        <small>{introduction.trim() || (publishable ? '可随故事发布' : '仅可保存草稿')}</small>
      </span>
      <Icon
        name={isChosen ? 'check_box' : 'check_box_outline_blank'}
        size={22}
        color={isChosen ? 'var(--accent)' : 'var(--text-dim)'}
      />
    </Tappable>
  )
}
