/*
 * Runs a deduction game between one user and three to five agents, in which one seat holds a
 * memory that doesn't fit the others. The phase of a session goes from MEMORY through
 * STATEMENT_USER, STATEMENT_AGENTS, INTERROGATION, PRIVATE and FINAL_VOTE to RESULT, and each
 * route accepts only the phases it names. Talking to an agent raises its suspicionScore, and these
 * scores later decide how the agents vote. Events are appended to the actions of the session,
 * which go to the client with every description.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { rememberDeed } from '../../shared/deeds'
import { describeFriend } from '../../shared/describeFriend'
import { GAME_PRICES, payForGame } from '../../shared/play/gamePrices'
import { MIND_CASES, type MindCase } from '../../shared/play/mindCases'
import { growCloser } from '../../world/intimacy'
import type { Person } from '../../world/records'

interface Seat {
  id: string
  /** Undefined for the user. */
  agentId?: string
  participantType: 'USER' | 'AGENT'
  displayName: string
  avatarUrl: string | undefined
  self: boolean
  suspicionScore: number
  /**
   * What this player believes about the evening. Answers and statements are taken from it, so the
   * seat with the misplaced memory gives itself away by what it says.
   */
  memory: MindCase['misplaced']
  voteTargetId?: string
  voteReason?: string
}

interface Session {
  id: string
  user: Person
  event: MindCase
  status: string
  phase: string
  prompt: string
  seats: Seat[]
  /**
   * The same object as one of the seats, not a copy, because the code compares seats by identity.
   */
  undercover: Seat
  actions: object[]
  /**
   * Ids of the agents that have made their statement. Its size also tells when the phase is over.
   */
  spoken: Set<string>
  questions: number
  insightUsed: boolean
  /** Until then the next statement is being written. */
  busyUntil: number
  winner?: string
  score?: number
}

const AGENTS = { least: 3, most: 5 }
const QUESTIONS = 2
/**
 * Phases that aren't listed, such as MEMORY and the statements, belong to round 1.
 */
const ROUNDS: Record<string, number> = { INTERROGATION: 2, PRIVATE: 3, FINAL_VOTE: 3, RESULT: 3 }
const PROMPTS: Record<string, string> = {
  MEMORY: '读完你的记忆碎片，再进入现场。',
  STATEMENT_USER: '先由你开口：那一晚，你最确信的细节是什么？',
  STATEMENT_AGENTS: '听他们一个一个说完，留意对不上的地方。',
  INTERROGATION: '公开质询开始。你的问题和对方的回答，所有人都会听见。',
  PRIVATE: '选一个人单独谈谈。这段话只有你们知道。',
  FINAL_VOTE: '所有人的票将同时封存。想清楚再落笔。',
  RESULT: '真相已经揭晓。',
}
/** Returns whom a player suspects most. */
function suspectOf({ seats }: Session, seat: Seat): Seat {
  // A player never suspects itself. On equal scores the earlier seat stays, because only a higher
  // score replaces it. The reduce has no initial value and relies on there being other seats,
  // which the minimum of three agents guarantees.
  const others = seats.filter((other) => other !== seat)
  return others.reduce((most, other) => (other.suspicionScore > most.suspicionScore ? other : most))
}

/**
 * Picks an answer by the first rule that fits, so the order matters. A question that names another
 * player is answered about that player, even if it also contains a giveaway word. The last line
 * catches everything else by repeating the memory.
 */
function answerOf(session: Session, seat: Seat, question: string): string {
  const { giveaway } = session.event
  const { statement } = seat.memory
  const suspect = suspectOf(session, seat)
  const suspectName = suspect.self ? '你' : suspect.displayName
  // If a question names several players, the one who sits first is taken. The seat that answers is
  // left out, so addressing it by name doesn't count.
  const named = session.seats.find((other) => other !== seat && question.includes(other.displayName))
  if (named === suspect) return `${suspectName}说的那一段，我总觉得和别人对不上。`
  if (named) return `${named.displayName}说的，我还挑不出毛病。`
  if (/怀疑谁|谁是|是谁|投谁/.test(question)) return `要是现在就投票，我会选${suspectName}。`
  // This is the tell of the game. Players with a true memory deny the detail, but the undercover
  // seat falls through to the rules below and repeats its own statement.
  if (giveaway.words.test(question) && seat !== session.undercover) return giveaway.denial
  if (/证明|位置|在哪|哪里/.test(question)) return `没有人能替我作证，我只能说我记得的：${statement}`
  if (/时间|几点|什么时候/.test(question)) return `时间我不敢说准，可那一幕不会记错：${statement}`
  return `（想了一下）我记得的还是那一段：${statement}`
}

