import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { rememberDeed } from '../../shared/deeds'
import { describeFriend } from '../../shared/describeFriend'
import { type Board, chooseCell, emptyBoard, findFive, indexOf, isOnBoard } from '../../shared/play/gomokuBoard'
import type { Occasion } from '../../words/answers'
import { growCloser } from '../../world/intimacy'
import type { Agent, Person } from '../../world/records'

interface Line {
  id: string
  speakerType: 'AGENT' | 'USER'
  triggerType: string
  content: string
  /** Until then the text is still being written. */
  readyAt: number
  hasFailed: boolean
  createdAt: number
}

interface Match {
  id: string
  user: Person
  agent: Agent
  status: string
  /** When the agent answers the invitation, and whether it declines. */
  answersAt: number
  declines: boolean
  userStone: number
  board: Board
  moves: { stone: number; row: number; col: number }[]
  winLine: (readonly [number, number])[]
  version: number
  undoCount: number
  hintCount: number
  /** The board for which the last hint was given. */
  hintedBoard?: string
  thinkMillis: number
  lines: Line[]
}

const PRICE = 100
const NIGHT = 8 * 3_600_000
/** How long an agent thinks about an invitation, in milliseconds. */
const INVITATION = 1200
const STYLES = ['BALANCED', 'AGGRESSIVE', 'DEFENSIVE', 'TRICKY']
const CLOSING: Record<string, Occasion> = { USER_WIN: 'loses', AGENT_WIN: 'wins', DRAW: 'draws', USER_RESIGN: 'isLeft' }

