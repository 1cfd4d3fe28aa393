import { readText } from '@/core/json'
import type { Service } from '../../server'
import { speakerOf } from '../../words/speaker'
import type { Person } from '../../world/records'
import { BAG_MENTION, LIVE_COMMENTS, talkOf } from '../../world/sampleLive'
import { agentWords } from '../agentWords'
import { GIFTS, type GiftKind } from '../giftCatalogue'
import { describeSender, describeViewer, type LiveRoom, type LuckyBag, tellRoom } from '../liveRooms'

const SECOND = 1000
/** In copper coins. Gifts from this price on fill the screen. */
const BIG_GIFT = 188

/** In a user's room, the streamer says something after so many quiet seconds, and the author pays for it. */
const WARM_UP = 40
/** What the author pays for each of these texts, in energy. */
const SEGMENT_COST = 3

/** Simulates what happens in live rooms while somebody watches, and how they react to viewers. */
export function liveShow({ state, now, faults }: Pick<Service, 'state' | 'now' | 'faults'>) {
  /** Simulated viewers. They have no phone number, so nobody can sign in as them. */
  const extras = [...state.people.values()].filter(({ phone }) => !phone).slice(0, 9)
  const extra = (place: number) => extras[place % extras.length] as Person
  const words = agentWords({ state, now })
  const timers = new WeakMap<LiveRoom, ReturnType<typeof setInterval>>()

  /** Only sample rooms have simulated viewers. Nobody knows the rooms of users yet. */
  const isKnown = ({ agent }: LiveRoom) => agent.portrait !== undefined
  const audienceOf = (room: LiveRoom) => new Set([...room.visitors, ...(isKnown(room) ? extras : [])])
  const onlineIn = (room: LiveRoom) => audienceOf(room).size

  /** Whether viewers are there who haven't written anything for a while. The author doesn't count. */
  const needsWarmUp = ({ agent, visitors, commentedAt }: LiveRoom) =>
    agent.form?.auto_warmup !== false &&
    now() - commentedAt >= WARM_UP * SECOND &&
    [...visitors].some(({ id }) => id !== agent.authorId)

  function speak(room: LiveRoom, content?: string) {
    const { agent } = room
    const own = isKnown(room) ? [] : speakerOf(agent).life
    // without comments, the streamer must not talk about them
    const talk = [...own, ...talkOf(agent.name)].filter((line) => room.comments.length > 0 || !line.includes('弹幕'))
    const reply = {
      id: state.nextId(),
      content: content ?? talk[room.spoken++ % talk.length],
      sender_name: agent.name,
      sender_avatar: agent.avatarUrl,
    }
    tellRoom(room, () => ({ type: 'live_ai_reply', reply }))
  }

  /** Says the command that viewers need to join the lucky bag. */
  function sayCommand(room: LiveRoom) {
    if (room.bag?.command) speak(room, `听好了，口令是「${room.bag.command}」，把它输进去就能领。`)
  }

  /** Returns false if the author can't pay. Then the streamer rests. Texts in sample rooms are free. */
  function payFor(room: LiveRoom, what: string): boolean {
    const { agent } = room
    if (isKnown(room)) return true
    const purse = state.people.get(agent.authorId)?.purse
    if (!purse || purse.energy < SEGMENT_COST) {
      tellRoom(room, () => ({ type: 'live_streamer_rest' }))
      return false
    }
    purse.pay('energy', SEGMENT_COST, `「${agent.name}」直播间${what}`)
    return true
  }

  function comment(room: LiveRoom, person: Person, content: string) {
    const said = { id: state.nextId(), content, kind: 'VIEWER' }
    const barrageFor = (viewer: Person) => ({ ...said, ...describeSender(room, person, viewer) })
    // kept as other people see it, so that anonymous viewers stay anonymous for those who come later
    room.comments.push(barrageFor(extra(0)))
    if (room.comments.length > 60) room.comments.shift()
    room.speakers.add(person)
    room.commentedAt = now()
    tellRoom(room, (viewer) => ({ type: 'live_barrage', barrage: barrageFor(viewer) }))
    return barrageFor(person)
  }

  function give(room: LiveRoom, person: Person, { key, name, price }: GiftKind, count: number) {
    const isAnonymous = room.anonymous.has(person)
    const giver = room.givers.find((one) => one.person === person && one.isAnonymous === isAnonymous)
    if (giver) giver.coins += price * count
    else room.givers.push({ person, isAnonymous, coins: price * count })
    const gift = { gift_code: key, gift_name: name, gift_asset_key: key, count, big: price * count >= BIG_GIFT }
    tellRoom(room, (viewer) => ({ type: 'live_gift', gift: { ...gift, ...describeSender(room, person, viewer) } }))
  }

  const describeBag = (bag: LuckyBag) => ({
    id: bag.id,
    total_coins: bag.coins,
    winners_count: bag.places,
    joined_count: bag.joined.size,
    condition_type: bag.condition,
    condition_text: bag.conditionText,
    command_required: bag.command !== undefined,
    source: bag.source,
    seconds_left: Math.max(0, Math.ceil((bag.drawAt - now()) / SECOND)),
  })

  function join(room: LiveRoom, bag: LuckyBag, person: Person) {
    bag.joined.add(person)
    const joined = { bag_id: bag.id, count: bag.joined.size }
    tellRoom(room, () => ({ type: 'live_lucky_bag_joined', bag: joined }))
    return joined
  }

  function draw(room: LiveRoom, bag: LuckyBag) {
    if (room.bag !== bag) return
    room.bag = undefined
    const share = Math.floor(bag.coins / bag.places)
    const winners = [...bag.joined].slice(0, bag.places)
    for (const winner of winners) winner.purse.book('copper', share, '福袋中奖')
    room.pool += bag.coins - share * winners.length
    // a fault on this path loses the message, like a bad connection
    if (faults.take('GET', `/ws/live/${room.agent.id}/drawn`)) return
    tellRoom(room, (viewer) => ({
      type: 'live_lucky_bag_drawn',
      bag: {
        bag_id: bag.id,
        winners: winners.map((winner) => ({ ...describeViewer(room, winner, viewer), coins: share })),
        refunded: winners.length === 0,
        total_coins: bag.coins,
        share,
      },
    }))
  }

  /** Opens a lucky bag with coins from the pool. */
  function openBag(room: LiveRoom, bag: Omit<LuckyBag, 'id' | 'drawAt' | 'joined'>, seconds: number) {
    room.pool -= bag.coins
    const opened: LuckyBag = { ...bag, id: state.nextId(), drawAt: now() + seconds * SECOND, joined: new Set() }
    room.bag = opened
    tellRoom(room, () => ({ type: 'live_lucky_bag_open', bag: describeBag(opened) }))
    sayCommand(room)
    setTimeout(() => draw(room, opened), seconds * SECOND).unref()
    return describeBag(opened)
  }

  function dropOwnBag(room: LiveRoom) {
    const bag = { coins: 60, places: 3, condition: 'ANY', conditionText: '点一下就能参与', source: 'AI' } as const
    speak(room, BAG_MENTION)
    openBag(room, bag, 45)
  }

  function goOn(room: LiveRoom, second: number) {
    const isTime = (every: number, first: number) => second % every === first
    // repeated for viewers who came later
    if (isTime(12, 5)) sayCommand(room)
    if (!isKnown(room)) {
      if (second === 2) speak(room, room.agent.greeting)
      if (isTime(WARM_UP, WARM_UP - 1) && needsWarmUp(room) && payFor(room, '暖场')) speak(room)
      return
    }
    if (isTime(11, 2)) speak(room)
    if (isTime(5, 4)) comment(room, extra(second), LIVE_COMMENTS[((second / 5) % LIVE_COMMENTS.length) | 0] ?? '')
    // viewers who have already written something can't enter now
    if (isTime(19, 7) && !room.speakers.has(extra(second)))
      tellRoom(room, () => ({ type: 'live_join', user_id: extra(second).id, name: extra(second).name }))
    if (isTime(31, 13)) give(room, extra(second), GIFTS[second % 3] ?? GIFTS[0], 1)
    if (isTime(180, 20) && !room.bag && room.pool >= 60 && room.agent.name === '深夜小馆') dropOwnBag(room)
    if (room.bag && isTime(9, 8) && room.bag.joined.size < 2) join(room, room.bag, extra(second))
  }

  return {
    audienceOf,
    onlineIn,
    speak,
    comment,
    give,
    describeBag,
    join,
    openBag,
    /** Runs until the last viewer has left. */
    begin(room: LiveRoom) {
      let second = 0
      clearInterval(timers.get(room))
      const timer = setInterval(() => {
        if (room.lines.size === 0) clearInterval(timer)
        else goOn(room, second++)
      }, SECOND)
      timer.unref()
      timers.set(room, timer)
    },
    /** The streamer answers a viewer's question. The viewer pays for the answer. */
    answer(room: LiveRoom, person: Person, content: string, cost: number) {
      if (!/[?？]$/.test(readText(content)) || person.purse.energy < cost) return
      const reply = () => {
        if (person.purse.energy < cost) return
        person.purse.pay('energy', cost, `「${room.agent.name}」直播间翻牌`)
        // "阿守，你爱喝什么？" begins with the streamer's name
        const [, called = '', rest = content] = /^([^，,]{1,8})[，,](.+)$/.exec(content) ?? []
        const heard = room.agent.name.includes(called) ? rest : content
        speak(room, `“${content}”——${words.say(person, room.agent, [], { heard })}`)
      }
      setTimeout(reply, 2 * SECOND).unref()
    },
    /** Thanks a viewer for a gift or a like. Anonymous viewers aren't named. */
    thank(room: LiveRoom, person: Person, what: string) {
      const name = room.anonymous.has(person) ? '这位匿名观众' : person.name
      const thanks = () => payFor(room, '感谢观众') && speak(room, `谢谢${name}${what}！`)
      setTimeout(thanks, 2 * SECOND).unref()
    },
  }
}
