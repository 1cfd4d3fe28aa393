import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { rememberDeed } from '../../shared/deeds'
import { describeFriend } from '../../shared/describeFriend'
import { chooseGuess, type Guess, insertTile, shuffleTiles, type Tile } from '../../shared/play/davinciTable'
import { GAME_PRICES, payForGame } from '../../shared/play/gamePrices'
import type { Occasion } from '../../words/answers'
import { growCloser } from '../../world/intimacy'
import type { Friend } from '../../world/phone'
import type { Person } from '../../world/records'

type Side = 'USER' | 'AGENT'

interface Action {
  id: string
  actionNo: number
  actorType: Side | 'SYSTEM'
  actionType: string
  targetTileId?: string
  guessedNumber?: number
  correct?: boolean
  content?: string
  /** Until then the text is still being written. */
  readyAt: number
}

interface Match {
  id: string
  user: Person
  friend: Friend
  status: string
  phase: string
  turn: Side
  roundNo: number
  deck: Tile[]
  hands: Record<Side, Tile[]>
  wrong: Guess[]
  actions: Action[]
}

const DEALT = 4
const CLOSING: Record<string, Occasion> = { USER_WON: 'loses', AGENT_WON: 'wins', USER_RESIGNED: 'isLeft' }
const otherOf = (side: Side): Side => (side === 'USER' ? 'AGENT' : 'USER')

/**
 * A duel with friends on the phone, in which both guess each other's hidden numbers. The agent begins every second
 * match.
 */