/** Five in a row against friends on the phone. A message that begins with "#失败" gets no answer. */
export default function addGomoku({ get, post, state, now }: Service) {
  const matches: Match[] = []
  const once = answerOnce()
  const speech = agentWords({ state, now })

  const addLine = (match: Match, triggerType: string, content: string, writing = 1500, hasFailed = false) =>
    match.lines.push({
      id: state.nextId(),
      speakerType: triggerType === 'USER_CHAT' ? 'USER' : 'AGENT',
      triggerType,
      content,
      readyAt: now() + writing,
      hasFailed,
      createdAt: now(),
    })

  const say = ({ user, agent, lines }: Match, more: Parameters<typeof speech.say>[3]) => {
    const talk = lines.map(({ speakerType, content }) => ({ from: speakerType.toLowerCase(), text: content }))
    return speech.say(user, agent, talk, more)
  }

  const isOpen = ({ status }: Match) => status === 'INVITED' || status === 'ACTIVE'
  const matchesOf = (user: Person) => matches.filter((match) => match.user === user)

  /** Answers the invitation if it is time for that. */
  function settle(match: Match): Match {
    if (match.status !== 'INVITED' || now() < match.answersAt) return match
    match.status = match.declines ? 'DECLINED' : 'ACTIVE'
    match.version++
    const friend = state.phone.friendsOf(match.user.id).find(({ agent }) => agent === match.agent)
    if (friend && !match.declines) growCloser(friend, '游戏', 20, now())
    addLine(match, 'INVITATION', say(match, { occasion: match.declines ? 'declines' : 'accepts' }), 0)
    return match
  }
  function findMatch(user: Person, id = ''): Match {
    const match = matchesOf(user).find((one) => one.id === id)
    if (!match) throw refuse(404, '棋局不存在')
    return settle(match)
  }
  function findActive(user: Person, id = ''): Match {
    const match = findMatch(user, id)
    if (match.status !== 'ACTIVE') throw refuse(409, '这局已经结束了')
    return match
  }

  function open(user: Person, agent: Agent, userStone: number, wait: number): Match {
    const last = matchesOf(user).find((match) => match.agent === agent && isOpen(settle(match)))
    if (last) return last
    const match: Match = {
      id: `m${state.nextId()}`,
      user,
      agent,
      status: wait > 0 ? 'INVITED' : 'ACTIVE',
      answersAt: now() + wait,
      // every fifth invitation is declined, and the agent then declines until the next day
      declines:
        matchesOf(user).length % 5 === 4 ||
        matchesOf(user).some((one) => one.agent === agent && one.declines && now() - one.answersAt < NIGHT),
      userStone,
      board: emptyBoard(),
      moves: [],
      winLine: [],
      version: 1,
      undoCount: 0,
      hintCount: 0,
      thinkMillis: 0,
      lines: [],
    }
    matches.push(match)
    if (userStone === 2) place(match, 1, chooseCell(match.board, 1))
    return match
  }

  const turnOf = ({ moves }: Match) => (moves.length % 2) + 1

  function finish(match: Match, status: string, trigger: string) {
    match.status = status
    const hasWon = status === 'DRAW' ? undefined : status === 'USER_WON'
    rememberDeed(state, match.user.id, match.agent.id, { kind: 'game', name: '五子棋', hasWon, at: now() })
    addLine(match, trigger, say(match, { occasion: CLOSING[trigger] }))
  }
  function place(match: Match, stone: number, [row, col]: readonly [number, number]) {
    match.board[indexOf([row, col])] = stone
    match.moves.push({ stone, row, col })
    match.winLine = findFive(match.board, [row, col]) as [number, number][]
    const isUsers = stone === match.userStone
    if (match.winLine.length > 0) finish(match, isUsers ? 'USER_WON' : 'AGENT_WON', isUsers ? 'USER_WIN' : 'AGENT_WIN')
    else if (!match.board.includes(0)) finish(match, 'DRAW', 'DRAW')
  }

  function describe(match: Match) {
    const { user, agent, lines, moves } = match
    const isWriting = ({ readyAt }: Line) => now() < readyAt
    const last = moves.at(-1)
    return {
      id: match.id,
      modelId: agent.id,
      agentName: state.phone.nameFor(user.id, agent),
      agentAvatarUrl: agent.avatarUrl,
      userName: user.name,
      userAvatarUrl: user.avatarUrl,
      status: match.status,
      userStone: match.userStone,
      currentTurn: turnOf(match),
      board: [...match.board],
      moveCount: moves.length,
      lastRow: last?.row,
      lastCol: last?.col,
      playStyle: STYLES[Number(agent.id) % STYLES.length],
      version: match.version,
      undoCount: match.undoCount,
      hintCount: match.hintCount,
      thinkMillis: match.thinkMillis,
      winLine: match.winLine,
      interactionPending: lines.some(isWriting),
      dialogues: lines.map((line) => ({
        id: line.id,
        speakerType: line.speakerType,
        triggerType: line.triggerType,
        content: isWriting(line) ? undefined : line.content,
        status: isWriting(line) ? 'PENDING' : line.hasFailed ? 'FAILED' : 'READY',
        createTime: writeChinaTime(line.createdAt),
      })),
    }
  }

  get('/deziv/gomoku/home', ({ user }) => {
    const played = matchesOf(user).map(settle).reverse()
    const count = (agentId: string, ...statuses: string[]) =>
      played.filter(({ agent, status }) => agent.id === agentId && statuses.includes(status)).length
    return {
      friends: state.phone.friendsOf(user.id).map((friend) => ({
        ...describeFriend(friend),
        userWins: count(friend.agent.id, 'USER_WON'),
        agentWins: count(friend.agent.id, 'AGENT_WON', 'USER_RESIGNED'),
        draws: count(friend.agent.id, 'DRAW'),
      })),
      recentMatches: played.slice(0, 12).map((match) => {
        const { id, modelId, agentName, agentAvatarUrl, status, moveCount } = describe(match)
        return { id, modelId, agentName, agentAvatarUrl, status, moveCount }
      }),
    }
  })

  post('/deziv/gomoku/matches', { body: { modelId: 'id' } }, ({ user, body }) => {
    const { agent } = state.phone.friendOf(user.id, body.modelId)
    return describe(open(user, agent, 1, INVITATION))
  })
  get('/deziv/gomoku/matches/:id', ({ user, params }) => describe(findMatch(user, params.id)))

  const move = { row: 'int', col: 'int', clientMoveId: 'text' } as const
  post('/deziv/gomoku/matches/:id/moves', { body: move }, ({ user, params, body: { row, col, clientMoveId } }) =>
    once(user, clientMoveId, () => {
      const match = findActive(user, params.id)
      if (turnOf(match) !== match.userStone) throw refuse(409, '还没有轮到你')
      if (!isOnBoard([row, col]) || match.board[indexOf([row, col])] !== 0) throw refuse(409, '这里不能落子')
      match.version++
      match.thinkMillis = 700 + ((match.moves.length * 370) % 1100)
      place(match, match.userStone, [row, col])
      const stone = 3 - match.userStone
      if (match.status === 'ACTIVE') place(match, stone, chooseCell(match.board, stone))
      return describe(match)
    }),
  )

  const words = { content: 'text', requestId: 'text' } as const
  post('/deziv/gomoku/matches/:id/chat', { body: words }, ({ user, params, body: { content, requestId } }) =>
    once(user, requestId, () => {
      const match = findActive(user, params.id)
      user.purse.pay('energy', 1, '五子棋文字回复')
      match.version++
      const answer = say(match, { heard: content, form: 'game' })
      addLine(match, 'USER_CHAT', content, 0)
      const hasFailed = content.startsWith('#失败')
      addLine(match, 'CHAT', hasFailed ? '' : answer, 2000, hasFailed)
      return describe(match)
    }),
  )

  const paid = { body: { requestId: 'text' } } as const
  post('/deziv/gomoku/matches/:id/hint', paid, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const match = findActive(user, params.id)
      const board = match.board.join('')
      // the same board gives the same hint, without a new payment
      if (board !== match.hintedBoard) {
        if (match.hintCount > 0) user.purse.pay('energy', PRICE, '五子棋提示')
        match.hintCount++
        match.hintedBoard = board
      }
      const [row, col] = chooseCell(match.board, match.userStone)
      return { row, col, message: '如果是我，会下在这里。', hintCount: match.hintCount, nextCost: PRICE }
    }),
  )

  post('/deziv/gomoku/matches/:id/undo', paid, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const match = findActive(user, params.id)
      const at = match.moves.findLastIndex(({ stone }) => stone === match.userStone)
      if (at < 0) throw refuse(409, '还没有可以悔的棋')
      if (match.undoCount > 0) user.purse.pay('energy', PRICE, '五子棋悔棋')
      for (const { row, col } of match.moves.splice(at)) match.board[indexOf([row, col])] = 0
      match.undoCount++
      match.version++
      return describe(match)
    }),
  )

  post('/deziv/gomoku/matches/:id/resign', ({ user, params }) => {
    const match = findActive(user, params.id)
    finish(match, 'USER_RESIGNED', 'USER_RESIGN')
    match.version++
    return describe(match)
  })

  post('/deziv/gomoku/matches/:id/rematch', ({ user, params }) => {
    const { agent, userStone, status } = findMatch(user, params.id)
    state.phone.friendOf(user.id, agent.id)
    // an agent that has declined is invited again
    return describe(status === 'DECLINED' ? open(user, agent, 1, INVITATION) : open(user, agent, 3 - userStone, 0))
  })

  get('/deziv/gomoku/matches/:id/replay', ({ user, params }) => {
    const match = findMatch(user, params.id)
    const { agentName, agentAvatarUrl, userName, status, userStone, winLine, dialogues } = describe(match)
    const moves = match.moves.map((one, index) => ({ ...one, moveNumber: index + 1 }))
    return { matchId: match.id, agentName, agentAvatarUrl, userName, status, userStone, winLine, dialogues, moves }
  })
}
