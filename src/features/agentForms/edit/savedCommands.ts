import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { AgentCommand } from '@/shared/commands'
import type { AgentForm } from '../agentForm'
import { isCompleteCommand } from '../agentJson'
import { fetchCommands, saveCommands } from '../api'

/** What the service would hold of them. Their price and order make no difference worth a request. */
const signatureOf = (commands: readonly AgentCommand[]): string =>
  JSON.stringify(
    commands
      .filter(isCompleteCommand)
      .map(({ name, description, prompt, enabled }) => [name, description, prompt, enabled]),
  )

/** The commands that an agent has already. They can be saved by themselves, without a new review of the agent. */
export function createSavedCommands(agentId: string, form: AgentForm) {
  const phase = stateHolder<'loading' | 'loaded' | 'failed'>('loading')
  const signature = stateHolder<string | undefined>(undefined)
  const read = () => form.draft.get().commands

  /** Those that were typed before they came stay, behind them. */
  async function load() {
    phase.set('loading')
    for (let attempt = 1; attempt <= 2; attempt++) {
      try {
        const commands = await fetchCommands(agentId)
        signature.set(signatureOf(commands))
        form.patch({ commands: [...commands, ...read()] })
        phase.set('loaded')
        return
      } catch (error) {
        if (attempt < 2) continue
        phase.set('failed')
        throw error
      }
    }
  }
  const isChanged = () => phase.get() === 'loaded' && signature.get() !== signatureOf(read())

  async function send() {
    const commands = read()
    await saveCommands(agentId, commands)
    signature.set(signatureOf(commands))
  }

  return {
    phase: phase as Watchable<'loading' | 'loaded' | 'failed'>,
    signature: signature as Watchable<string | undefined>,
    load,
    isChanged,
    /** With the whole agent. Without the list that the service has, it would be lost: then that comes first. */
    async saveWithAgent() {
      if (phase.get() !== 'loaded' && read().some(isCompleteCommand)) await load()
      if (isChanged()) await send()
    },
    /** Answers what went wrong, for the user. */
    async saveAlone(): Promise<string | undefined> {
      if (phase.get() !== 'loaded') return '原有指令还没加载出来，请退出重进后再试'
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
