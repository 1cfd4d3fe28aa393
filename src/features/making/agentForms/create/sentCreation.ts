import { asJsonObject, type JsonObject, parseJson, readOptionalText } from '@/core/json'
import type { Page } from '@/core/router'
import { fetchMyAgents } from '@/shared/agents'
import { createRepeatable, isRefusal, type OpenRequest } from '@/shared/outbox'
import type { AgentDraft } from '../agentDraft'
import { draftToJson, isCompleteCommand } from '../agentJson'
import {
  createAgent,
  deleteDraft,
  editAgent,
  fetchDraft,
  fetchEditedAgent,
  hasDraft,
  saveCommands,
  saveDraft,
} from '../api'
import { readEditedAgent } from '../readAgentDraft'

/** Requests of the form for a new agent, as long as it is unknown whether the service has carried them out. */
export interface SentCreation {
  readonly sentAgent?: OpenRequest
  readonly sentDraft?: OpenRequest
}

export const bodyIn = ({ key }: OpenRequest) => asJsonObject(parseJson(key)) ?? {}

/** Returns the id of the draft from which the agent should have been created. */
export const draftIn = (sent: OpenRequest) => readOptionalText(bodyIn(sent).draft_id)

/**
 * Returns all texts of an agent, to compare it with another one. They are trimmed, because the service may have done
 * that, too.
 */
function readAllWords(data: JsonObject): string {
  const { name, introduction, motto, setting, openingRemarks, dialogueExamples, worldBook } = readEditedAgent(data)
  const texts = [name, introduction, motto, setting, openingRemarks].map((text) => text.trim())
  return JSON.stringify([texts, dialogueExamples, worldBook])
}

const isAsSent = (data: JsonObject, sent: OpenRequest) => readAllWords(data) === readAllWords(bodyIn(sent))

/** Returns false if the agent was changed elsewhere since. */
const isAgentAsSent = async (agentId: string, sent: OpenRequest): Promise<boolean> =>
  !agentId || isAsSent(await fetchEditedAgent(agentId), sent)

/** Returns false if the draft was changed elsewhere since, or is gone. */
const isDraftAsSent = async (draftId: string | undefined, sent: OpenRequest): Promise<boolean> =>
  !draftId || ((await hasDraft(draftId)) && isAsSent(await fetchDraft(draftId), sent))

/**
 * Finds the agent that a request has created, by its texts. Repeating the request instead could create an agent that
 * the user no longer wants.
 */
export async function findAgent(sent: OpenRequest): Promise<string | undefined> {
  const name = readEditedAgent(bodyIn(sent)).name.trim()
  const namesakes = (await fetchMyAgents()).filter(({ agentName }) => agentName.trim() === name)
  for (const { agentId } of namesakes) if (await isAgentAsSent(agentId, sent)) return agentId
  return undefined
}

/**
 * Sends the agent and its draft. Neither is created twice: if an answer got lost, the next attempt finds out what was
 * created, and changes that. `keep` stores the requests on the device, so that this also works after a restart.
 */
export function createAgentSender(page: Pick<Page, 'alive'>, keep: () => Promise<void>) {
  const agents = createRepeatable<string>(isAgentAsSent)
  const drafts = createRepeatable<string | undefined>(isDraftAsSent)
  agents.onChange(keep)
  drafts.onChange(keep)
  /** The id of the service's draft for this form. */
  let draftId: string | undefined
  /**
   * The last request for the draft, if it was sent after one for the agent whose answer got lost. If that agent is
   * created after all, the service deletes the draft with this newer text.
   */
  let laterDraft: OpenRequest | undefined

  async function sendDraft(draft: AgentDraft): Promise<void> {
    draftId ??= await drafts.settle(JSON.stringify(draftToJson(draft)))
    const body = draftToJson(draft, draftId)
    const saving = drafts.run(JSON.stringify(body), (id) => saveDraft(body, id))
    const request = drafts.findOpen()
    try {
      draftId = await saving
    } catch (error) {
      if (!draftId || !isRefusal(error) || (await hasDraft(draftId)) || !page.alive) throw error
      // the draft was deleted on another device, or an agent was created from it there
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
    /** Call this after a restart, with the stored result of `findOpen`. */
    resume({ sentAgent, sentDraft }: SentCreation) {
      if (sentAgent) agents.resume(sentAgent, (id) => createAgent(bodyIn(sentAgent), id))
      if (sentDraft) drafts.resume(sentDraft, (id) => saveDraft(bodyIn(sentDraft), id))
    },
    /** Call this when the user starts something new in the form. */
    forget() {
      agents.forget()
      drafts.forget()
    },

    /** Returns the agent's id, which is empty if the service sent none. */
    async sendAgent(draft: AgentDraft): Promise<string> {
      // the request needs the draft's id, even if the answer with it got lost
      draftId ??= await drafts.settle('').catch(() => undefined)
      const body = draftToJson(draft, draftId)
      const key = JSON.stringify(body)
      const sent = agents.findOpen()
      const earlier = await agents.settle(key, async (agentId) => {
        if (!agentId) return agentId
        await editAgent(draft, agentId)
        // later, an empty list isn't saved, so the agent would keep the commands of the first request
        if (!draft.commands.some(isCompleteCommand)) await saveCommands(agentId, [])
        return agentId
      })
      if (earlier === undefined) {
        laterDraft = undefined
        return agents.run(key, (id) => createAgent(body, id))
      }
      // a draft that was saved after the agent's first request is no longer needed, and could create a second agent
      if (draftId && sent && draftIn(sent) !== draftId) await deleteDraft(draftId).catch(() => {})
      return earlier
    },
    sendDraft,
  }
}
