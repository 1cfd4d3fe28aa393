/*
 * Asks the user to confirm a removal and resolves to the answer, with a text that depends on the
 * kind of removal and on whether the agent is private.
 */
import { askWithExport } from '@/features/talk/conversations'
import look from '../look.module.css'
import type { ManagedAgent } from './managedAgent'
import type { Removal } from './managedAgents'

const describeLoss = ({ name, isPrivate }: ManagedAgent, removal: Removal): string => {
  if (removal === 'delete')
    return `删除「${name}」后，它会从微聊、好友和管理列表中移除，所有好友关系也会解除，且无法恢复。`
  return isPrivate
    ? `「${name}」是私密智能体，释放后将永久删除全部资料，且无法恢复。`
    : `释放「${name}」后，智能体仍可继续使用，但作者会显示为“作者已离开”，你将无法再管理它。`
}

/** If the chat would be lost, the user can export it first. */
export function askRemoval(agent: ManagedAgent, removal: Removal): Promise<boolean> {
  const { agentId, name, isPrivate } = agent
  // Releasing a private agent destroys it as deleting does, so both pass the chat on for export.
  // Releasing another agent passes undefined, because it stays usable.
  const isDeleting = removal === 'delete'
  return askWithExport({
    title: isDeleting ? '删除智能体' : '释放智能体',
    message: describeLoss(agent, removal),
    confirmLabel: isDeleting ? '确认删除' : '确认释放',
    chat: isDeleting || isPrivate ? { agentId, name, kind: 'DEZIV' } : undefined,
    barrier: 0.28,
    className: look.question,
    testId: 'sim-agent-export-chat',
  })
}
