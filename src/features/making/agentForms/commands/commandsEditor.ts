/*
 * Holds the logic behind the command list: editing, reordering, importing from the market and
 * saving. The commands stay in the form's draft, which is read anew for each change and written
 * back as a whole list; `state` only adds what the view needs besides. With `separate`, `save` can
 * store the commands on their own, and an import does so right away. Without it, `save` does
 * nothing and the commands wait until the agent is saved.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { openCommandMarket } from '@/features/talk/companion'
import type { AgentCommand } from '@/shared/commands'
import { showToast } from '@/ui/feedback'
import type { AgentForm } from '../agentForm'
import type { SavedCommands } from '../edit/savedCommands'

export const MOST_COMMANDS = 8
const COST = 2

/**
 * True if exactly one of the two is blank. A command with neither, even if it has a description,
 * doesn't count and so doesn't block saving.
 */
const isHalfFilled = ({ name, prompt }: AgentCommand) => (name.trim() === '') !== (prompt.trim() === '')

/** For existing agents, whose commands can be saved separately. */
export interface SeparateSave {
  readonly known: SavedCommands
  /** Returns an error message, or undefined. */
  save(): Promise<string | undefined>
}

interface CommandsState {
  readonly saving: boolean
  readonly status: { readonly text: string; readonly isFailure: boolean } | undefined
  /** The command that is highlighted for a moment after it was imported. */
  readonly importedId: string | undefined
}

/**
 * Edits the commands of a form. Every change is applied to the form's current commands, which may be newer than the
 * rendered ones.
 */
export function createCommandsEditor(
  page: Pick<Page, 'alive' | 'onClose'>,
  form: AgentForm,
  separate?: SeparateSave,
  openMarket: typeof openCommandMarket = openCommandMarket,
) {
  const state = stateHolder<CommandsState>({ saving: false, status: undefined, importedId: undefined })
  // One timer for each purpose. Starting it again cancels the earlier one, so a second import
  // within 4 seconds is highlighted for its full time.
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  const after = (name: string, seconds: number, action: () => void) => {
    clearTimeout(timers.get(name))
    timers.set(name, setTimeout(action, seconds * 1000))
  }
  // Otherwise a timer could still change the state after the page has closed.
  page.onClose(() => {
    for (const timer of timers.values()) clearTimeout(timer)
  })

  const read = () => form.draft.get().commands
  const write = (commands: readonly AgentCommand[]) => form.patch({ commands })
  const say = (text: string) => showToast(text, { place: 'centre' })

  function tell(text: string, isFailure: boolean) {
    // Without this, the timer of an earlier success could wipe out a failure message that follows
    // within 6 seconds. Failures have no timer and stay until the next message or save.
    clearTimeout(timers.get('status'))
    state.patch({ status: { text, isFailure } })
    if (!isFailure) after('status', 6, () => state.patch({ status: undefined }))
  }

  async function save(successText = '指令已保存，进聊天就能用（不用重新审核）') {
    if (!separate || state.get().saving) return
    if (read().some(isHalfFilled)) return tell('有指令只填了名称或只填了内容，补全后再保存', true)
    state.patch({ saving: true, status: undefined })
    // Relies on `separate.save` returning its error as a text. `saving` is only reset after this
    // line, and no other save starts until then.
    const fault = await separate.save()
    state.patch({ saving: false })
    tell(fault ? `指令没保存成功：${fault}` : successText, fault !== undefined)
  }

  return {
    state: state as Watchable<CommandsState>,
    save,
    add() {
      const commands = read()
      if (commands.length >= MOST_COMMANDS) return
      // The count tells apart two commands added within the same millisecond, since the second one
      // sees a longer list.
      const id = `temp_${Date.now()}_${commands.length}`
      const rest = { name: '', description: '', prompt: '', energyCost: COST, enabled: true }
      write([...commands, { id, ...rest, order: commands.length }])
    },
    update: (id: string, fields: Partial<AgentCommand>) =>
      write(read().map((command) => (command.id === id ? { ...command, ...fields } : command))),
    remove: (id: string) => write(read().filter((command) => command.id !== id)),
    move(from: number, to: number) {
      const commands = [...read()]
      // The inner `splice` runs first, so `to` is a place in the list without the moved command.
      // Moving 0 to 2 in [a, b, c] leaves [b, c] and then gives [b, c, a].
      commands.splice(to, 0, ...commands.splice(from, 1))
      write(commands.map((command, order) => ({ ...command, order })))
    },
    async importCommand() {
      const before = read()
      if (before.length >= MOST_COMMANDS) return say('已经有 8 条指令了，先删掉一条再导入')
      const found = await openMarket({
        freeSlots: MOST_COMMANDS - before.length,
        existingCommandNames: new Set(before.map(({ name }) => name.trim())),
      })
      if (!found || !page.alive) return
      // The commands may have changed while the market was open, so they are read again and the
      // limit is checked a second time.
      const commands = read()
      if (commands.length >= MOST_COMMANDS) return say('已经有 8 条指令了，这条没装上')
      const { command, displayRules } = found
      write([...commands, { ...command, order: commands.length }])
      state.patch({ importedId: command.id })
      after('highlight', 4, () => state.patch({ importedId: undefined }))
      const count = displayRules.length
      if (count > 0) form.importRules(displayRules)
      if (separate) {
        const note = count > 0 ? `，配套的 ${count} 条正则要点页面底部「保存」后生效` : ''
        // This text only appears if saving succeeds. If another command is half filled, the import
        // stays in the draft and the user is told to complete that command first.
        return save(`已导入「${command.name}」并生效，进聊天就能用${note}`)
      }
      say(`已导入「${command.name}」${count > 0 ? `和 ${count} 条配套正则` : ''}，保存智能体后生效`)
    },
  }
}

export type CommandsHolder = ReturnType<typeof createCommandsEditor>
