/*
 * Runs a riddle game in which a user asks questions, takes hints and submits solutions until the
 * riddle is solved, given up or the guesses run out. Sessions sit in one array in memory, oldest
 * first, and a new one is refused while the user still has one that is ACTIVE. A question, hint or
 * solution finds the active session, adds a turn within the limit for its type and answers with
 * the whole session. Once the status leaves ACTIVE, that same answer already carries the truth.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { rememberDeed } from '../../shared/deeds'
import { describeFriend } from '../../shared/describeFriend'
import { GAME_PRICES, payForGame } from '../../shared/play/gamePrices'
import { SOUPS, type Soup } from '../../shared/play/turtleSoups'
import { growCloser } from '../../world/intimacy'
import type { Friend } from '../../world/phone'
import type { Person } from '../../world/records'

interface Turn {
  id: string
  turnType: string
  userContent?: string
  verdict?: string
  agentContent: string
  /** Until then the host is thinking. */
  readyAt: number
}

interface Session {
  id: string
  user: Person
  host: Friend
  soup: Soup
  status: string
  turns: Turn[]
  score?: number
  summary?: string
}

/**
 * The keys double as the turn types, so a new kind of turn must get its limit here before addTurn
 * accepts it.
 */
const LIMITS = { QUESTION: 20, HINT: 3, SOLUTION: 3 }
type TurnType = keyof typeof LIMITS
const THINKING = 1500

