import { stateHolder, type Watchable } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { userProfile } from '@/shared/people/userProfile'
import type { RomanceRelation } from '../records/romance'
import type { ChatSpark } from '../records/spark'
import { fetchAgentProfile, fetchChatDetail } from './api'
import { applyChatDetail, applyProfile, type ConversationHeader, UNKNOWN_HEADER } from './conversationHeader'

/** The last known headers by agent id. The next opening of a chat begins with them. */
const knownHeaders = perUser(() => stateHolder<ReadonlyMap<string, ConversationHeader>>(new Map()))

const keep = (agentId: string, header: ConversationHeader) =>
  knownHeaders.set((headers) => new Map(headers).set(agentId, header))

interface Introduced {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string | undefined
}

/** Call this before a page opens the chat with an agent, so that the chat shows name and picture at once. */
export function introduce({ agentId, name, avatarUrl = '' }: Introduced) {
  if (!knownHeaders.get().has(agentId)) keep(agentId, { ...UNKNOWN_HEADER, agentName: name, agentAvatar: avatarUrl })
}

/** Call this when a friendship has ended, because the relationship is no longer true. */
export const forgetHeader = (agentId: string) =>
  knownHeaders.set((headers) => {
    const others = new Map(headers)
    others.delete(agentId)
    return others
  })

const ask = (what: string, request: Promise<JsonObject>): Promise<JsonObject | undefined> =>
  request.catch((error) => {
    console.debug(`${what}加载失败，使用默认值:`, error)
    return undefined
  })

/** For pages that only show the header and never change it. */
export function openHeader(page: Page, agentId: string): Watchable<ConversationHeader> {
  const header = createHeader(page, agentId)
  void header.refresh()
  return header.state
}

/** Begins with the last known header. What can't be loaded stays as it was. */
export function createHeader(page: Page, agentId: string) {
  const state = stateHolder(knownHeaders.get().get(agentId) ?? UNKNOWN_HEADER)
  const show = (header: ConversationHeader) => {
    state.set(header)
    keep(agentId, header)
  }
  return {
    state: state as Watchable<ConversationHeader>,
    async refresh(): Promise<void> {
      const isNewest = page.latest('header')
      // for the user's own picture
      void userProfile.ensure()
      const [profile, detail] = await Promise.all([
        ask('智能体资料', fetchAgentProfile(agentId)),
        ask('聊天设置', fetchChatDetail(agentId)),
      ])
      if (!isNewest()) return
      const header = profile ? applyProfile(state.get(), profile) : state.get()
      show(detail ? applyChatDetail(header, detail) : header)
    },
    showRomance: (romance: RomanceRelation) => show({ ...state.get(), romance }),
    showSpark: (spark: ChatSpark) => show({ ...state.get(), spark }),
  }
}
