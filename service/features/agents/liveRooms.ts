/*
 * Runs the routes and the socket of the live rooms. Each request turns an id into a room through
 * findRoom or, for the author's actions, findOwnRoom; the handler checks the rules and changes the
 * room, and show plays the streamer's part. Changes reach the audience through tellRoom. Comments,
 * gifts and refills pass through one shared answerOnce, keyed by the user and the request id.
 */
import { asJsonObject, type JsonObject, parseJson, readText } from '@/core/json'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { liveShow } from '../../shared/agents/liveShow'
import { answerOnce } from '../../shared/answerOnce'
import { GIFTS } from '../../shared/giftCatalogue'
import { describeViewer, type LiveRoom, liveRoomOf, tellRoom } from '../../shared/liveRooms'
import type { Person } from '../../world/records'
import { sampleCard } from '../../world/sampleCards'

/**
 * Both shown to clients in describe and charged through show.answer, so the two stay equal.
 */
const REPLY_COST = 2
const CONDITIONS: Record<string, string> = {
  ANY: '点一下就能参与',
  DANMU: '发过弹幕就能参与',
  FOLLOW: '关注作者就能参与',
  COMMAND: '输入主播说的口令',
}

/**
 * Live rooms with simulated streamers. This fault loses the message with the winners of the next lucky bag:
 *
 *   curl --json '{"path":"/ws/live/*","times":1}' $at/faults
 */
