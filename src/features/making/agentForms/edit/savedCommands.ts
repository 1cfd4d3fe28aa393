import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { AgentCommand } from '@/shared/commands'
import { joinLists } from '@/shared/formChanges'
import { isRefusal } from '@/shared/outbox'
import type { AgentForm } from '../agentForm'
import { isBegunCommand, isCompleteCommand } from '../agentJson'
import { fetchCommands, saveCommands } from '../api'
import type { UnsavedList } from './unsavedList'

/** Their price and order make no difference worth a request. */
const writeCommands = (commands: readonly AgentCommand[]): string =>
  JSON.stringify(commands.map(({ name, description, prompt, enabled }) => [name, description, prompt, enabled]))

/** What the service would hold of them. */
const signatureOf = (commands: readonly AgentCommand[]): string => writeCommands(commands.filter(isCompleteCommand))

const writeCommand = (command: AgentCommand): string => writeCommands([command])

/** Puts those behind that aren't there yet. */
const addCommands = (first: readonly AgentCommand[], more: readonly AgentCommand[]) =>
  joinLists([], first, more, writeCommand)

/** The commands that an agent has already. They can be saved by themselves, without a new review of the agent. */
export function createSavedCommands(agentId: string, form: AgentForm) {
  const phase = stateHolder<'loading' | 'loaded' | 'failed'>('loading')
  const signature = stateHolder<string | undefined>(undefined)
  const read = () => form.draft.get().commands
  /** The service's list from which the form's was made, if it ever came. */
  let base: readonly AgentCommand[] | undefined
  /** As they went out, until the service has answered. */
  let unheard: readonly AgentCommand[] | undefined
  const setBase = (commands: readonly AgentCommand[]) => {
    base = commands
    signature.set(signatureOf(commands))
  }

  /** Those that were typed before the first ones came stay, behind them. Later ones may come from another device. */
  async function takeNews() {
    const latest = await fetchCommands(agentId)
    if (unheard && signatureOf(unheard) === signatureOf(latest)) base = unheard
    form.patch({ commands: base ? joinLists(base, read(), latest, writeCommand) : addCommands(latest, read()) })
    setBase(latest)
  }

  async function load() {
    phase.set('loading')
    for (let attempt = 1; attempt <= 2; attempt++) {
      try {
        await takeNews()
        phase.set('loaded')
        return
      } catch (error) {
        if (attempt < 2) continue
        phase.set('failed')
        throw error
      }
    }
  }
  const isLoaded = () => phase.get() === 'loaded'
  const isChanged = () => isLoaded() && (unheard !== undefined || signature.get() !== signatureOf(read()))

  async function send() {
    await takeNews()
    const sent = read().filter(isCompleteCommand)
    unheard = sent
    try {
      await saveCommands(agentId, sent)
      setBase(sent)
      unheard = undefined
    } catch (error) {
      if (isRefusal(error)) unheard = undefined
      throw error
    }
  }

  return {
    phase: phase as Watchable<'loading' | 'loaded' | 'failed'>,
    signature: signature as Watchable<string | undefined>,
    load,
    isChanged,
    /** Also those that are only begun, which the service doesn't take yet. */
    readUnsaved(): UnsavedList<AgentCommand> | undefined {
      const list = read().filter(isBegunCommand)
      if (!base) return list.length > 0 ? { list } : undefined
      return writeCommands(list) === writeCommands(base.filter(isBegunCommand)) ? undefined : { list, base }
    },
    /** Once loading has ended. Answers what takes them away again. */
    restore(unsaved: UnsavedList<AgentCommand>): () => void {
      const before = { base, commands: read() }
      const commands =
        base && unsaved.base
          ? joinLists(unsaved.base, unsaved.list, base, writeCommand)
          : addCommands(before.commands, unsaved.list)
      base ??= unsaved.base
      form.patch({ commands })
      return () => {
        if (read() !== commands) return
        base = before.base
        form.patch({ commands: before.commands })
      }
    },
    /** Back to those that the service has. */
    discard() {
      if (!isLoaded()) base = undefined
      form.patch({ commands: base ?? [] })
    },
    /** With the whole agent. Without the list that the service has, it would be lost: then that comes first. */
    async saveWithAgent() {
      if (!isLoaded() && (base || read().some(isCompleteCommand))) await load()
      if (isChanged()) await send()
    },
    /** Answers what went wrong, for the user. */
    async saveAlone(): Promise<string | undefined> {
      if (!isLoaded()) return '原有指令还没加载出来，请退出重进后再试'
      try {
        await send()
        return undefined
      } catch (error) {
        return apiErrorTextOr(error, '网络不太好，请稍后再试')
      }
    },
  }
}

export type SavedCommands = ReturnType<typeof createSavedCommands>
