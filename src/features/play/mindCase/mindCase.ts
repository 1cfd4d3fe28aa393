/*
 * Turns the JSON of the service into a read-only model of one game, and derives what the rest of
 * the game needs to know from that model. `readMindCase` is the entrance: it reads the seats, the
 * actions and the result with their own readers, and most gaps get a default there, so later code
 * rarely has to handle a missing value. The functions after it are pure. They work out whose turn
 * it is, who has spoken and whether the game is over from the phase, the status and the list of
 * actions, and keep nothing between calls.
 */
import { pickInt, pickText, pickTextOr, readTruthy } from '@/core/fields'
import { asJsonObject, type JsonObject, readObjectList } from '@/core/json'
import { requireId } from '@/core/requireId'

/** A player, who is also called a seat. */
export interface MindCaseParticipant {
  readonly id: string
  /**
   * True for the exact type "AGENT". A seat with another type is passed over by `findNextSpeaker`.
   */
  readonly isAgent: boolean
  readonly name: string
  readonly avatarUrl: string | undefined
  /** This is the user. */
  readonly isSelf: boolean
  /** 0 to 100 */
  readonly suspicionScore: number
  readonly voteTargetId: string | undefined
  readonly voteReason: string
}

export interface MindCaseAction {
  readonly id: string
  readonly actionType: string
  readonly actorId: string | undefined
  readonly targetId: string | undefined
  readonly content: string
  readonly isPrivate: boolean
  /** The order in which votes are shown. */
  readonly order: number
}

export interface MindCaseOutcome {
  readonly outcome: string
  /** The player whose memory was the wrong one. */
  readonly holderId: string | undefined
  readonly score: number
  readonly truth: string
  readonly epilogue: string
  readonly closingLine: string
}

/** The service returns the whole game in each answer. */
export interface MindCaseSession {
  readonly id: string
  /**
   * `isCaseOver` compares this with "ACTIVE", so a status that the app doesn't know counts as the
   * end of the game.
   */
  readonly status: string
  /**
   * Kept as plain text. An unknown phase matches none of the checks below, so nobody is expected
   * to speak and the echo can't be used.
   */
  readonly phase: string
  readonly title: string
  readonly category: string
  readonly difficulty: string
  readonly prompt: string
  readonly ownMemory: string
  readonly ownMemoryHint: string
  readonly roundNo: number
  /** The service is still working on the next step. */
  readonly isPending: boolean
  readonly questionCount: number
  readonly questionLimit: number
  readonly isEchoUsed: boolean
  readonly participants: readonly MindCaseParticipant[]
  /**
   * `mindCaseGame` takes an answer with fewer actions than the shown one for an older one, and the
   * actions after the previous length for new ones. The list must therefore keep its order and its
   * full length.
   */
  readonly actions: readonly MindCaseAction[]
  /**
   * Filled with defaults while there is no result, so its presence doesn't show that the game has
   * ended. Ask `isCaseOver` instead.
   */
  readonly outcome: MindCaseOutcome
}

const readParticipant = (seat: JsonObject): MindCaseParticipant => ({
  id: requireId(seat.id),
  isAgent: pickTextOr(seat, ['participantType']) === 'AGENT',
  name: pickTextOr(seat, ['displayName'], '参与者'),
  avatarUrl: pickText(seat, ['avatarUrl']),
  isSelf: readTruthy(seat.self),
  suspicionScore: pickInt(seat, ['suspicionScore']) ?? 0,
  voteTargetId: pickText(seat, ['voteTargetId']),
  voteReason: pickTextOr(seat, ['voteReason']),
})

/**
 * An action without a visibility is public. The order comes from the metadata first and from the
 * sequence number second: with an `order` of 0 and a `sequenceNo` of 12 it is 0, because `??`
 * doesn't skip a zero.
 */
const readAction = (action: JsonObject): MindCaseAction => ({
  id: requireId(action.id),
  actionType: pickTextOr(action, ['actionType']),
  actorId: pickText(action, ['actorParticipantId']),
  targetId: pickText(action, ['targetParticipantId']),
  content: pickTextOr(action, ['content']),
  isPrivate: pickTextOr(action, ['visibility'], 'PUBLIC') === 'PRIVATE',
  order: pickInt(asJsonObject(action.metadata) ?? {}, ['order']) ?? pickInt(action, ['sequenceNo']) ?? 0,
})

