import { asJsonObject, type JsonObject, parseJson, readOptionalText } from '@/core/json'
import type { Page } from '@/core/router'
import { fetchMyAgents } from '@/shared/agents'
import { createRepeatable, isRefusal, type OpenRequest } from '@/shared/outbox'
import type { AgentDraft } from '../agentDraft'
import { draftToJson, isCompleteCommand } from '../agentJson'
import {
  createModel,
  deleteDraft,
  editModel,
  fetchDraft,
  fetchEditedAgent,
  hasDraft,
  saveCommands,
  saveDraft,
} from '../api'
import { readEditedAgent } from '../readAgentDraft'

/** What went out of the form for a new agent, while nobody knows whether it was made. */
export interface SentCreation {
  readonly sentAgent?: OpenRequest
  readonly sentDraft?: OpenRequest
}

export const bodyIn = ({ key }: OpenRequest) => asJsonObject(parseJson(key)) ?? {}

/** Of which the agent was to be made. */
export const draftIn = (sent: OpenRequest) => readOptionalText(bodyIn(sent).draft_id)

/** All that somebody wrote, its texts as the service may have trimmed them. */
function readAllWords(data: JsonObject): string {
  const { name, introduction, motto, setting, openingRemarks, dialogueExamples, worldBook } = readEditedAgent(data)
  const texts = [name, introduction, motto, setting, openingRemarks].map((text) => text.trim())
  return JSON.stringify([texts, dialogueExamples, worldBook])
}

const isAsSent = (data: JsonObject, sent: OpenRequest) => readAllWords(data) === readAllWords(bodyIn(sent))

/** Not when it was written on elsewhere since. */
const isAgentAsSent = async (agentId: string, sent: OpenRequest): Promise<boolean> =>
  !agentId || isAsSent(await fetchEditedAgent(agentId), sent)

/** Neither when it is gone. */
const isDraftAsSent = async (draftId: string | undefined, sent: OpenRequest): Promise<boolean> =>
  !draftId || ((await hasDraft(draftId)) && isAsSent(await fetchDraft(draftId), sent))

/**
 * Which agent was made of it, by its words: the same request once more would make one that its author may have given up
 * since.
 */
export async function findAgent(sent: OpenRequest): Promise<string | undefined> {
  const name = readEditedAgent(bodyIn(sent)).name.trim()
  const namesakes = (await fetchMyAgents()).filter(({ modelName }) => modelName.trim() === name)
  for (const { agentId } of namesakes) if (await isAgentAsSent(agentId, sent)) return agentId
  return undefined
}

/**
 * Sends the agent and its draft. Each is made once: when the answer got lost, the next try finds out what was made, and
 * changes that. `keep` writes down what went out, or whoever opens the app again would make it a second time.
 */
export function createAgentSender(page: Pick<Page, 'alive'>, keep: () => Promise<void>) {
  const agents = createRepeatable<string>(isAgentAsSent)
  const drafts = createRepeatable<string | undefined>(isDraftAsSent)
  /** The one that the service has of this form. */
  let draftId: string | undefined
  /** The draft as it was saved after the agent had gone out: should that be made after all, it takes its draft along. */
  let laterDraft: OpenRequest | undefined

  async function sendDraft(draft: AgentDraft): Promise<void> {
    draftId ??= await drafts.settle(JSON.stringify(draftToJson(draft)))
    const body = draftToJson(draft, draftId)
    const saving = drafts.run(JSON.stringify(body), (id) => saveDraft(body, id))
    const request = drafts.findOpen()
    void keep()
    try {
      draftId = await saving
    } catch (error) {
      if (!draftId || !isRefusal(error) || (await hasDraft(draftId)) || !page.alive) throw error
      // deleted on another device, or an agent was made of it there
      draftId = undefined
      return sendDraft(draft)
    }
    laterDraft = agents.findOpen() && request
  }

  return {
    draftId: () => draftId,
    goOnWith(id: string | undefined) {
      draftId = id
    },

    findOpen(): SentCreation {
      const sentAgent = agents.findOpen()
      return { sentAgent, sentDraft: drafts.findOpen() ?? (sentAgent && laterDraft) }
    },
    /** After a restart, with what `findOpen` had told. */
    resume({ sentAgent, sentDraft }: SentCreation) {
      if (sentAgent) agents.resume(sentAgent, (id) => createModel(bodyIn(sentAgent), id))
      if (sentDraft) drafts.resume(sentDraft, (id) => saveDraft(bodyIn(sentDraft), id))
    },
    /** What is written from now on is something else. */
    forget() {
      agents.forget()
      drafts.forget()
    },

    /** Answers the agent's id, empty when the service gave none. */
    async sendAgent(draft: AgentDraft): Promise<string> {
      // the draft that the agent is made of goes with it, also one of which nobody has heard
      draftId ??= await drafts.settle('').catch(() => undefined)
      const body = draftToJson(draft, draftId)
      const key = JSON.stringify(body)
      const sent = agents.findOpen()
      const earlier = await agents.settle(key, async (agentId) => {
        if (!agentId) return agentId
        await editModel(draft, agentId)
        // an empty list is not saved after this, and those that went out first would stay
        if (!draft.commands.some(isCompleteCommand)) await saveCommands(agentId, [])
        return agentId
      })
      if (earlier === undefined) {
        const making = agents.run(key, (id) => createModel(body, id))
        laterDraft = undefined
        void keep()
        return making
      }
      // what was saved as a draft after the agent had gone out would make a second one
      if (draftId && sent && draftIn(sent) !== draftId) await deleteDraft(draftId).catch(() => {})
      return earlier
    },
    sendDraft,
  }
}
