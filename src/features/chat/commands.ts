import { hasCode, isPhoneBindRequired } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { session } from '@/core/session'
import { haptic } from '@/platform/phone'
import { prefs } from '@/platform/prefs'
import type { AgentCommand } from '@/shared/commands'
import { commandReviewStates, fetchReviewStatus } from '@/shared/contentReview'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { isRefusal, outboxFor } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { executeCommand, fetchCommandHistory, fetchCommands } from './api'
import { conversationKey } from './chatDrafts'
import type { ChatStore } from './chatStore'
import { knownCommands } from './knownAgents'
import { type ChatMessage, commandResultMessage, makeMessage } from './records/message'

const runs = outboxFor('command')

export interface ChatCommands {
  /** In the user's own order. */
  readonly commands: readonly AgentCommand[]
  /** One at a time. */
  readonly isRunning: boolean
  /** By command: why the service doesn't let it run yet. Only the agent's author ever has any. */
  readonly reviewStates: ReadonlyMap<string, number>
}

const REVIEW_TEXTS: Readonly<Record<number, string>> = {
  0: '这个指令正在审核，通过后才能使用',
  2: '这个指令未通过审核，已停用，修改后重新保存会再次检查',
  3: '这个指令正在人工复核，通过后才能使用',
}

export const commandReviewText = ({ reviewStates }: ChatCommands, commandId: string): string | undefined =>
  REVIEW_TEXTS[reviewStates.get(commandId) ?? 1]

/** Those with a place in the saved order come first, by that; the rest follow as the service has them. */
export function orderCommands(commands: readonly AgentCommand[], order: readonly string[]): readonly AgentCommand[] {
  const placeOf = ({ id }: AgentCommand) => {
    const place = order.lastIndexOf(id)
    return place < 0 ? order.length : place
  }
  return commands.toSorted((a, b) => placeOf(a) - placeOf(b))
}

/** Never fails: a chat without its old results is still a chat. */
export async function loadCommandResults(agentId: string): Promise<ChatMessage[]> {
  try {
    return (await fetchCommandHistory(agentId)).map(commandResultMessage)
  } catch (error) {
    console.debug('指令记录暂不可用:', error)
    return []
  }
}

/** The buttons that an agent's author has put into its chat. */
export function createCommands(chat: ChatStore) {
  const { agentId, agent, page } = chat
  const state = stateHolder<ChatCommands>({
    commands: knownCommands.recall(agentId),
    isRunning: false,
    reviewStates: new Map(),
  })
  const orderKey = () => conversationKey('chat_command_order_v1', agentId)

  async function loadCommands(): Promise<void> {
    try {
      const enabled = (await fetchCommands(agentId)).filter((command) => command.enabled)
      const order = await prefs.readTextList(await orderKey()).catch((error) => {
        console.debug('读取指令顺序失败：', error)
        return undefined
      })
      const commands = orderCommands(enabled, order ?? [])
      knownCommands.remember(agentId, commands)
      if (page.alive) state.patch({ commands })
      if (enabled.length > 0) await loadReviewStates()
    } catch (error) {
      console.debug('加载指令失败:', error)
    }
  }

  async function loadReviewStates(): Promise<void> {
    const authorId = agent.get().authorId.trim()
    if (!authorId || (await session.readUserId())?.trim() !== authorId) return
    const status = await fetchReviewStatus({ agentId })
    if (status && page.alive) state.patch({ reviewStates: commandReviewStates(status) })
  }

  async function reorderCommands(from: number, to: number): Promise<void> {
    haptic('selection')
    const { commands } = state.get()
    const moved = commands[from]
    if (!moved) return
    const next = commands.toSpliced(from, 1).toSpliced(to, 0, moved)
    knownCommands.remember(agentId, next)
    state.patch({ commands: next })
    try {
      await prefs.write(
        await orderKey(),
        next.map(({ id }) => id),
      )
    } catch (error) {
      console.debug('保存指令顺序失败：', error)
    }
  }

  /** `confirm` asks the user, who pays for it. */
  async function runCommand(command: AgentCommand, confirm: () => Promise<boolean>): Promise<void> {
    if (state.get().isRunning) return
    const reason = commandReviewText(state.get(), command.id)
    if (reason) {
      haptic('light')
      showToast(reason)
      return
    }
    haptic('selection')
    chat.view().blurInput()
    if (!(await confirm()) || !page.alive || state.get().isRunning) return
    const pending = makeMessage({
      id: `command_pending_${Date.now()}`,
      role: 'ai',
      content: command.name,
      createdAt: chat.nextTime(),
      hasReset: true,
      kind: 'commandPending',
    })
    state.patch({ isRunning: true })
    chat.addMessage(pending)
    try {
      const result = await runs.send({ place: agentId, key: command.id }, ({ id }) =>
        executeCommand(agentId, command.id, id),
      )
      if (page.alive) chat.settleMessage(pending.id, commandResultMessage(result))
    } catch (error) {
      if (!page.alive) return
      chat.removeMessages(pending.id)
      tellCommandFailure(error)
    } finally {
      state.patch({ isRunning: false })
    }
  }

  return { commands: state, loadCommands, reorderCommands, runCommand }
}

function tellCommandFailure(error: unknown) {
  if (isPhoneBindRequired(error)) return
  if (hasCode(error, 40201)) void showEnergyShortageDialog(error instanceof Error ? error.message : undefined)
  else if (isRefusal(error)) tellFailure(error, '指令执行失败，请稍后重试', showToast)
  // It may run all the same. Once more is the way to its result, at no further cost.
  else showToast('没有收到指令的结果，再点一次即可取回，不会重复扣能量', { long: true })
}
