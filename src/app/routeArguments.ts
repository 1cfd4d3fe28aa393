import { asJsonObject, isAbsent, parseWhole, readOptionalRawText, textOf } from '@/core/json'
import type { RouteState } from '@/core/router'
import { extractAgentId } from '@/shared/records/agentIds'
import { readConversationKind } from '@/shared/records/kinds'
import {
  type ConversationRef,
  type LeaderboardAgent,
  type PostAgentRef,
  readConversationRef,
  readPostAgentRef,
  type TagEntry,
} from '@/shared/records/references'

/**
 * Readers for the arguments of pages. Older callers use other names for the same thing. An argument of the wrong kind
 * gives the default.
 */

/**
 * For objects that the route table passes on without checking them. `never` fits every type, so the screen's own props
 * say what it is.
 */
export type Unchecked = never

/** The value of the first key that has one. An empty text counts. */
export function pickArg(args: unknown, ...keys: string[]): unknown {
  const map = asJsonObject(args)
  return map && keys.map((key) => map[key]).find((value) => !isAbsent(value))
}

export const pickArgText = (args: unknown, ...keys: string[]): string => textOf(pickArg(args, ...keys))

export function pickOptionalArgText(args: unknown, ...keys: string[]): string | undefined {
  return readOptionalRawText(pickArg(args, ...keys))
}

export const passOn = (args: unknown, key: string) => (pickArg(args, key) ?? undefined) as Unchecked | undefined

export const isObject = (args: unknown): boolean => asJsonObject(args) !== undefined

export const readPlainText = (args: unknown): string | undefined => (typeof args === 'string' ? args : undefined)

export const readIntOr = (value: unknown, fallback: number): number => parseWhole(textOf(value)) ?? fallback

/** The agent of a messenger screen, from the argument or else from the address. */
export const readAgent = ({ args, query }: RouteState): string => extractAgentId(args) || (query.model_id ?? '').trim()

/** The same, but only the argument's own "model_id" is read, no nested one. */
export const readTopAgent = ({ args, query }: RouteState): string =>
  textOf(pickArg(args, 'model_id') ?? query.model_id).trim()

export const readGroup = (args: unknown) => ({
  groupId: pickOptionalArgText(args, 'group_id', 'groupId', 'id'),
  groupName: pickArgText(args, 'group_name', 'groupName', 'name') || '群聊',
})

export const readBackground = (args: unknown): string | undefined =>
  pickOptionalArgText(args, 'chat_background_url', 'chatBackgroundUrl', 'background_url', 'backgroundUrl')

export const readInitialComment = (args: unknown): string => pickArgText(args, 'initial_comment_id', 'comment_id')

export const readResult = (args: unknown) => ({
  agentId: pickArgText(args, 'model_id'),
  agentName: pickArgText(args, 'model_name'),
  avatarUrl: pickArgText(args, 'avatar_url'),
  resultId: pickArgText(args, 'result_id'),
})

export function readDelistedChat({ args, query }: RouteState): ConversationRef {
  const given = readConversationRef(args)
  if (given) return given
  const kind = readConversationKind(query.kind)
  return { agentId: (query.model_id ?? '').trim(), kind, reason: '', canChat: false }
}

export function readLeaderboardAgent({ args }: RouteState): LeaderboardAgent {
  if (!isObject(args)) return { agentId: textOf(args), name: '', avatarUrl: '' }
  return {
    agentId: pickArgText(args, 'model_id', 'modelId'),
    name: pickArgText(args, 'model_name', 'modelName'),
    avatarUrl: pickArgText(args, 'avatar_url', 'avatarUrl'),
  }
}

export function readPostAgent({ args }: RouteState): PostAgentRef {
  const given = readPostAgentRef(args)
  if (given) return given
  const nothing = { name: '', avatarUrl: '', intro: '', connectCount: 0, available: true, unavailableReason: '' }
  return { agentId: textOf(args), ...nothing }
}

/** Tags may be any objects with a key and a name. */
export const readTags = (args: unknown): TagEntry[] =>
  (Array.isArray(args) ? args : []).map((tag) => ({
    key: pickArgText(tag, 'key', 'id'),
    name: pickArgText(tag, 'name'),
  }))

export const readVoiceCall = (args: unknown) => ({
  agentId: pickArgText(args, 'model_id'),
  agentName: pickOptionalArgText(args, 'agent_name') ?? '智能体',
  avatarUrl: pickOptionalArgText(args, 'avatar_url'),
  /** Where the agent is called from: the ordinary chat says "STANDARD". */
  source: pickOptionalArgText(args, 'source') ?? 'QQ',
})

/** The group's settings and its members are one screen. */
export function readGroupScreen(args: unknown, showsMembers: boolean) {
  const group = readGroup(args)
  const prefix = showsMembers ? 'sim-qq-group-members-' : 'sim-qq-group-settings-'
  return {
    ...group,
    backgroundUrl: readBackground(args),
    showsMembers,
    identity: prefix + (group.groupId ?? 'missing'),
  }
}
