/*
 * Defines a game session with its turns, reads both from JSON and answers questions about their
 * status. `parseTurtleSoupSession` is the way in: it fills the gaps with defaults and reads each
 * turn with `parseTurtleSoupTurn`. The small functions at the end keep the comparison of status
 * values in one place, so the views ask them and needn't know most of the strings.
 */
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { type JsonObject, readObjectList } from '@/core/json'
import { requireId } from '@/core/requireId'

/** A question, a hint or an attempt to tell the truth, with the host's answer. */
export interface TurtleSoupTurn {
  readonly id: string
  /**
   * The views know 'QUESTION', 'HINT' and 'SOLUTION'. It stays a plain string, so a type that is
   * new to them can still be read and is drawn like a question.
   */
  readonly turnType: string
  readonly userContent: string | undefined
  readonly verdict: string | undefined
  readonly agentContent: string | undefined
  readonly status: string
}

/** The service returns the whole game in each answer. */
export interface TurtleSoupSession {
  readonly id: string
  readonly agentId: string
  readonly agentName: string
  readonly agentAvatarUrl: string | undefined
  readonly userName: string
  readonly userAvatarUrl: string | undefined
  readonly puzzleTitle: string
  /** The story that the user has to explain. */
  readonly surfaceText: string
  /** The explanation of the story. Undefined until the game is over. */
  readonly truthText: string | undefined
  /**
   * 'ACTIVE' and 'SOLVED' are tested below, and the result sheet also knows 'ABANDONED'. Each
   * value other than 'ACTIVE' counts as the end of the game.
   */
  readonly status: string
  readonly questionCount: number
  readonly hintCount: number
  readonly solutionCount: number
  readonly maxQuestions: number
  readonly maxHints: number
  readonly maxSolutions: number
  /** In percent. */
  readonly solvedScore: number | undefined
  readonly resultSummary: string | undefined
  readonly turns: readonly TurtleSoupTurn[]
}

/**
 * Fields are looked up under both spellings, camel case first and then snake case. Optional texts
 * stay undefined, so the view can choose its own words for an answer that is absent.
 */
const parseTurtleSoupTurn = (turn: JsonObject): TurtleSoupTurn => ({
  id: requireId(turn.id),
  turnType: pickTextOr(turn, ['turnType', 'turn_type']),
  userContent: pickText(turn, ['userContent', 'user_content']),
  verdict: pickText(turn, ['verdict']),
  agentContent: pickText(turn, ['agentContent', 'agent_content']),
  status: pickTextOr(turn, ['status']),
})

/**
 * Only the id is required. A session without a status counts as active, and absent limits become
 * 20 questions, 3 hints and 3 solutions. `agentId` is read from `modelId`, the same name under
 * which a new game sends it.
 */
export const parseTurtleSoupSession = (session: JsonObject): TurtleSoupSession => ({
  id: requireId(session.id),
  agentId: pickTextOr(session, ['modelId', 'model_id']),
  agentName: pickTextOr(session, ['agentName', 'agent_name'], '智能体'),
  agentAvatarUrl: pickText(session, ['agentAvatarUrl', 'agent_avatar_url']),
  userName: pickTextOr(session, ['userName', 'user_name'], '我'),
  userAvatarUrl: pickText(session, ['userAvatarUrl', 'user_avatar_url']),
  puzzleTitle: pickTextOr(session, ['puzzleTitle', 'puzzle_title'], '未解之汤'),
  surfaceText: pickTextOr(session, ['surfaceText', 'surface_text']),
  truthText: pickText(session, ['truthText', 'truth_text']),
  status: pickTextOr(session, ['status'], 'ACTIVE'),
  questionCount: pickInt(session, ['questionCount', 'question_count']) ?? 0,
  hintCount: pickInt(session, ['hintCount', 'hint_count']) ?? 0,
  solutionCount: pickInt(session, ['solutionCount', 'solution_count']) ?? 0,
  maxQuestions: pickInt(session, ['maxQuestions', 'max_questions']) ?? 20,
  maxHints: pickInt(session, ['maxHints', 'max_hints']) ?? 3,
  maxSolutions: pickInt(session, ['maxSolutions', 'max_solutions']) ?? 3,
  solvedScore: pickInt(session, ['solvedScore', 'solved_score']),
  resultSummary: pickText(session, ['resultSummary', 'result_summary']),
  turns: readObjectList(session.turns, parseTurtleSoupTurn),
})

/**
 * Asking for the status alone lets these checks also accept the summaries in the lobby, which
 * aren't full sessions.
 */
type HasStatus = Pick<TurtleSoupSession, 'status'>

export const isSessionActive = ({ status }: HasStatus): boolean => status === 'ACTIVE'
/**
 * Not the opposite of `isSessionActive`: for 'ABANDONED' both are false.
 */
export const isSessionSolved = ({ status }: HasStatus): boolean => status === 'SOLVED'

/** Whether the host hasn't answered yet. */
export const isTurnPending = ({ status }: TurtleSoupTurn): boolean => status === 'PENDING' || status === 'PROCESSING'
/**
 * One open turn anywhere in the list is enough, not only the last one. The dock uses this to hold
 * back further questions, hints and solutions.
 */
export const hasPendingTurn = ({ turns }: TurtleSoupSession): boolean => turns.some(isTurnPending)

/**
 * Gives the name and picture in the shape that `GameAvatar` takes. Each call returns a new object,
 * so don't pass it to a memoized component as a prop.
 */
export const hostOf = ({ agentName, agentAvatarUrl }: Pick<TurtleSoupSession, 'agentName' | 'agentAvatarUrl'>) => ({
  name: agentName,
  avatarUrl: agentAvatarUrl,
})
