/*
 * Runs the dialogs in which the author adds, edits and removes a story's characters, and writes
 * their results into the editor's draft. Adding asks for the kind first and then opens the
 * character sheet or the agent picker, while editing chooses its sheet by `isAgent`. The page may
 * close while a dialog is open, so the flows check `page.alive` before they change the draft.
 */
import type { Page } from '@/core/router'
import { showToast } from '@/ui/feedback'
import { AppBottomSheet, confirmInDialog, showAppSheet } from '@/ui/sheets'
import { newStoryCharacter } from '../characterSheet/storyCharacter'
import { openStoryCharacterSheet } from '../index'
import { StoryMenuRow } from '../play/view/sheets/pieces'
import { chooseAgents } from './AgentPickerSheet'
import { openAgentSettings } from './AgentSettingsSheet'
import styles from './editor.module.css'
import {
  agentMember,
  type CastMember,
  customMember,
  MOST_CHARACTERS,
  putStoryCharacter,
  removeStoryCharacter,
} from './storyDraft'
import type { StoryEditor } from './storyEditor'

const FULL = '一个故事最多 8 位角色'

const askForKind = () =>
  showAppSheet<'custom' | 'agent'>(({ close }) => (
    <AppBottomSheet title="添加故事角色" padding="0 14px 16px">
      <div className={styles.entries}>
        <StoryMenuRow
          icon="person_add"
          title="新建故事角色"
          note="直接填头像、名字、性别、设定和介绍，只用在这个故事里"
          testId="story-add-custom-character"
          onTap={() => close('custom')}
        />
        <StoryMenuRow
          icon="groups"
          title="从我的智能体中选择"
          note="已经审核公开的智能体才能随故事发布"
          testId="story-add-agent-character"
          onTap={() => close('agent')}
        />
      </div>
    </AppBottomSheet>
  ))

/** The dialogs for adding, editing and removing characters. */
export function createCastFlows(page: Page, editor: StoryEditor) {
  // The edit gets the newest draft, so `putStoryCharacter` checks the room again at that moment
  // and leaves a full cast as it is.
  const put = (member: CastMember) => editor.change((draft) => putStoryCharacter(draft, member))

  async function addCustomCharacter() {
    const character = await openStoryCharacterSheet({ character: newStoryCharacter(), isNew: true })
    if (character && page.alive) put(customMember(character))
  }

  async function addAgentCharacters() {
    const { agents } = editor.state.get()
    const { cast } = editor.draft.get()
    // A member made from an agent has the agent's id, so this leaves out the agents that already
    // play.
    const free = agents.filter(({ agentId }) => !cast.some(({ id }) => id === agentId))
    if (free.length === 0)
      return showToast(
        agents.length > 0 ? '所有智能体都已加入故事' : '你还没有可加入故事的智能体，可以直接新建故事角色',
      )
    // With 5 characters in the cast, the picker gets 3, the number of free places.
    const chosen = await chooseAgents(free, MOST_CHARACTERS - cast.length)
    if (!page.alive) return
    // Each `put` works on the draft that the one before it left, so several agents add up. Without
    // a choice, nothing is added.
    for (const agent of chosen ?? []) put(agentMember(agent))
  }

  return {
    async add() {
      if (editor.draft.get().cast.length >= MOST_CHARACTERS) return showToast(FULL)
      const kind = await askForKind()
      if (!page.alive) return
      if (kind === 'custom') await addCustomCharacter()
      if (kind === 'agent') await addAgentCharacters()
    },

    async edit(member: CastMember) {
      if (!member.isAgent) {
        const character = await openStoryCharacterSheet({ character: member })
        if (character && page.alive) put(customMember(character))
        return
      }
      const settings = await openAgentSettings(member, editor.state.get().storyId)
      if (settings && page.alive) put({ ...member, ...settings })
    },

    async remove({ id, name, isAgent, role, secret }: CastMember) {
      const count = editor.draft.get().openingLines.filter(({ speakerId }) => speakerId === id).length
      // A custom character's texts belong to this story, so there is something to lose. An agent
      // only loses a role or secret that isn't blank.
      const hasTexts = !isAgent || `${role}${secret}`.trim() !== ''
      // Opening lines come first in the warning. If there are neither lines nor texts, `loss` is
      // false and the character goes without a question.
      const loss = count > 0 ? `其 ${count} 条开场对白` : hasTexts && '在这里写的设定'
      const isSure =
        !loss ||
        (await confirmInDialog({
          title: '移除故事角色',
          message: `移除 ${name} 后，${loss}也会删除。`,
          yes: '移除',
          destructive: true,
        }))
      if (isSure && page.alive) editor.change((draft) => removeStoryCharacter(draft, id))
    },
  }
}
