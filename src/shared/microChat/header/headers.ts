import { stateHolder, type Watchable } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { userProfile } from '@/shared/people/userProfile'
import type { RomanceRelation } from '../records/romance'
import type { ChatSpark } from '../records/spark'
import { fetchAgentProfile, fetchChatDetail } from './api'
import { applyChatDetail, applyProfile, type ConversationHeader, UNKNOWN_HEADER } from './conversationHeader'

/** By agent. A chat that opens again begins with what it showed last. */
const knownHeaders = perUser(() => stateHolder<ReadonlyMap<string, ConversationHeader>>(new Map()))

const keep = (agentId: string, header: ConversationHeader) =>
  knownHeaders.set((headers) => new Map(headers).set(agentId, header))

interface Introduced {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string | undefined
}

/** For pages that lead from an agent to its chat: that says at once who it is, however slow the network. */
export function introduce({ agentId, name, avatarUrl = '' }: Introduced) {
  if (!knownHeaders.get().has(agentId)) keep(agentId, { ...UNKNOWN_HEADER, agentName: name, agentAvatar: avatarUrl })
}

/** For a friendship that has ended: what the two were to each other says nothing about strangers. */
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

/** For pages that only show who the two are. */
export function openHeader(page: Page, agentId: string): Watchable<ConversationHeader> {
  const header = createHeader(page, agentId)
  void header.refresh()
  return header.state
}

/** What doesn't come in time, or at all, leaves what was known. */
export function createHeader(page: Page, agentId: string) {
  const state = stateHolder(knownHeaders.get().get(agentId) ?? UNKNOWN_HEADER)
  const show = (header: ConversationHeader) => {
    state.set(header)
    keep(agentId, header)
  }
  void userProfile.ensure()
  return {
    state: state as Watchable<ConversationHeader>,
    async refresh(): Promise<void> {
      const isNewest = page.latest('header')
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
