import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { AgentCommand } from '@/shared/commands'
import type { AgentForm } from '../agentForm'
import { isBegunCommand, isCompleteCommand } from '../agentJson'
import { fetchCommands, saveCommands } from '../api'
import type { UnsavedList } from './unsavedList'

/** Their price and order make no difference worth a request. */
const writeCommands = (commands: readonly AgentCommand[]): string =>
  JSON.stringify(commands.map(({ name, description, prompt, enabled }) => [name, description, prompt, enabled]))

/** What the service would hold of them. */
const signatureOf = (commands: readonly AgentCommand[]): string => writeCommands(commands.filter(isCompleteCommand))

/** The commands that an agent has already. They can be saved by themselves, without a new review of the agent. */
export function createSavedCommands(agentId: string, form: AgentForm) {
  const phase = stateHolder<'loading' | 'loaded' | 'failed'>('loading')
  const signature = stateHolder<string | undefined>(undefined)
  const read = () => form.draft.get().commands
  /** As the service has them. */
  let known: readonly AgentCommand[] = []
  /** The form's list takes the place of the service's, although that has not come. */
  let isWhole = false

  /** Those that were typed before they came stay, behind them. */
  async function load() {
    phase.set('loading')
    for (let attempt = 1; attempt <= 2; attempt++) {
      try {
        known = await fetchCommands(agentId)
        signature.set(signatureOf(known))
        if (!isWhole) form.patch({ commands: [...known, ...read()] })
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
  const isChanged = () => isLoaded() && signature.get() !== signatureOf(read())

  async function send() {
    const commands = read()
    await saveCommands(agentId, commands)
    known = commands.filter(isCompleteCommand)
    signature.set(signatureOf(known))
  }

  return {
    phase: phase as Watchable<'loading' | 'loaded' | 'failed'>,
    signature: signature as Watchable<string | undefined>,
    load,
    isChanged,
    /** Also those that are only begun, which the service doesn't take yet. */
    readUnsaved(): UnsavedList<AgentCommand> | undefined {
      const list = read().filter(isBegunCommand)
      if (!isLoaded() && !isWhole) return list.length > 0 ? { list, isWhole } : undefined
      const isSaved = isLoaded() && writeCommands(list) === writeCommands(known.filter(isBegunCommand))
      return isSaved ? undefined : { list, isWhole: true }
    },
    /** Once loading has ended. Answers what takes them away again. */
    restore(unsaved: UnsavedList<AgentCommand>): () => void {
      const commands = unsaved.isWhole ? unsaved.list : [...read(), ...unsaved.list]
      isWhole = unsaved.isWhole
      form.patch({ commands })
      return () => {
        if (read() !== commands) return
        isWhole = false
        form.patch({ commands: known })
      }
    },
    /** Back to those that the service has. */
    discard() {
      isWhole = false
      form.patch({ commands: known })
    },
    /** With the whole agent. Without the list that the service has, it would be lost: then that comes first. */
    async saveWithAgent() {
      if (!isLoaded() && (isWhole || read().some(isCompleteCommand))) await load()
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
