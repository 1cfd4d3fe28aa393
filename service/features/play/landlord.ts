import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { rememberDeed } from '../../shared/deeds'
import { describeFriend } from '../../shared/describeFriend'
import { GAME_PRICES, payForGame } from '../../shared/play/gamePrices'
import { beats, type Combo, choosePlay, isBomb, rankOf, readCombo, shuffleCards } from '../../shared/play/landlordCards'
import { growCloser } from '../../world/intimacy'
import type { Friend } from '../../world/phone'
import type { Agent, Person } from '../../world/records'

const SEATS = ['SEAT_USER', 'SEAT_ONE', 'SEAT_TWO'] as const
type Seat = (typeof SEATS)[number]

interface Match {
  id: string
  user: Person
  friends: readonly Friend[]
  phase: 'BIDDING' | 'PLAYING' | 'FINISHED'
  currentSeat: Seat
  landlord?: Seat
  hands: Record<Seat, number[]>
  bottom: number[]
  /** The cards that the next play must beat. */
  trick?: { seat: Seat; cards: readonly number[]; combo: Combo }
  refusals: number
  deals: number
  bombs: number
  plays: Record<Seat, number>
  actions: object[]
  winner?: Seat
  spring: boolean
  score?: number
  updatedAt: number
}

const BASE_SCORE = 100
const nextOf = (seat: Seat): Seat => SEATS[(SEATS.indexOf(seat) + 1) % SEATS.length] ?? 'SEAT_USER'