export default function addLiveRooms(service: Service) {
  const { get, post, socket, state } = service
  const once = answerOnce()
  const show = liveShow(service)

  // An unknown id and an agent of another kind are refused alike.
  const findRoom = (id: string | undefined) => {
    const agent = state.agents.get(id ?? '')
    if (agent?.kind !== 'LIVE') throw refuse(404, '直播间不存在')
    return liveRoomOf(state, agent)
  }
  const findOwnRoom = (id: string | undefined, user: Person) => {
    const room = findRoom(id)
    if (room.agent.authorId !== user.id) throw refuse(403, '只有作者可以这样做')
    return room
  }

  /** Leaves out the streamer's instructions, which only the author may see. */
  function describe(id: string | undefined): JsonObject {
    const room = findRoom(id)
    const { setting, ...card } = { ...(room.agent.form ?? sampleCard(room.agent)) }
    // The card is spread first, so that the room's own ids and counts win over fields of the same
    // name in it.
    return {
      ...card,
      id: room.agent.id,
      model_id: room.agent.id,
      author_id: room.agent.authorId,
      online_count: show.onlineIn(room),
      like_total: room.likes,
      reply_energy_cost: REPLY_COST,
    }
  }
  const tellOnline = (room: ReturnType<typeof findRoom>) =>
    tellRoom(room, () => ({ type: 'live_online', online_count: show.onlineIn(room) }))

  get('/live-card/:id', ({ params }) => describe(params.id))

  const ENTRY = { anonymous: 'bool' } as const
  post('/live-room/:id/enter', { body: ENTRY, query: ENTRY }, ({ user, params, body }) => {
    const room = findRoom(params.id)
    // The author cannot enter anonymously; the wish is ignored.
    const isAnonymous = body.anonymous && room.agent.authorId !== user.id
    // The sets change before the room is told, because the messages are made from the room.
    // Entering again without the flag ends the anonymity.
    room.visitors.add(user)
    if (isAnonymous) room.anonymous.add(user)
    else room.anonymous.delete(user)
    tellOnline(room)
    // Made anew for each viewer, since describeViewer takes into account who is looking.
    tellRoom(room, (viewer) => ({ type: 'live_join', ...describeViewer(room, user, viewer) }))
    return {
      room: describe(params.id),
      anonymous: isAnonymous,
      barrages: room.comments.slice(-20),
      lucky_bag: room.bag ? show.describeBag(room.bag) : null,
    }
  })

  post('/live-room/:id/leave', ({ user, params }) => {
    const room = findRoom(params.id)
    // The person stays in the anonymous set until they enter openly.
    room.visitors.delete(user)
    tellOnline(room)
    return {}
  })

  socket('/ws/live/:id', (line, { user, params }) => {
    const room = findRoom(params.id)
    room.lines.set(line, user)
    // Only the line that finds the room empty starts the show. After everyone has gone, the next
    // line starts it again, so begin can run several times for one room.
    if (room.lines.size === 1) show.begin(room)
    line.on('close', () => room.lines.delete(line))
    line.on('message', (text) => {
      if (asJsonObject(parseJson(String(text)))?.type === 'ping') line.send('{"type":"pong"}')
    })
  })

  const COMMENT = { content: 'text', request_id: 'text' } as const
  post('/live-room/:id/barrage', { body: COMMENT }, ({ user, params, body: { content, request_id } }) =>
    once(user, request_id, () => {
      const room = findRoom(params.id)
      const said = show.comment(room, user, content)
      // The sender gets just their own comment back; what answer returns is not part of the reply.
      show.answer(room, user, content, REPLY_COST)
      return said
    }),
  )

  post('/live-room/:id/like', { body: { count: 'int' } }, ({ user, params, body: { count } }) => {
    const room = findRoom(params.id)
    // Has to come before the user joins the likers, as only the first like is thanked for.
    if (describe(params.id).like_reply === true && !room.likers.has(user)) show.thank(room, user, '的点赞')
    room.likers.add(user)
    // One request adds between 0 and 500: 900 counts as 500 and -3 as 0.
    room.likes += Math.min(Math.max(count, 0), 500)
    tellRoom(room, () => ({ type: 'live_like', total: room.likes }))
    return { total: room.likes }
  })

  post('/live-room/:id/tick', ({ user, params }) => {
    show.speak(findOwnRoom(params.id, user))
    return {}
  })

  // toSorted makes a copy, so the room's own list keeps its order.
  const giversOf = ({ givers }: LiveRoom) => givers.toSorted((one, other) => other.coins - one.coins)
  get('/live-room/:id/ranking', { query: { limit: 'int' } }, ({ user, params, query }) => {
    const room = findRoom(params.id)
    return giversOf(room)
      .slice(0, query.limit)
      .map(({ person, isAnonymous, coins }) => ({ ...describeViewer(room, person, user, isAnonymous), coins }))
  })

  get('/live-room/:id/viewers', { query: { limit: 'int' } }, ({ user, params, query }) => {
    const room = findRoom(params.id)
    const givers = giversOf(room)
    const viewers = [...show.audienceOf(room)].slice(0, query.limit).map((person) => {
      const isAnonymous = room.anonymous.has(person)
      // Open and anonymous gifts are separate entries, and only the one that fits the person's
      // present state gives a rank. Who gave openly and now watches anonymously gets null, unless
      // they also gave anonymously.
      const place = givers.findIndex((giver) => giver.person === person && giver.isAnonymous === isAnonymous)
      return {
        ...describeViewer(room, person, user),
        rank: place < 0 ? null : place + 1,
        is_author: person.id === room.agent.authorId,
      }
    })
    return { online_count: show.onlineIn(room), viewers }
  })

  const GIFT = { gift_code: 'text', count: 'int', request_id: 'text' } as const
  post('/live-room/:id/gift', { body: GIFT }, ({ user, params, body: { gift_code, count, request_id } }) => {
    const room = findRoom(params.id)
    return once(user, request_id, () => {
      const kind = GIFTS.find(({ key }) => key === gift_code)
      // All refusals stand before the payment, so a gift that is turned down costs nothing.
      if (!kind || count < 1) throw refuse(404, '礼物已下架')
      if (describe(params.id).accept_gifts === false) throw refuse(400, '主播关闭了礼物')
      // Paying comes before the author's share and the show: if it throws, nobody is credited or
      // thanked.
      user.purse.pay('copper', kind.price * count, `直播间送礼「${kind.name}」×${count}`)
      // The giver pays in copper, the author receives energy. The share is rounded down: three
      // gifts at 9 make 27, of which 16 are booked. If the author is not found, the gift is still
      // shown but nothing is booked.
      const share = Math.floor(kind.price * count * 0.6)
      state.people.get(room.agent.authorId)?.purse.book('energy', share, `直播间收到「${kind.name}」`)
      show.give(room, user, kind, count)
      show.thank(room, user, `送的${kind.name}`)
      return { remaining_coins: user.purse.copper }
    })
  })

  get('/live-room/:id/lucky-bag/active', ({ params }) => {
    const { bag } = findRoom(params.id)
    return bag ? show.describeBag(bag) : {}
  })

  post('/live-room/:id/lucky-bag/:bagId/join', { body: { command: 'text?' } }, ({ user, params, body }) => {
    const room = findRoom(params.id)
    const { bag } = room
    // The id is compared too, so a late click on an old bag does not join the new one.
    if (!bag || bag.id !== params.bagId) throw refuse(400, '这个福袋已经开奖了')
    if (room.agent.authorId === user.id) throw refuse(400, '作者不能领自己直播间的福袋')
    if (bag.condition === 'DANMU' && !room.speakers.has(user)) throw refuse(400, '先发一条弹幕再来抢')
    if (bag.condition === 'FOLLOW' && !user.follows.has(room.agent.authorId)) throw refuse(400, '先关注作者再来抢')
    // Only bags opened with the COMMAND condition carry a command; see the send route.
    if (bag.command && readText(body.command) !== bag.command) throw refuse(400, '口令不对，再听听主播怎么说')
    return show.join(room, bag, user)
  })

  const BAG = { coins: 'int', winners: 'int', condition_type: 'text', command: 'text?', duration_sec: 'int' } as const
  post('/live-room/:id/lucky-bag/send', { body: BAG }, ({ user, params, body }) => {
    const room = findOwnRoom(params.id, user)
    const { coins, winners: places, condition_type: condition, command } = body
    if (room.bag) throw refuse(400, '上一个福袋还没开奖')
    // With no more places than coins, there is at least one coin for each winner.
    if (coins < 1 || places < 1 || places > coins) throw refuse(400, '福袋金额不够分')
    if (room.pool < coins) throw refuse(400, '福袋池余额不足')
    const conditionText = CONDITIONS[condition] ?? ''
    // The duration is kept between 1 and 600: 0 becomes 1, and 900 becomes 600.
    return show.openBag(
      room,
      {
        coins,
        places,
        condition,
        conditionText,
        command: condition === 'COMMAND' ? command : undefined,
        source: 'AUTHOR',
      },
      Math.min(Math.max(body.duration_sec, 1), 600),
    )
  })

  const REFILL = { coins: 'int', request_id: 'text' } as const
  post('/live-card/:id/lucky-bag-pool/recharge', { body: REFILL }, ({ user, params, body: { coins, request_id } }) => {
    const room = findOwnRoom(params.id, user)
    if (coins < 1) throw refuse(400, '先填充值金额')
    once(user, request_id, () => {
      // The payment comes first, so a failed one leaves the pool as it was.
      user.purse.pay('copper', coins, '充值福袋池')
      room.pool += coins
    })
    // Read outside the callback, so a repeated request gets the present balances and not those of
    // the first reply.
    return { pool_balance: room.pool, remaining_coins: user.purse.copper }
  })
}
