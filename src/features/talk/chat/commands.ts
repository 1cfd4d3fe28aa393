import { hasCode, isPhoneBindRequired } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { asJsonObject, type JsonObject, parseJson, readTextList, textOf } from '@/core/json'
import { session } from '@/core/session'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { userPrefs } from '@/core/userPrefs'
import { haptic } from '@/platform/phone'
import type { AgentCommand } from '@/shared/commands'
import { commandReviewStates, fetchReviewStatus } from '@/shared/contentReview'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { executeCommand, fetchCommandHistory, fetchCommands } from './api'
import { agentOfPlace, type OpenArchive } from './archivePlace'
import type { ChatStore } from './chatStore'
import { knownCommands } from './knownAgents'
import { type PaidAnswer, paidAnswersFor } from './paidAnswers'
import { type ChatMessage, type CommandResult, commandResultMessage, makeMessage } from './records/message'

const runs = paidAnswersFor('command', ({ id, place, key }) => executeCommand(agentOfPlace(place), key, id))

export interface ChatCommands {
  /** In the user's own order. */
  readonly commands: readonly AgentCommand[]
  /** Only one command can run at a time. */
  readonly isRunning: boolean
  /** Review states by command id. They are only loaded for the agent's author. */
  readonly reviewStates: ReadonlyMap<string, number>
}

const REVIEW_TEXTS: Readonly<Record<number, string>> = {
  0: '这个指令正在审核，通过后才能使用',
  2: '这个指令未通过审核，已停用，修改后重新保存会再次检查',
  3: '这个指令正在人工复核，通过后才能使用',
}

export const commandReviewText = ({ reviewStates }: ChatCommands, commandId: string): string | undefined =>
  REVIEW_TEXTS[reviewStates.get(commandId) ?? 1]

/** Commands in the saved order come first, then all others in the order of the service. */
export function orderCommands(commands: readonly AgentCommand[], order: readonly string[]): readonly AgentCommand[] {
  const placeOf = ({ id }: AgentCommand) => {
    const place = order.lastIndexOf(id)
    return place < 0 ? order.length : place
  }
  return commands.toSorted((a, b) => placeOf(a) - placeOf(b))
}

/**
 * Removes runs from the outbox whose answer got lost but whose result is in the history. Running the same command again
 * then counts as new.
 */
async function settleRuns(archive: OpenArchive, results: readonly ChatMessage[]) {
  await runs.outbox.ready()
  if (!runs.outbox.state.get().some(({ place }) => archive.isOfAgent(place))) return
  await archive.resolve()
  for (const { id, place, key, state, details } of runs.outbox.state.get()) {
    const known = readTextList(details.known)
    const isItsResult = (result: ChatMessage) =>
      result.commandResult?.commandId === key &&
      !known.includes(result.id) &&
      result.createdAt.getTime() > Number(details.since)
    if (archive.isOpen(place) && state !== 'sending' && results.some(isItsResult)) await runs.outbox.settle(id)
  }
}

const clearedKey = (agentId: string) => `chat_commands_cleared_v1:${agentId.trim()}`

/**
 * When the user last cleared each conversation with this agent. The service keeps older results, so they are hidden
 * here.
 */
async function readClearings(agentId: string): Promise<JsonObject> {
  const kept = parseJson((await userPrefs().readText(clearedKey(agentId))) || 'null')
  // earlier versions stored a single time for all conversations
  return asJsonObject(kept) ?? (kept ? { [agentId]: kept } : {})
}

async function readClearedUntil(agentId: string, archive: OpenArchive): Promise<number> {
  const clearings = Object.entries(await readClearings(agentId))
  if (clearings.length > 0) await archive.resolve()
  return Math.max(0, ...clearings.map(([place, time]) => (archive.isOpen(place) && Number(time)) || 0))
}

async function fetchCommandResults(agentId: string, archive: OpenArchive): Promise<ChatMessage[]> {
  const results = (await fetchCommandHistory(agentId)).map(commandResultMessage)
  await settleRuns(archive, results)
  return results
}

/** Returns an empty list if it fails, because the chat can be shown without old results. */
export async function loadCommandResults(agentId: string, archive: OpenArchive): Promise<ChatMessage[]> {
  try {
    const results = await fetchCommandResults(agentId, archive)
    const clearedUntil = await readClearedUntil(agentId, archive)
    return results.filter(({ createdAt }) => createdAt.getTime() > clearedUntil)
  } catch (error) {
    console.debug('指令记录暂不可用:', error)
    return []
  }
}

