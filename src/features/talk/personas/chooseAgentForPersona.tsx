/*
 * Leads from a chat's agents to the page for one agent's persona. Choices without a usable id are
 * dropped first, and what remains decides between a toast, the page itself and a sheet to choose
 * from. The caller waits until that page is closed.
 */
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './chooseAgentForPersona.module.css'

export interface AgentChoice {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
}

/**
 * Resolves with the agent that was tapped, or with undefined if the sheet closes without a choice.
 */
const pickAgent = (title: string, agents: readonly AgentChoice[]): Promise<AgentChoice | undefined> =>
  showAppSheet<AgentChoice>(
    ({ close }) => (
      <AppBottomSheet title={title} subtitle="每个智能体可保存不同的姓名、性别和背景" padding="0 12px 12px">
        <ul>
          {agents.map((agent) => (
            <li key={agent.agentId} className={styles.row}>
              <Tappable className={styles.agent} onTap={() => close(agent)}>
                <CircularAvatar picture={agent.avatarUrl} radius={22} />
                <span className={styles.words}>
                  <strong className={styles.name}>{agent.name}</strong>
                  <span className={styles.note}>设置我在该智能体面前的人设</span>
                </span>
                <Icon name="chevron_right" size={22} className={styles.more} />
              </Tappable>
            </li>
          ))}
        </ul>
      </AppBottomSheet>
    ),
    { heightShare: 0.72 },
  )

/**
 * Opens the page with the user's persona for one agent. If the chat has several agents, the user chooses one first.
 * Returns whether the persona was saved.
 */
export async function chooseAgentForPersona(
  choices: readonly AgentChoice[],
  title = '选择要设置的智能体',
): Promise<boolean> {
  // An id of spaces counts as missing. The objects themselves stay unchanged, so the id is trimmed
  // again for the route.
  const agents = choices.filter(({ agentId }) => agentId.trim() !== '')
  if (agents.length === 0) {
    showToast('当前没有可以设置专属人设的智能体', { place: 'centre' })
    return false
  }
  // Two choices of which one has a blank id leave one agent, so no sheet appears.
  const agent = agents.length === 1 ? agents[0] : await pickAgent(title, agents)
  // Only `true` from the page counts as saved; a page left without a result gives false.
  return agent !== undefined && (await router.push<boolean>('/modelPersonSetting', agent.agentId.trim())) === true
}
