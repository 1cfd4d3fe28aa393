/*
 * Asks in a bottom sheet how the user wants to set a persona for a group chat, then hands over to
 * the matching picker. The sheet only returns the choice, so the picker opens after the sheet has
 * given its result.
 */
import { chooseAgentForPersona, openPersonaPicker } from '@/features/talk/personas'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { GroupMember } from '../group'

/** Lets the user choose one persona for all agents, or a different one for each. */
export async function choosePersona(members: readonly GroupMember[]): Promise<void> {
  const choice = await showAppSheet<'agent' | 'global'>(({ close }) => (
    <AppBottomSheet title="我的人设" subtitle="群聊中可为每个智能体单独设置">
      <MenuGroupCard>
        <MenuRow
          icon="badge"
          title="智能体专属人设"
          subtitle="先选择群成员，再编辑专属内容和使用开关"
          onTap={() => close('agent')}
        />
        <MenuRow icon="public" title="选择全局人设" subtitle="切换全局模式下使用的人设" onTap={() => close('global')} />
      </MenuGroupCard>
    </AppBottomSheet>
  ))
  // If the sheet is closed without a choice, neither condition holds and nothing opens.
  if (choice === 'agent') await chooseAgentForPersona(members, '选择群聊中的智能体')
  if (choice === 'global') await openPersonaPicker('微聊群聊')
}