/** Riddles, hosted by friends on the phone. The answer to a question depends on the words in it. */
export default function addTurtleSoup({ get, post, state, now }: Service) {
  const sessions: Session[] = []
  const once = answerOnce()
  // Must run while the session is still ACTIVE, which the callers check through findActive, so
  // that a game is remembered once. An abandoned game counts as neither won nor lost: hasWon stays
  // undefined, while SOLVED gives true and FAILED gives false.
  function finish(session: Session, status: string) {
    session.status = status
    const hasWon = status === 'ABANDONED' ? undefined : status === 'SOLVED'
    rememberDeed(state, session.user.id, session.host.agent.id, { kind: 'game', name: '海龟汤', hasWon, at: now() })
  }
  const sessionsOf = (user: Person) => sessions.filter((session) => session.user === user)
  const countTurns = ({ turns }: Session, type: TurnType) => turns.filter(({ turnType }) => turnType === type).length

  // The limit is checked before anything is pushed, so a refused turn leaves the session as it
  // was. Turns are only ever appended, which keeps the ids unique; the number in them runs across
  // all types, so a hint after two questions ends in "-3". Only questions have a thinking time.
  // Hints and solutions get 0 and are ready at once.
  function addTurn(session: Session, turnType: TurnType, more: Omit<Turn, 'id' | 'turnType' | 'readyAt'>) {
    if (countTurns(session, turnType) >= LIMITS[turnType]) throw refuse(409, '本局的次数已经用完')
    const readyAt = turnType === 'QUESTION' ? now() + THINKING : 0
    session.turns.push({ id: `${session.id}-${session.turns.length + 1}`, turnType, readyAt, ...more })
  }

  const summarize = (session: Session) => {
    const { modelId, name, avatarUrl } = describeFriend(session.host)
    return {
      id: session.id,
      modelId,
      agentName: name,
      agentAvatarUrl: avatarUrl,
      puzzleTitle: session.soup.title,
      status: session.status,
      questionCount: countTurns(session, 'QUESTION'),
      maxQuestions: LIMITS.QUESTION,
    }
  }
  // The answer to a question is stored as soon as it is asked. Until readyAt the turn goes out as
  // PENDING without verdict and agentContent, so a client has to fetch the session again later to
  // see them.
  const describe = (session: Session) => ({
    ...summarize(session),
    userName: session.user.name,
    userAvatarUrl: session.user.avatarUrl,
    surfaceText: session.soup.surface,
    // the solution must not be sent before the end
    truthText: session.status === 'ACTIVE' ? undefined : session.soup.truth,
    hintCount: countTurns(session, 'HINT'),
    solutionCount: countTurns(session, 'SOLUTION'),
    maxHints: LIMITS.HINT,
    maxSolutions: LIMITS.SOLUTION,
    solvedScore: session.score,
    resultSummary: session.summary,
    energyCost: GAME_PRICES.turtleSoup,
    turns: session.turns.map(({ readyAt, verdict, agentContent, ...turn }) =>
      now() < readyAt ? { ...turn, status: 'PENDING' } : { ...turn, verdict, agentContent, status: 'READY' },
    ),
  })

  // A session of another user gives the same 404 as an unknown id. A missing id becomes an empty
  // string, which matches nothing because session ids start with "t".
  function findSession(user: Person, id = ''): Session {
    const session = sessionsOf(user).find((one) => one.id === id)
    if (!session) throw refuse(404, '汤局不存在')
    return session
  }
  function findActive(user: Person, id?: string): Session {
    const session = findSession(user, id)
    if (session.status !== 'ACTIVE') throw refuse(409, '这局已经结束了')
    return session
  }

  get('/deziv/turtle-soup/home', ({ user }) => {
    // The filter in sessionsOf makes a new array, so reversing it puts the newest game first
    // without disturbing the shared list.
    const played = sessionsOf(user).reverse()
    const active = played.find(({ status }) => status === 'ACTIVE')
    const isKnown = (soup: Soup) => played.some((session) => session.soup === soup)
    return {
      friends: state.phone
        .friendsOf(user.id)
        .map((friend) => ({ ...describeFriend(friend), ownedByUser: friend.agent.authorId === user.id })),
      // unknown riddles first, because users pay for each game
      puzzles: SOUPS.toSorted((one, other) => Number(isKnown(one)) - Number(isKnown(other))).map(
        ({ key, title, surface }) => ({ key, title, surface }),
      ),
      activeSession: active && summarize(active),
      recentSessions: played.filter((session) => session !== active).map(summarize),
      standardCost: GAME_PRICES.turtleSoup,
      maxQuestions: LIMITS.QUESTION,
    }
  })

  const start = { modelId: 'id', puzzleKey: 'text?', requestId: 'text', maxAcceptedCost: 'int' } as const
  post('/deziv/turtle-soup/sessions', { body: start }, ({ user, body }) =>
    once(user, body.requestId, () => {
      if (sessionsOf(user).some(({ status }) => status === 'ACTIVE')) throw refuse(409, '还有一局汤没有喝完')
      // Without a key the first riddle is played. A key that matches no riddle leaves soup
      // undefined and is refused below, before the user pays.
      const soup = body.puzzleKey ? SOUPS.find(({ key }) => key === body.puzzleKey) : SOUPS[0]
      if (!soup) throw refuse(409, '这份汤面已经下架')
      const host = state.phone.friendOf(user.id, body.modelId)
      payForGame(user, 'turtleSoup', body.maxAcceptedCost)
      growCloser(host, '游戏', 20, now())
      const session: Session = { id: `t${state.nextId()}`, user, host, soup, status: 'ACTIVE', turns: [] }
      sessions.push(session)
      return describe(session)
    }),
  )
  get('/deziv/turtle-soup/sessions/:id', ({ user, params }) => describe(findSession(user, params.id)))

  const at = (action: string) => `/deziv/turtle-soup/sessions/:id/${action}`
  const words = { content: 'text', requestId: 'text' } as const
  post(at('questions'), { body: words }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findActive(user, params.id)
      // The first pattern that matches decides, so the order of the answers matters when a
      // question contains the words of several. A question that matches none still uses up one of
      // the 20.
      const [, verdict, agentContent] = session.soup.answers.find(([key]) => key.test(body.content)) ?? [
        undefined,
        'IRRELEVANT',
        '无关。换一个角度再问问看。',
      ]
      addTurn(session, 'QUESTION', { userContent: body.content, verdict, agentContent })
      return describe(session)
    }),
  )

  post(at('hints'), { body: { requestId: 'text' } }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findActive(user, params.id)
      // The hints given so far are counted before the new turn is added, so the first request
      // reads index 0 and the second index 1. A fourth request is refused inside addTurn.
      addTurn(session, 'HINT', { agentContent: session.soup.hints[countTurns(session, 'HINT')] ?? '' })
      return describe(session)
    }),
  )

  post(at('solutions'), { body: words }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const session = findActive(user, params.id)
      const { points } = session.soup
      // Counts how many points of the truth the text mentions. All of them solve the riddle, and
      // some of them give PARTIAL.
      const named = points.filter((point) => point.test(body.content)).length
      const isSolved = named === points.length
      addTurn(session, 'SOLUTION', {
        userContent: body.content,
        verdict: isSolved ? 'SOLVED' : named > 0 ? 'PARTIAL' : 'NO',
        agentContent: isSolved
          ? '（轻轻鼓掌）就是这样，一处都没有漏。'
          : named > 0
            ? '还有一段经过没有接上。'
            : '不是这样，真相在别处。',
      })
      // Keeps the best attempt. With three points, naming two gives 67, and a later attempt that
      // names only one (33) leaves the score at 67.
      session.score = Math.max(session.score ?? 0, Math.round((named / points.length) * 100))
      const hints = countTurns(session, 'HINT')
      if (isSolved) {
        finish(session, 'SOLVED')
        session.summary = hints
          ? `用了 ${hints} 条提示，最后是你自己把它们连起来的。`
          : '一条提示也没有用，全是你自己想到的。'
      } else if (countTurns(session, 'SOLUTION') === LIMITS.SOLUTION) {
        finish(session, 'FAILED')
        // A score of 0 means that none of the three attempts named a single point, which selects
        // the second text.
        session.summary = session.score
          ? '真相你已经说中了一部分，只差把它们连起来。'
          : '三次都猜在了别处，多问几句再猜会容易些。'
      }
      return describe(session)
    }),
  )

  post(at('abandon'), ({ user, params }) => {
    // A repeated request is refused with 409 here, because the first one has already ended the
    // game.
    const session = findActive(user, params.id)
    finish(session, 'ABANDONED')
    return describe(session)
  })
}
