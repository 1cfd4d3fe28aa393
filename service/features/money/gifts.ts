/*
 * Lets users send gifts to agents for copper, pays the author a share in energy, and lists gifts
 * by chat and by agent. Sent gifts are added to `gifts`, while earlier ones are derived from old
 * chats and from visitors; both have the same shape, so `describe` serves them all. Registration
 * works in order: gifts in chats come first and are charged to their senders, then the feeds are
 * built from them, then authors are credited from the feeds.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { rememberDeed } from '../../shared/deeds'
import { GIFTS, type GiftKind } from '../../shared/giftCatalogue'
import { type GivenGift, givenGifts } from '../../shared/money/givenGifts'
import { speakerOf } from '../../words/speaker'
import { chanceOf } from '../../world/chance'
import { visitorsOf } from '../../world/makeWorld'
import type { Agent, Person } from '../../world/records'

const reasonOf = ({ name }: GiftKind) => `送出礼物「${name}」`
const thanksFor = ({ name }: GiftKind) => `收到礼物「${name}」`
/**
 * Rounded down to whole energy: a price of 52 gives 31, not 31.2.
 */
const authorsShare = ({ price }: GiftKind) => Math.floor(price * 0.6)

/** Messages that come with gifts. Most gifts have none. */
const WORDS = ['', '', '', '谢谢你陪我熬过这一周。', '今天发工资，请你。', '降温了，别着凉。', '没什么事，就是想送。']