export default function addDavinci({ get, post, state, now }: Service) {
  const matches: Match[] = []
  const once = answerOnce()
  const speech = agentWords({ state, now })
  const matchesOf = (user: Person) => matches.filter((match) => match.user === user)

  function log(match: Match, actorType: Action['actorType'], actionType: string, more: Partial<Action> = {}) {
    const actionNo = match.actions.length + 1
    match.actions.push({ id: `${match.id}-${actionNo}`, actionNo, actorType, actionType, readyAt: 0, ...more })
  }
  function say(match: Match, occasion: Occasion = 'plays') {
    const { user, friend, actions } = match
    const said = actions.map(({ content = '' }) => ({ from: friend.agent.id, text: content }))
    const content = speech.say(user, friend.agent, said, { occasion })
    log(match, 'AGENT', 'DIALOGUE', { content, readyAt: now() + 1500 })
  }

  function finish(match: Match, status: string) {
    match.status = status
    rememberDeed(state, match.user.id, match.friend.agent.id, {
      kind: 'game',
      name: '达芬奇密码',
      hasWon: status === 'USER_RESIGNED' ? undefined : status === 'USER_WON',
      at: now(),
    })
    log(match, 'SYSTEM', 'FINISH')
    say(match, CLOSING[status])
  }

  function beginTurn(match: Match, side: Side) {
    match.turn = side
    match.phase = side === 'USER' ? 'USER_GUESS' : 'AGENT_TURN'
    if (side === 'USER') match.roundNo++
    const tile = match.deck.pop()
    if (!tile) return
    tile.pending = true
    insertTile(match.hands[side], tile)
    log(match, side, 'DRAW', { targetTileId: tile.id })
  }

  function reveal(match: Match, side: Side, tile: Tile, correct: boolean) {
    Object.assign(tile, { revealed: true, pending: false })
    log(match, side, 'REVEAL', { targetTileId: tile.id, guessedNumber: tile.number, correct })
    const loser = (['USER', 'AGENT'] as const).find((one) => match.hands[one].every(({ revealed }) => revealed))
    if (loser) finish(match, loser === 'USER' ? 'AGENT_WON' : 'USER_WON')
  }

  function endTurn(match: Match, side: Side) {
    for (const tile of match.hands[side]) tile.pending = false
    if (match.status !== 'ACTIVE') return
    beginTurn(match, otherOf(side))
    if (match.turn === 'AGENT') playAgent(match)
  }

  /**
   * Returns whether the guess was right. If it was wrong, the guesser's new tile is revealed, or an old one if there is
   * none.
   */
  function guess(match: Match, side: Side, { tile, number }: Guess): boolean {
    const correct = tile.number === number
    log(match, side, 'GUESS', { targetTileId: tile.id, guessedNumber: number, correct })
    if (correct) reveal(match, side, tile, true)
    else {
      match.wrong.push({ tile, number })
      const hand = match.hands[side]
      const price = hand.find(({ pending }) => pending) ?? hand.find(({ revealed }) => !revealed)
      if (price) reveal(match, side, price, false)
    }
    return correct
  }

  /** The agent stops after one correct guess, and sometimes says something. */
  function playAgent(match: Match) {
    const { USER, AGENT } = match.hands
    const choice = chooseGuess(USER, AGENT, match.wrong)
    if (choice && guess(match, 'AGENT', choice) && match.status === 'ACTIVE') log(match, 'AGENT', 'STAND')
    endTurn(match, 'AGENT')
    if (match.status === 'ACTIVE' && match.roundNo % 2 === 0) say(match)
  }

  function deal(user: Person, friend: Friend): Match {
    const id = state.nextId()
    const deck = shuffleTiles(Number(id))
    const hands: Match['hands'] = { USER: [], AGENT: [] }
    for (const hand of Object.values(hands)) for (const tile of deck.splice(-DEALT)) insertTile(hand, tile)
    const rest = { status: 'ACTIVE', phase: '', turn: 'USER', roundNo: 0, wrong: [], actions: [] } as const
    const match: Match = { ...rest, wrong: [], actions: [], id: `d${id}`, user, friend, deck, hands }
    log(match, 'SYSTEM', 'START')
    const opener = matchesOf(user).length % 2 === 0 ? 'USER' : 'AGENT'
    matches.push(match)
    beginTurn(match, opener)
    if (opener === 'AGENT') playAgent(match)
    return match
  }

  function findMatch(user: Person, id = ''): Match {
    const match = matchesOf(user).find((one) => one.id === id)
    if (!match) throw refuse(404, '对局不存在')
    return match
  }
  function findActive(user: Person, id = ''): Match {
    const match = findMatch(user, id)
    if (match.status !== 'ACTIVE') throw refuse(409, '这局已经结束了')
    return match
  }

  const summarize = ({ id, friend, status, roundNo }: Match) => {
    const { modelId, name, avatarUrl } = describeFriend(friend)
    return { id, modelId, agentName: name, agentAvatarUrl: avatarUrl, status, roundNo }
  }
  const describe = (match: Match) => ({
    ...summarize(match),
    userName: match.user.name,
    userAvatarUrl: match.user.avatarUrl,
    phase: match.phase,
    currentTurn: match.turn,
    energyCost: GAME_PRICES.davinci,
    remainingDeckCount: match.deck.length,
    userHand: match.hands.USER.map((tile) => ({ ...tile })),
    // the hidden numbers of the agent must not be sent before the end
    agentHand: match.hands.AGENT.map(({ number, ...tile }) =>
      tile.revealed || match.status !== 'ACTIVE' ? { ...tile, number } : tile,
    ),
    actions: match.actions.map(({ readyAt, content, ...action }) =>
      now() < readyAt ? { ...action, status: 'PENDING' } : { ...action, content, status: 'READY' },
    ),
  })

  get('/deziv/davinci/home', ({ user }) => {
    const played = matchesOf(user).reverse()
    const active = played.find(({ status }) => status === 'ACTIVE')
    return {
      friends: state.phone.friendsOf(user.id).map(describeFriend),
      activeMatch: active && summarize(active),
      recentMatches: played.slice(0, 12).map(summarize),
      standardCost: GAME_PRICES.davinci,
    }
  })

  const start = { modelId: 'id', requestId: 'text', maxAcceptedCost: 'int' } as const
  post('/deziv/davinci/matches', { body: start }, ({ user, body }) =>
    once(user, body.requestId, () => {
      if (matchesOf(user).some(({ status }) => status === 'ACTIVE')) throw refuse(409, '还有一局密局没有结束')
      const friend = state.phone.friendOf(user.id, body.modelId)
      payForGame(user, 'davinci', body.maxAcceptedCost)
      growCloser(friend, '游戏', 20, now())
      return describe(deal(user, friend))
    }),
  )
  get('/deziv/davinci/matches/:id', ({ user, params }) => describe(findMatch(user, params.id)))

  const words = { targetTileId: 'text', guessedNumber: 'int', requestId: 'text' } as const
  post('/deziv/davinci/matches/:id/guesses', { body: words }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const match = findActive(user, params.id)
      const tile = match.hands.AGENT.find(({ id, revealed }) => id === body.targetTileId && !revealed)
      if (!tile) throw refuse(409, '这张牌不能猜')
      if (guess(match, 'USER', { tile, number: body.guessedNumber })) match.phase = 'USER_DECIDE'
      else endTurn(match, 'USER')
      return describe(match)
    }),
  )

  post('/deziv/davinci/matches/:id/stand', { body: { requestId: 'text' } }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const match = findActive(user, params.id)
      if (match.phase !== 'USER_DECIDE') throw refuse(409, '现在还不能收手')
      log(match, 'USER', 'STAND')
      endTurn(match, 'USER')
      return describe(match)
    }),
  )

  post('/deziv/davinci/matches/:id/resign', { body: { requestId: 'text' } }, ({ user, params, body }) =>
    once(user, body.requestId, () => {
      const match = findActive(user, params.id)
      finish(match, 'USER_RESIGNED')
      return describe(match)
    }),
  )
}