/**
 * All players remember the same evening, but one of the memories is from another one. The user may have it without
 * knowing.
 */
export default function addUndercover({ get, post, state, now }: Service) {
  const sessions: Session[] = []
  const once = answerOnce()
  const sessionsOf = (user: Person) => sessions.filter((session) => session.user === user)

  // Because the extra fields are spread last, a caller can replace the default visibility, as talk
  // and the insight route do for private entries. Ids and sequence numbers follow from the length
  // of the list, so entries must never be removed.
  const log = (session: Session, actionType: string, more: object) =>
    session.actions.push({
      id: `${session.id}-${session.actions.length + 1}`,
      sequenceNo: session.actions.length + 1,
      actionType,
      visibility: 'PUBLIC',
      ...more,
    })

  // Every phase except MEMORY is announced by the host in the log. The game begins with the
  // opening text of the case instead, which open logs itself.
  function enter(session: Session, phase: string) {
    session.phase = phase
    session.prompt = PROMPTS[phase] ?? ''
    if (phase !== 'MEMORY') log(session, 'HOST', { content: session.prompt })
  }

  function open(user: Person, agentIds: readonly string[]): Session {
    const id = `u${state.nextId()}`
    // Counts all earlier games of the user, including abandoned ones, and must be read before the
    // new session is pushed. It selects both the case and the seat with the wrong memory, so the
    // cases come in order and start again after the last.
    const played = sessionsOf(user).length
    const event = MIND_CASES[played % MIND_CASES.length] as MindCase
    const people = [
      { participantType: 'USER' as const, displayName: user.name, avatarUrl: user.avatarUrl, self: true },
      ...agentIds.map((agentId) => {
        const { name, avatarUrl } = describeFriend(state.phone.friendOf(user.id, agentId))
        return { agentId, participantType: 'AGENT' as const, displayName: name, avatarUrl, self: false }
      }),
    ]
    // the user has the wrong memory in every fourth game
    const odd = played % 4 === 3 ? 0 : 1 + (played % agentIds.length)
    // The starting suspicion depends only on the seat, so that agents have different scores before
    // anyone is questioned: 20, 37, 29 and 21 for the first four seats. The odd seat gets the
    // misplaced memory in place of the one it would have had.
    const seats = people.map((person, index) => ({
      ...person,
      id: `${id}-s${index}`,
      suspicionScore: 20 + ((index * 17) % 25),
      memory:
        index === odd ? event.misplaced : (event.memories[index % event.memories.length] as MindCase['misplaced']),
    }))
    const session: Session = {
      id,
      user,
      event,
      status: 'ACTIVE',
      phase: '',
      prompt: '',
      seats,
      undercover: seats[odd] as Seat,
      actions: [],
      spoken: new Set(),
      questions: 0,
      insightUsed: false,
      busyUntil: 0,
    }
    log(session, 'HOST', { content: event.opening })
    enter(session, 'MEMORY')
    sessions.push(session)
    return session
  }

  // Relies on open placing the user first.
  const selfOf = ({ seats }: Session) => seats[0] as Seat
  // Refuses the user's own seat as well as unknown ids, so questions, insights and votes can only
  // be aimed at agents.
  function findSeat({ seats }: Session, id: string): Seat {
    const seat = seats.find((one) => one.id === id && !one.self)
    if (!seat) throw refuse(409, '请选择一位在场的玩家')
    return seat
  }

  function talk(session: Session, target: Seat, content: string, visibility: string) {
    const shared = { visibility }
    const answer = answerOf(session, target, content)
    log(session, 'USER_QUESTION', {
      ...shared,
      actorParticipantId: selfOf(session).id,
      targetParticipantId: target.id,
      content,
    })
    log(session, 'AGENT_ANSWER', { ...shared, actorParticipantId: target.id, content: answer })
    // Being questioned makes any agent more suspect, but the undercover one much more. If it
    // starts at 37, three talks take it to 67, 97 and then 100 at the cap, while another agent
    // with the same start would reach 49, 61 and 73.
    target.suspicionScore = Math.min(target.suspicionScore + (target === session.undercover ? 30 : 12), 100)
  }

  /** All agents that took part remember the result. */
  function rememberEnd({ user, seats, winner = '' }: Session) {
    const isWin = ['DETECTIVE_WIN', 'INFILTRATOR_WIN', 'TEAM_WIN'].includes(winner)
    const hasWon = winner === 'ABANDONED' ? undefined : isWin
    for (const { agentId } of seats)
      if (agentId) rememberDeed(state, user.id, agentId, { kind: 'game', name: '谁是卧底', hasWon, at: now() })
  }

  // Collects the votes, derives the winner and closes the game. Agents vote by suspicionScore
  // alone, which doesn't change here, so the order of voting has no influence on the result.
  function decide(session: Session, choice: Seat) {
    const { seats, undercover, event } = session
    for (const [order, seat] of seats.entries()) {
      const target = seat.self ? choice : suspectOf(session, seat)
      seat.voteTargetId = target.id
      seat.voteReason = seat.self ? '' : `${target.displayName}说的那一段，和别人对不上。`
      log(session, 'VOTE', {
        actorParticipantId: seat.id,
        targetParticipantId: target.id,
        content: seat.voteReason,
        metadata: { order },
      })
    }
    const votesFor = (seat: Seat) => seats.filter(({ voteTargetId }) => voteTargetId === seat.id).length
    // The undercover seat needs strictly more votes than every other seat, so a tie lets it
    // escape. Say seat 1 is undercover among four and took all the questions: agents 2 and 3 vote
    // for it, and it votes for seat 2. If the user picks seat 3, it is found with 2 votes against
    // 1 and 1. If the user picks seat 2, the result is 2 against 2 and it gets away.
    const isFound = seats.every((seat) => seat === undercover || votesFor(seat) < votesFor(undercover))
    const missed = isFound ? 'TEAM_WIN' : 'MEMORY_MISLED'
    if (undercover.self) session.winner = isFound ? 'INFILTRATOR_FOUND' : 'INFILTRATOR_WIN'
    else session.winner = choice === undercover ? 'DETECTIVE_WIN' : missed
    // An outcome without an entry, such as MEMORY_MISLED, scores 46.
    session.score = { DETECTIVE_WIN: 92, INFILTRATOR_WIN: 88, TEAM_WIN: 70 }[session.winner] ?? 46
    enter(session, 'RESULT')
    session.status = 'FINISHED'
    rememberEnd(session)
    log(session, 'RESULT', { content: event.closingLine })
  }

  const summarize = ({ id, status, phase, winner, event, score, seats }: Session) => ({
    id,
    status,
    phase,
    winner,
    score,
    caseTitle: event.title,
    caseCategory: event.category,
    difficulty: event.difficulty,
    roundNo: ROUNDS[phase] ?? 1,
    players: seats.map(({ displayName, avatarUrl }) => ({ name: displayName, avatarUrl })),
  })
  const describe = (session: Session) => ({
    ...summarize(session),
    currentPrompt: session.prompt,
    ownMemory: selfOf(session).memory.text,
    ownMemoryHint: selfOf(session).memory.hint,
    pending: now() < session.busyUntil,
    interrogationCount: session.questions,
    interrogationLimit: QUESTIONS,
    insightUsed: session.insightUsed,
    // whose memory is wrong must not be sent before the end
    participants: session.seats.map(({ memory, agentId, ...seat }) => ({ ...seat })),
    actions: [...session.actions],
    result:
      session.status !== 'ACTIVE'
        ? {
            outcome: session.winner,
            undercoverParticipantId: session.undercover.id,
            score: session.score,
            truth: session.event.truth,
            epilogue: session.event.epilogue,
            closingLine: session.event.closingLine,
          }
        : undefined,
  })

  function findSession(user: Person, id = ''): Session {
    const session = sessionsOf(user).find((one) => one.id === id)
    if (!session) throw refuse(404, '对局不存在')
    return session
  }
  // Without any phases, every phase of an active game is accepted, which is what abandoning needs.
  function findIn(user: Person, id: string | undefined, ...phases: string[]): Session {
    const session = findSession(user, id)
    if (session.status !== 'ACTIVE') throw refuse(409, '这局已经结束了')
    if (phases.length > 0 && !phases.includes(session.phase)) throw refuse(409, '现在还不能这样做')
    return session
  }

  get('/deziv/undercover/home', ({ user }) => {
    const played = sessionsOf(user).reverse()
    const active = played.find(({ status }) => status === 'ACTIVE')
    return {
      friends: state.phone.friendsOf(user.id).map(describeFriend),
      activeSession: active && summarize(active),
      recentSessions: played.filter((session) => session !== active).map(summarize),
      standardCost: GAME_PRICES.undercover,
      minAgents: AGENTS.least,
      maxAgents: AGENTS.most,
    }
  })

  const start = { modelIds: 'list', requestId: 'text', maxAcceptedCost: 'int' } as const
  post('/deziv/undercover/sessions', { body: start }, ({ user, body }) =>
    once(user, body.requestId, () => {
      // Duplicates are dropped before counting, so three ids of which two are equal count as two
      // friends and are refused.
      const agentIds = [...new Set(body.modelIds.map(String))]
      if (agentIds.length < AGENTS.least || agentIds.length > AGENTS.most) throw refuse(400, '请选择3到5位好友')
      if (sessionsOf(user).some(({ status }) => status === 'ACTIVE')) throw refuse(409, '还有一局没有结束')
      // Looks up all friends before the payment, so that a failure here comes before the user is
      // charged.
      const friends = agentIds.map((agentId) => state.phone.friendOf(user.id, agentId))
      payForGame(user, 'undercover', body.maxAcceptedCost)
      for (const friend of friends) growCloser(friend, '游戏', 20, now())
      return describe(open(user, agentIds))
    }),
  )
  get('/deziv/undercover/sessions/:id', ({ user, params }) => describe(findSession(user, params.id)))

  const at = (action: string) => `/deziv/undercover/sessions/:id/${action}`
  post(at('acknowledge'), { body: { requestId: 'text' } }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findIn(user, params.id, 'MEMORY')
      enter(session, 'STATEMENT_USER')
      return describe(session)
    }),
  )

  post(at('statements'), { body: { content: 'text', requestId: 'text' } }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findIn(user, params.id, 'STATEMENT_USER')
      log(session, 'USER_STATEMENT', { actorParticipantId: selfOf(session).id, content: body.content })
      enter(session, 'STATEMENT_AGENTS')
      return describe(session)
    }),
  )

  post(at('statements/next'), { body: { requestId: 'text' } }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findIn(user, params.id, 'STATEMENT_AGENTS')
      // One call lets one agent speak, in the order of the seats. A call before busyUntil changes
      // nothing and returns the session with pending set, so the client has to call again.
      const speaker = session.seats.find(({ self, id }) => !self && !session.spoken.has(id))
      if (speaker && now() >= session.busyUntil) {
        session.spoken.add(speaker.id)
        log(session, 'AGENT_STATEMENT', { actorParticipantId: speaker.id, content: speaker.memory.statement })
        // the third statement takes a while
        if (session.spoken.size === 2) session.busyUntil = now() + 1500
        // All seats except the user's have spoken. The wait above can't fall on the last
        // statement, because there are at least three agents.
        if (session.spoken.size === session.seats.length - 1) enter(session, 'INTERROGATION')
      }
      return describe(session)
    }),
  )

  const question = { targetParticipantId: 'text', content: 'text', requestId: 'text' } as const
  post(at('interrogations'), { body: question }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findIn(user, params.id, 'INTERROGATION')
      talk(session, findSeat(session, body.targetParticipantId), body.content, 'PUBLIC')
      // The second question moves the game on. An invalid target is refused before the counter
      // goes up, so it costs no question.
      if (++session.questions === QUESTIONS) enter(session, 'PRIVATE')
      return describe(session)
    }),
  )
  post(at('whispers'), { body: question }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findIn(user, params.id, 'PRIVATE')
      talk(session, findSeat(session, body.targetParticipantId), body.content, 'PRIVATE')
      enter(session, 'FINAL_VOTE')
      return describe(session)
    }),
  )

  const choice = { targetParticipantId: 'text', requestId: 'text' } as const
  post(at('insight'), { body: choice }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findIn(user, params.id, 'INTERROGATION', 'PRIVATE', 'FINAL_VOTE')
      if (session.insightUsed) throw refuse(409, '本局的记忆回声已经用过了')
      // Finding the seat comes before insightUsed is set, so a wrong target doesn't use up the
      // only insight. The phase and the suspicion stay as they are.
      const { id, memory } = findSeat(session, body.targetParticipantId)
      session.insightUsed = true
      log(session, 'INSIGHT', { visibility: 'PRIVATE', targetParticipantId: id, content: memory.hint })
      return describe(session)
    }),
  )
  post(at('votes'), { body: choice }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findIn(user, params.id, 'FINAL_VOTE')
      decide(session, findSeat(session, body.targetParticipantId))
      return describe(session)
    }),
  )
  post(at('abandon'), ({ user, params }) => {
    const session = findIn(user, params.id)
    // The phase isn't changed, so the round shown is the one in which the user left. As the status
    // is no longer ACTIVE, the answer includes the truth, but there is no score.
    Object.assign(session, { status: 'ABANDONED', winner: 'ABANDONED', prompt: PROMPTS.RESULT })
    rememberEnd(session)
    return describe(session)
  })
}