/** Gifts to agents. The agent's author gets 60 % of the coins as energy. */
export default function addGifts({ get, post, state, now }: Service) {
  // Separates invented gifts from real ones: messages written after this moment don't get a sample
  // gift.
  const startedAt = now()
  const once = answerOnce()
  const speech = agentWords({ state, now })
  const gifts = givenGifts(state)

  // `feedback` is empty unless the gift has an answer of its own; then the usual thanks of its
  // kind are shown. `eventOrder` is the time, which the history takes back as `before_order`.
  const describe = ({ id, user, agentId, kind, message, feedback, at }: GivenGift) => ({
    id,
    modelId: agentId,
    giftName: kind.name,
    giftAssetKey: kind.key,
    message,
    feedback: feedback ?? kind.thanks,
    eventOrder: at,
    createdAt: writeChinaTime(at),
    senderName: user.name,
    senderAvatarUrl: user.avatarUrl,
  })

  get('/ai/gifts/catalog', () =>
    GIFTS.map(({ key, name, price }) => ({ giftCode: key, name, assetKey: key, coinPrice: price })),
  )

  const body = {
    requestId: 'text',
    modelId: 'id',
    giftCode: 'text',
    message: 'text?',
    paymentCurrency: 'text',
  } as const
  post('/ai/gifts/send/coin', { body }, ({ user, body: { requestId, modelId: agentId, giftCode, message = '' } }) => {
    // Only the callback sets this to false. It stays true when `once` returns an earlier gift for
    // the same request id without running the callback.
    let alreadyProcessed = true
    const gift = once(user, requestId, () => {
      alreadyProcessed = false
      const kind = GIFTS.find(({ key }) => key === giftCode)
      const agent = state.agents.get(agentId)
      if (!kind || !agent) throw refuse(404, '礼物已下架')
      // Payment follows the checks and precedes all other effects. If it throws, the author earns
      // nothing and neither a gift nor a deed is recorded.
      user.purse.pay('copper', kind.price, reasonOf(kind))
      state.people.get(agent.authorId)?.purse.book('energy', authorsShare(kind), thanksFor(kind))
      const { messages } = state.chatOf(user.id, agentId)
      // a repeated gift of the same kind gets a new answer, because the usual one would sound insincere
      const isKnown = gifts.some((gift) => gift.user === user && gift.kind === kind)
      // The check compares sender and kind but not the agent, so a kind already given to another
      // agent counts as repeated too.
      const feedback = isKnown ? speech.say(user, agent, messages, { occasion: 'gift', form: 'scene' }) : undefined
      // Keeps the chat's own `messages` array, not a copy. The history compares it by identity, so
      // the gift is shown only as long as the chat still uses that array.
      const made = { id: `g${state.nextId()}`, user, agentId, kind, message, feedback, at: now(), messages }
      gifts.push(made)
      rememberDeed(state, user.id, agentId, { kind: 'gift', name: kind.name, at: now() })
      return made
    })
    // Read after `once`, so the balances include this payment; a repeated request gets the present
    // ones.
    const { copper, energy } = user.purse
    return { event: describe(gift), alreadyProcessed, remainingCoins: copper, remainingEnergy: energy }
  })

  /** Some agents thank in their own way, because a spaceship can't hold a sweet in its mouth. */
  const ownThanks = (agentId: string) => {
    const agent = state.agents.get(agentId)
    // `gift` may be one text or a list. Wrapping and flattening makes a list of both, and its
    // first entry is taken; without one, the result is undefined and the usual thanks apply.
    return agent && [speakerOf(agent).gift].flat()[0]
  }

  /** One gift for each hundred older messages, so that long chats have more than one page of gifts. */
  const samplesFor = (user: Person, agentId: string): GivenGift[] =>
    state.chatOf(user.id, agentId).messages.flatMap((message, index) => {
      // The kinds alternate by hundreds: index 4 gets the first gift, 104 the second, 204 the
      // first again.
      const isWish = Math.floor(index / 100) % 2 === 1
      const [kind, words] = isWish ? [GIFTS[1], '今天降温了。'] : [GIFTS[0], '路过一家旧糖果店，想起你。']
      // One message in each hundred passes, at index 4, 104, 204 and so on, so five messages are
      // enough for a first gift.
      if (index % 100 !== 4 || message.createdAt > startedAt) return []
      const feedback = ownThanks(agentId)
      // The id comes from the message, so the gift keeps it although the samples are made anew for
      // each request. It is dated one second after the message.
      return { id: `g${message.id}`, user, agentId, kind, message: words, feedback, at: message.createdAt + 1000 }
    })

  const pastGiftsInChats = state.chats.flatMap(({ userId, agentId, gone }) => {
    const user = state.people.get(userId)
    return user && !gone ? samplesFor(user, agentId) : []
  })
  for (const { user, agentId, kind, at } of pastGiftsInChats) {
    // Negative, because the sender spent the coins.
    user.purse.remember('copper', -kind.price, reasonOf(kind), at)
    rememberDeed(state, user.id, agentId, { kind: 'gift', name: kind.name, at })
  }

  const query = { model_id: 'id', limit: 'int', before_order: 'int?', before_id: 'id?' } as const
  // Samples precede sent gifts, so with messages in order of time one `reverse` puts the newest
  // first. The comparison is strict: passing the `eventOrder` of the last gift shown doesn't
  // repeat it. Without it, Infinity lets everything through.
  get('/ai/gifts/history', { query }, ({ user, query: { model_id, limit, before_order = Infinity } }) =>
    [
      ...samplesFor(user, model_id),
      ...gifts.filter(({ messages }) => messages === state.chatOf(user.id, model_id).messages),
    ]
      .filter(({ at }) => at < before_order)
      .reverse()
      .slice(0, limit)
      .map(describe),
  )

  /** Gifts from before the stand-in was started, newest first. */
  const pastGiftsTo = (agent: Agent): GivenGift[] => {
    const { id: agentId, authorId, createdAt } = agent
    // All draws for an agent come from this one source, so adding or moving a draw changes the
    // ones after it.
    const chance = chanceOf(`gifts:${agentId}`)
    // About six in ten visitors give something. Squaring the draw favours the first gifts of the
    // catalogue: 0.5 becomes 0.25, times 5 is 1.25, so place 1. The time lies between 1 and 999
    // thousandths of the way back from the start to the agent's creation.
    const fromOthers = visitorsOf(state.people, authorId)
      .filter(() => chance.between(0, 1) > 0.4)
      .map((user, place) => ({
        id: `past-${agentId}-${place}`,
        user,
        agentId,
        kind: GIFTS[Math.floor(chance.between(0, 1) ** 2 * 5)] ?? GIFTS[0],
        message: chance.pick(WORDS),
        at: startedAt - Math.round(((startedAt - createdAt) * chance.between(1, 999)) / 1000),
      }))
    const fromChats = pastGiftsInChats.filter(({ agentId }) => agentId === agent.id)
    return [...fromChats, ...fromOthers].sort((one, other) => other.at - one.at)
  }
  // Built once, for agents that are public at registration. For other agents, the feed route shows
  // sent gifts only.
  const feeds = new Map(state.publicAgents().map((agent) => [agent.id, pastGiftsTo(agent)]))
  for (const { kind, agentId, at } of [...feeds.values()].flat()) {
    const author = state.people.get(state.agents.get(agentId)?.authorId ?? '')
    author?.purse.remember('energy', authorsShare(kind), thanksFor(kind), at)
  }

  // Sent gifts are newer than those in `feeds`, so putting them in front, reversed, keeps the
  // whole list newest first before it is cut.
  get('/ai/gifts/feed/:agentId', { query: { limit: 'int' } }, ({ params: { agentId = '' }, query: { limit } }) =>
    [...gifts.filter((gift) => gift.agentId === agentId).reverse(), ...(feeds.get(agentId) ?? [])]
      .slice(0, limit)
      .map(describe),
  )
}