/** A card game for the user and two friends on the phone. */
export default function addLandlord({ get, post, state, now }: Service) {
  const matches: Match[] = []
  const once = answerOnce()
  const speech = agentWords({ state, now })
  const matchesOf = (user: Person) => matches.filter((match) => match.user === user)

  function log(match: Match, seat: Seat | '', actionType: string, more: object = {}) {
    match.actions.push({ actionNo: match.actions.length + 1, seat, actionType, ...more })
    match.updatedAt = now()
  }

  function deal(match: Match) {
    const cards = shuffleCards(`${match.id} ${match.deals++}`)
    for (const seat of SEATS) match.hands[seat] = cards.splice(0, 17)
    Object.assign(match, { bottom: cards, refusals: 0 })
  }

  function bid(match: Match, seat: Seat, accept: boolean) {
    const content = seat === 'SEAT_USER' ? '' : accept ? '这个地主，我来当。' : '不叫，你们来。'
    log(match, seat, 'BID', { content })
    if (accept) {
      match.hands[seat].push(...match.bottom)
      Object.assign(match, { landlord: seat, phase: 'PLAYING', currentSeat: seat })
    } else if (++match.refusals === SEATS.length) {
      deal(match)
      log(match, '', 'REDEAL')
      match.currentSeat = 'SEAT_USER'
    } else match.currentSeat = nextOf(seat)
  }

  function settle(match: Match, winner: Seat) {
    const { landlord = winner, plays, bombs } = match
    const farmers = SEATS.filter((seat) => seat !== landlord)
    const hasLandlordWon = winner === landlord
    const isSpring = hasLandlordWon ? farmers.every((seat) => plays[seat] === 0) : plays[landlord] === 1
    const stake = BASE_SCORE * 2 ** bombs * (isSpring ? 2 : 1)
    const isLandlord = landlord === 'SEAT_USER'
    const score = (isLandlord ? 2 * stake : stake) * (isLandlord === hasLandlordWon ? 1 : -1)
    Object.assign(match, { phase: 'FINISHED', winner, spring: isSpring, score })
    for (const { agent } of match.friends)
      rememberDeed(state, match.user.id, agent.id, { kind: 'game', name: '斗地主', hasWon: score > 0, at: now() })
    log(match, winner, 'SETTLE')
  }

  const comment = (match: Match, agent: Agent, hasBeatenUser: boolean) => {
    const said = match.actions.map((action) => ({
      from: agent.id,
      text: 'content' in action ? String(action.content) : '',
    }))
    return speech.say(match.user, agent, said, { occasion: hasBeatenUser ? 'wins' : 'plays' })
  }

  function play(match: Match, seat: Seat, cards: readonly number[]) {
    const { trick, hands } = match
    if (cards.length === 0) {
      if (!trick) throw refuse(409, '轮到你先出牌')
      log(match, seat, 'PASS')
      match.currentSeat = nextOf(seat)
      if (match.currentSeat === trick.seat) match.trick = undefined
      return
    }
    const combo = readCombo(cards)
    const isHeld = new Set(cards).size === cards.length && cards.every((card) => hands[seat].includes(card))
    if (!combo || !isHeld) throw refuse(409, '这样出牌不符合规则')
    if (trick && !beats(combo, trick.combo)) throw refuse(409, '压不过上一手牌')
    hands[seat] = hands[seat].filter((card) => !cards.includes(card))
    match.trick = { seat, cards, combo }
    match.plays[seat]++
    if (isBomb(combo)) match.bombs++
    const hasWon = hands[seat].length === 0
    const isTalking = seat !== 'SEAT_USER' && (hasWon || match.actions.length % 4 === 0)
    const friend = match.friends[SEATS.indexOf(seat) - 1]
    const isOpponent = [seat, 'SEAT_USER'].includes(match.landlord ?? '')
    const content = isTalking && friend ? comment(match, friend.agent, hasWon && isOpponent) : ''
    log(match, seat, 'PLAY', { cards, category: combo.category, content })
    if (hasWon) settle(match, seat)
    else match.currentSeat = nextOf(seat)
  }

  /** Plays for the friends until it is the user's turn. */
  function playFriends(match: Match) {
    while (match.phase !== 'FINISHED' && match.currentSeat !== 'SEAT_USER') {
      const seat = match.currentSeat
      const hand = match.hands[seat]
      if (match.phase === 'BIDDING') {
        const strong = hand.filter((card) => rankOf(card) > 11).length
        bid(match, seat, strong > 2 || match.deals > 1)
        continue
      }
      const { trick, landlord } = match
      const isPartners = trick && trick.seat !== landlord && seat !== landlord
      play(match, seat, isPartners ? [] : choosePlay(hand, trick?.combo))
    }
  }

  function open(user: Person, friends: readonly Friend[]): Match {
    const match: Match = {
      id: `l${state.nextId()}`,
      user,
      friends,
      phase: 'BIDDING',
      currentSeat: matchesOf(user).length % 2 === 0 ? 'SEAT_USER' : 'SEAT_ONE',
      hands: { SEAT_USER: [], SEAT_ONE: [], SEAT_TWO: [] },
      bottom: [],
      refusals: 0,
      deals: 0,
      bombs: 0,
      plays: { SEAT_USER: 0, SEAT_ONE: 0, SEAT_TWO: 0 },
      actions: [],
      spring: false,
      updatedAt: now(),
    }
    deal(match)
    playFriends(match)
    matches.push(match)
    return match
  }

  const nameOf = ({ user, friends }: Match, seat: Seat) => {
    const friend = friends[SEATS.indexOf(seat) - 1]
    const { name, avatarUrl } = friend ? describeFriend(friend) : user
    return { name, avatarUrl }
  }
  const describe = (match: Match) => ({
    id: match.id,
    phase: match.phase,
    currentSeat: match.currentSeat,
    landlordSeat: match.landlord,
    // the other players' cards must not be sent
    myHand: [...match.hands.SEAT_USER].sort((one, other) => other - one),
    seats: SEATS.map((seat) => ({
      seat,
      ...nameOf(match, seat),
      cardCount: match.hands[seat].length,
      landlord: seat === match.landlord,
    })),
    bottom: match.landlord ? [...match.bottom] : [],
    trickCards: match.trick?.cards ?? [],
    trickSeat: match.trick?.seat,
    bombCount: match.bombs,
    baseScore: BASE_SCORE,
    sessionCost: GAME_PRICES.landlord,
    settledScore: match.score,
    winnerSeat: match.winner,
    spring: match.spring,
    actions: [...match.actions],
  })

  const isOpen = ({ phase }: Match) => phase !== 'FINISHED'
  function findOpen(user: Person, id: string, phase: Match['phase']): Match {
    const match = matchesOf(user).find((one) => one.id === id)
    if (!match) throw refuse(404, '牌局不存在')
    if (match.phase !== phase || match.currentSeat !== 'SEAT_USER') throw refuse(409, '还没有轮到你')
    return match
  }
  function begin(user: Person, friends: readonly Friend[], maxAcceptedCost: number) {
    if (matchesOf(user).some(isOpen)) throw refuse(409, '你有一局还没打完')
    payForGame(user, 'landlord', maxAcceptedCost)
    for (const friend of friends) growCloser(friend, '游戏', 20, now())
    return describe(open(user, friends))
  }

  get('/sim/doudizhu/home', ({ user }) => {
    const played = matchesOf(user).reverse()
    const active = played.find(isOpen)
    return {
      friends: state.phone.friendsOf(user.id).map(describeFriend),
      active: active && describe(active),
      recent: played
        .filter((match) => match !== active)
        .map((match) => ({
          id: match.id,
          seatOneName: nameOf(match, 'SEAT_ONE').name,
          seatTwoName: nameOf(match, 'SEAT_TWO').name,
          settledScore: match.score,
          updateTime: writeChinaTime(match.updatedAt).slice(0, 16).replace('T', ' '),
        })),
      sessionCost: GAME_PRICES.landlord,
    }
  })

  const start = { seatOneModelId: 'id', seatTwoModelId: 'id', requestId: 'text', maxAcceptedCost: 'int' } as const
  post('/sim/doudizhu/match', { body: start }, ({ user, body }) =>
    once(user, body.requestId, () => {
      const { seatOneModelId, seatTwoModelId } = body
      if (seatOneModelId === seatTwoModelId) throw refuse(400, '请选择两位不同的对手')
      const friends = [seatOneModelId, seatTwoModelId].map((id) => state.phone.friendOf(user.id, id))
      return begin(user, friends, body.maxAcceptedCost)
    }),
  )
  get('/sim/doudizhu/match', ({ user }) => {
    const match = matchesOf(user).at(-1)
    if (!match) throw refuse(404, '没有进行中的牌局')
    return describe(match)
  })

  post('/sim/doudizhu/bid', { body: { matchId: 'text', accept: 'bool' } }, ({ user, body }) => {
    const match = findOpen(user, body.matchId, 'BIDDING')
    bid(match, 'SEAT_USER', body.accept)
    playFriends(match)
    return describe(match)
  })
  post('/sim/doudizhu/play', { body: { matchId: 'text', cards: 'list' } }, ({ user, body }) => {
    const match = findOpen(user, body.matchId, 'PLAYING')
    play(match, 'SEAT_USER', body.cards.map(Number))
    playFriends(match)
    return describe(match)
  })

  const again = { requestId: 'text', maxAcceptedCost: 'int' } as const
  post('/sim/doudizhu/rematch', { body: again }, ({ user, body }) =>
    once(user, body.requestId, () => {
      const last = matchesOf(user).at(-1)
      if (!last) throw refuse(404, '没有可以重开的牌局')
      const friends = last.friends.map(({ agent }) => state.phone.friendOf(user.id, agent.id))
      return begin(user, friends, body.maxAcceptedCost)
    }),
  )
}