/**
 * The default outcome isn't among those that `isWin` accepts, so a missing result can't be taken
 * for a victory.
 */
const readOutcome = (result: JsonObject): MindCaseOutcome => ({
  outcome: pickTextOr(result, ['outcome'], 'MEMORY_MISLED'),
  holderId: pickText(result, ['undercoverParticipantId']),
  score: pickInt(result, ['score']) ?? 0,
  truth: pickTextOr(result, ['truth']),
  epilogue: pickTextOr(result, ['epilogue']),
  closingLine: pickTextOr(result, ['closingLine']),
})

export const readMindCase = (session: JsonObject): MindCaseSession => ({
  id: requireId(session.id),
  status: pickTextOr(session, ['status']),
  phase: pickTextOr(session, ['phase']),
  title: pickTextOr(session, ['caseTitle'], '未命名事件'),
  category: pickTextOr(session, ['caseCategory'], '心证事件'),
  difficulty: pickTextOr(session, ['difficulty'], 'NORMAL'),
  prompt: pickTextOr(session, ['currentPrompt']),
  ownMemory: pickTextOr(session, ['ownMemory']),
  ownMemoryHint: pickTextOr(session, ['ownMemoryHint']),
  roundNo: pickInt(session, ['roundNo']) ?? 1,
  isPending: readTruthy(session.pending),
  questionCount: pickInt(session, ['interrogationCount']) ?? 0,
  questionLimit: pickInt(session, ['interrogationLimit']) ?? 2,
  isEchoUsed: readTruthy(session.insightUsed),
  participants: readObjectList(session.participants, readParticipant),
  actions: readObjectList(session.actions, readAction),
  outcome: readOutcome(asJsonObject(session.result) ?? {}),
})

/** Whether the game was decided or abandoned. The phase of an abandoned game can be any. */
export const isCaseOver = ({ phase, status }: MindCaseSession): boolean => phase === 'RESULT' || status !== 'ACTIVE'

/**
 * An abandoned game can keep the phase in which the agents speak, so the phase alone isn't enough.
 * Without the first check, statements would still be requested for such a game.
 */
export const areAgentsSpeaking = (session: MindCaseSession): boolean =>
  !isCaseOver(session) && session.phase === 'STATEMENT_AGENTS'

/**
 * Returns undefined for an undefined id, so the optional ids of an action can be passed as they
 * are.
 */
export const findSeat = ({ participants }: MindCaseSession, id: string | undefined): MindCaseParticipant | undefined =>
  participants.find((seat) => seat.id === id)

/**
 * The ids of the agents who have made their statement. The set counts an agent with two statements
 * once, and statements without an actor are left out. The user's own statement has another type
 * and doesn't count.
 */
const speakersOf = ({ actions }: MindCaseSession): ReadonlySet<string | undefined> =>
  new Set(
    actions
      .filter(({ actionType, actorId }) => actionType === 'AGENT_STATEMENT' && actorId)
      .map(({ actorId }) => actorId),
  )

export const countStatements = (session: MindCaseSession): number => speakersOf(session).size

/**
 * Takes the first agent in the order of the seats who hasn't spoken: if the agents are p1, p2 and
 * p3 and p1 has spoken, it is p2. Returns undefined outside the agents' turn, and also when all of
 * them have spoken but the phase hasn't changed yet.
 */
export function findNextSpeaker(session: MindCaseSession): MindCaseParticipant | undefined {
  const spoken = speakersOf(session)
  return areAgentsSpeaking(session)
    ? session.participants.find(({ isAgent, id }) => isAgent && !spoken.has(id))
    : undefined
}

/** The user can listen to one memory in each game, after everyone has spoken. */
export const canHearEcho = (session: MindCaseSession): boolean =>
  !session.isEchoUsed && !isCaseOver(session) && ['INTERROGATION', 'PRIVATE', 'FINAL_VOTE'].includes(session.phase)

/**
 * `filter` makes a new array, so sorting it leaves the actions of the session untouched. Votes
 * with the same order stay in the sequence of the actions.
 */
export const votesOf = ({ actions }: MindCaseSession): readonly MindCaseAction[] =>
  actions.filter(({ actionType }) => actionType === 'VOTE').sort((one, other) => one.order - other.order)

export const isWin = (outcome: string | undefined): boolean =>
  ['DETECTIVE_WIN', 'TEAM_WIN', 'INFILTRATOR_WIN'].includes(outcome ?? '')