/** Hides all results so far, because the chat was cleared. Never rejects. */
export async function hideCommandResults(agentId: string, archive: OpenArchive): Promise<void> {
  try {
    // Use the times of the results if possible, because they come from the service's clock.
    const results = await fetchCommandResults(agentId, archive).catch(() => undefined)
    const times = results?.map(({ createdAt }) => createdAt.getTime()) ?? [serviceTime()]
    if (times.length === 0) return
    await archive.resolve()
    const clearings = { ...(await readClearings(agentId)), [archive.place()]: Math.max(...times) }
    await userPrefs().write(clearedKey(agentId), JSON.stringify(clearings))
  } catch (error) {
    console.debug('隐藏指令记录失败:', error)
  }
}

/** The commands that an agent's author has added to its chat. */
export function createCommands(chat: ChatStore, archive: OpenArchive) {
  const { agentId, agent, page } = chat
  const state = stateHolder<ChatCommands>({
    commands: knownCommands.recall(agentId),
    isRunning: false,
    reviewStates: new Map(),
  })
  const orderKey = `chat_command_order_v1:${agentId.trim()}`

  async function loadCommands(): Promise<void> {
    try {
      const enabled = (await fetchCommands(agentId)).filter((command) => command.enabled)
      const order = await userPrefs()
        .readTextList(orderKey)
        .catch((error) => {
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
      await userPrefs().write(
        orderKey,
        next.map(({ id }) => id),
      )
    } catch (error) {
      console.debug('保存指令顺序失败：', error)
    }
  }

  /** `confirm` asks the user to accept the cost. */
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
    const [isConfirmed] = await Promise.all([confirm(), archive.resolve()])
    if (!isConfirmed || !page.alive || state.get().isRunning) return
    const known = chat.state.get().messages.filter(({ commandResult }) => commandResult?.commandId === command.id)
    const details = { name: command.name, known: known.map(({ id }) => id), since: serviceTime() - CLOCK_ERROR_MS }
    await follow(runs.ask({ place: archive.place(), key: command.id, details }, archive.isOpen))
  }

  /** The run whose result the chat is waiting for. */
  let shown: PaidAnswer<CommandResult> | undefined

  async function follow(run: PaidAnswer<CommandResult>): Promise<void> {
    const { draft, answer, take } = run
    shown = run
    const isWanted = () => page.alive && shown === run
    const pending = makeMessage({
      id: `command_pending_${Date.now()}`,
      role: 'ai',
      content: textOf(draft.details?.name),
      createdAt: chat.nextTime(),
      hasReset: true,
      kind: 'commandPending',
    })
    state.patch({ isRunning: true })
    chat.addMessage(pending)
    try {
      const result = await answer
      if (!isWanted()) return
      chat.settleMessage(pending.id, commandResultMessage(result))
      await take()
    } catch (error) {
      if (!isWanted()) return
      chat.removeMessages(pending.id)
      await take()
      tellCommandFailure(error)
    } finally {
      if (shown === run) leaveCommand()
    }
  }

  /** Stops waiting for the result. If it wasn't shown yet, the next opening of the conversation shows it. */
  function leaveCommand() {
    shown = undefined
    state.patch({ isRunning: false })
  }

  /** Call this when a chat has been loaded. Continues with a command whose result the user hasn't seen yet. */
  async function resumeCommand(): Promise<void> {
    await Promise.all([runs.outbox.ready(), archive.resolve()])
    if (!page.alive || state.get().isRunning || chat.state.get().status !== 'success') return
    const unseen = runs.findUnseen(archive.isOpen)
    if (unseen) await follow(unseen)
  }

  return { commands: state, loadCommands, reorderCommands, runCommand, resumeCommand, leaveCommand }
}

function tellCommandFailure(error: unknown) {
  if (isPhoneBindRequired(error)) return
  if (hasCode(error, 40201)) void showEnergyShortageDialog(error instanceof Error ? error.message : undefined)
  else if (isRefusal(error)) tellFailure(error, '指令执行失败，请稍后重试', showToast)
  // The command may still be running. Another tap returns its result without paying again.
  else showToast('没有收到指令的结果，再点一次即可取回，不会重复扣能量', { long: true })
}
