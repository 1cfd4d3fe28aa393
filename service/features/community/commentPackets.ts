/*
 * Lets an agent's author put copper coins into a packet from which other users draw shares. An
 * agent holds one packet at a time, and that record, with its list of grabs, is the state that the
 * routes share. Sending pays the whole amount from the author's purse, and each grab books a share
 * to the grabber's. Age is checked when a packet is looked at or grabbed, not by a timer, so
 * endOld has to run before the status is read. Closing the comments ends the packet and reports
 * the refund.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { coinsLeftIn, endRedPacket } from '../../shared/redPackets'
import { countSaid } from '../../shared/sharedPast'
import type { Agent, Person, RedPacket } from '../../world/records'

const DAY = 86_400_000

/** Red packets, with which authors hand out coins in the comments. Closing the comments ends them. */
export default function addCommentPackets({ get, post, state, now }: Service) {
  const once = answerOnce()
  // The sample goes to agent 10002, if there is one, with grabs by at most ten people, taken from
  // the third on.
  const sample = state.agents.get('10002')
  if (sample) sample.redPacket = samplePacket([...state.people.keys()].slice(2, 12), now())

  const findAgent = (id: string): Agent => {
    const agent = state.agents.get(id)
    if (!agent) throw refuse(404, '智能体不存在')
    return agent
  }
  // Packets have no index of their own, so the search goes through the agents. A packet that a
  // newer one has replaced is no longer found.
  const findPacket = (id: string) => {
    const agent = [...state.agents.values()].find(({ redPacket }) => redPacket?.id === id)
    if (!agent?.redPacket) throw refuse(404, '红包不存在')
    return { agent, packet: agent.redPacket }
  }
  const endOld = (agent: Agent) => {
    if (agent.redPacket && now() - agent.redPacket.createdAt > DAY) endRedPacket({ state }, agent, 'EXPIRED')
  }

  function describe(agent: Agent, packet: RedPacket, user: Person) {
    const mine = packet.grabs.find(({ userId }) => userId === user.id)
    const chats = countSaid(state, user.id, agent.id)
    // The first reason that applies is the one reported, so the order matters. A finished packet
    // is also not active; if the two status lines changed places, it would be reported as EXPIRED.
    const reasons = [
      [agent.authorId === user.id, 'IS_AUTHOR'],
      [mine !== undefined, 'ALREADY_GRABBED'],
      [packet.status === 'FINISHED', 'FINISHED'],
      [packet.status !== 'ACTIVE', 'EXPIRED'],
      [chats < packet.minChats, 'NOT_ENOUGH_CHAT'],
    ] as const
    const reason = reasons.find(([applies]) => applies)?.[1]
    // The leading 0 covers a packet without grabs, for which Math.max would give -Infinity. Grabs
    // that tie for the highest amount are all marked luckiest, but only once a random packet is
    // finished.
    const most = Math.max(0, ...packet.grabs.map(({ amount }) => amount))
    return {
      id: packet.id,
      model_id: agent.id,
      author_id: agent.authorId,
      total_amount: packet.amount,
      total_count: packet.count,
      remain_count: packet.count - packet.grabs.length,
      mode: packet.mode,
      blessing: packet.blessing,
      status: packet.status,
      grabbed: mine !== undefined,
      my_amount: mine?.amount ?? 0,
      can_grab: reason === undefined,
      blocked_reason: reason ?? null,
      required_chat_count: packet.minChats,
      my_chat_count: chats,
      records: packet.grabs.map(({ userId, amount, at }) => ({
        user_name: state.people.get(userId)?.name,
        avatar_url: state.people.get(userId)?.avatarUrl,
        amount,
        grabbed_at_millis: at,
        luckiest: packet.status === 'FINISHED' && packet.mode === 'RANDOM' && amount === most,
      })),
    }
  }

  get('/comment/red-packet/active', { query: { model_id: 'id' } }, ({ user, query }) => {
    const agent = findAgent(query.model_id)
    endOld(agent)
    return agent.redPacket?.status === 'ACTIVE' ? describe(agent, agent.redPacket, user) : null
  })

  // Unlike the active query, this one also describes packets that have ended.
  get('/comment/red-packet/detail', { query: { packet_id: 'id' } }, ({ user, query }) => {
    const { agent, packet } = findPacket(query.packet_id)
    endOld(agent)
    return describe(agent, packet, user)
  })

  const body = {
    model_id: 'id',
    total_amount: 'int',
    total_count: 'int',
    mode: 'text',
    min_chat_count: 'int',
    blessing: 'text?',
    request_id: 'text',
  } as const
  post('/comment/red-packet/send', { body }, ({ user, body: sent }) => {
    const agent = findAgent(sent.model_id)
    // The checks, the payment and the new packet sit in one callback, so whatever once decides for
    // a request_id holds for all of them together.
    return once(user, sent.request_id, () => {
      if (agent.authorId !== user.id) throw refuse(403, '只有作者可以发红包')
      if (agent.commentsClosed) throw refuse(40350, '作者已关闭评论区')
      if (agent.redPacket?.status === 'ACTIVE') throw refuse(409, '还有红包在进行中')
      // At least one coin for each share is what lets a grab promise every later grabber a coin.
      if (sent.total_count < 1 || sent.total_amount < sent.total_count) throw refuse(400, '每个红包至少 1 铜币')
      user.purse.pay('copper', sent.total_amount, '评论区红包')
      // This takes the place of the agent's former packet and its grabs. Any mode other than EQUAL
      // becomes RANDOM.
      agent.redPacket = {
        id: state.nextId(),
        amount: sent.total_amount,
        count: sent.total_count,
        mode: sent.mode === 'EQUAL' ? 'EQUAL' : 'RANDOM',
        blessing: sent.blessing ?? '',
        minChats: sent.min_chat_count,
        status: 'ACTIVE',
        grabs: [],
        createdAt: now(),
      }
      return describe(agent, agent.redPacket, user)
    })
  })

  post('/comment/red-packet/grab', { query: { packet_id: 'id' } }, ({ user, query }) => {
    const { agent, packet } = findPacket(query.packet_id)
    endOld(agent)
    if (agent.commentsClosed) throw refuse(40350, '作者已关闭评论区')
    // The same description that the client sees decides here, so can_grab and the actual grab
    // follow one rule. An earlier grab is tested first to give it a message of its own.
    const { can_grab, grabbed } = describe(agent, packet, user)
    if (grabbed) throw refuse(409, '你已经抢过啦')
    if (!can_grab) throw refuse(409, '现在还不能抢这个红包')
    const shares = packet.count - packet.grabs.length
    const left = coinsLeftIn(packet)
    // A random share goes up to twice the average of what is left: with 105 coins and 10 shares
    // left, it is drawn from 1 to 21.
    const most = packet.mode === 'EQUAL' ? Math.floor(packet.amount / packet.count) : Math.floor((left / shares) * 2)
    const random = packet.mode === 'EQUAL' ? most : 1 + Math.floor(Math.random() * most)
    // The cap leaves one coin for each later share, and the last share takes the rest. Ten coins
    // in three equal shares give 3, 3 and 4.
    const amount = shares === 1 ? left : Math.max(1, Math.min(random, left - shares + 1))
    packet.grabs.push({ userId: user.id, amount, at: now() })
    // The status must change before the answer is described, or the last grabber would not see who
    // was luckiest.
    if (shares === 1) packet.status = 'FINISHED'
    user.purse.book('copper', amount, '抢到红包')
    return describe(agent, packet, user)
  })

  const describeSettings = (agent: Agent, user: Person) => ({
    model_id: agent.id,
    comments_closed: agent.commentsClosed === true,
    can_manage: agent.authorId === user.id,
  })
  get('/comment/settings', { query: { model_id: 'id' } }, ({ user, query }) =>
    describeSettings(findAgent(query.model_id), user),
  )
  post('/comment/settings', { body: { model_id: 'id', closed: 'bool' } }, ({ user, body: wanted }) => {
    const agent = findAgent(wanted.model_id)
    if (agent.authorId !== user.id) throw refuse(403, '只有作者可以设置')
    // Read before the packet is ended, because the count in the answer is about what was running
    // until now.
    const isRunning = agent.redPacket?.status === 'ACTIVE'
    agent.commentsClosed = wanted.closed
    const refunded = wanted.closed ? endRedPacket({ state }, agent, 'REFUNDED') : 0
    return {
      ...describeSettings(agent, user),
      ended_red_packet_count: wanted.closed && isRunning ? 1 : 0,
      refunded_amount: refunded,
    }
  })
}

/** An active red packet, which exists from the start. */
function samplePacket(people: string[], now: number): RedPacket {
  // The amounts of ten grabs run from 4 to 15 and add up to 95 of the 200 coins. The first lies 56
  // minutes back and the tenth 20, so all of them come after the packet's creation an hour ago.
  const grabs = people.map((userId, place) => ({
    userId,
    amount: 4 + ((place * 7) % 13),
    at: now - (14 - place) * 240_000,
  }))
  const createdAt = now - 3_600_000
  const blessing = '谢谢你们陪她查完第一案。'
  return {
    id: '81001',
    amount: 200,
    count: 20,
    mode: 'RANDOM',
    blessing,
    minChats: 0,
    status: 'ACTIVE',
    grabs,
    createdAt,
  }
}
