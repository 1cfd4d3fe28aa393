/*
 * Holds sketches of friends, groups, calls, text messages and friend requests, and writes them
 * through the methods of a `Phone` into the phone of one user. The sketches refer to agents by
 * name and give ages instead of dates; `fillPhone` turns the names into ids and the ages into
 * times before now, so the sample doesn't grow old. Friends are made first, since the calls and
 * text messages get their agents from `friendOf`.
 */
import { transferCard } from './coinTransfers'
import { daysBefore } from './daysBefore'
import type { Phone, PhoneMessage, PhoneOptions } from './phone'

/** A friend of 晚风有信 (20001). The last messages, `lines`, alternate and begin with the user's. */
interface FriendSketch {
  name: string
  remark?: string
  /** How long they have been friends. */
  daysAgo: number
  couple?: { days: number; intimacy: number }
  /** Days in a row on which they talked. */
  sparkDays?: number
  unread?: number
  /** The time since the last message. */
  hoursAgo: number
  lines: string[]
  /** Coins that the friend has sent with the last message and that weren't accepted yet. */
  coins?: number
}

/**
 * Four of these agents also have a chat in `CHATS` of samplePosts.ts, and `daysAgo` is a day or
 * two less than `metDaysAgo` there: 沈砚 was met 97 days ago and became a friend 96 days ago.
 */
const FRIENDS: FriendSketch[] = [
  {
    name: '沈砚',
    daysAgo: 96,
    couple: { days: 40, intimacy: 1260 },
    sparkDays: 12,
    unread: 1,
    hoursAgo: 0.2,
    lines: [
      '下班了，今天好晚。',
      '店里给你留了灯。',
      '路上想喝点热的。',
      '姜茶在炉子上。到巷口跟我说一声，我出来接你。',
    ],
  },
  {
    name: '小满',
    remark: '便利店小满',
    daysAgo: 61,
    sparkDays: 4,
    hoursAgo: 3.4,
    lines: ['阿福还在吗？', '萝卜阿福刚下锅！给你留着，十点前来哦～', '会员日多收我钱了。', '退你，顺便请你一串。'],
    coins: 18,
  },
  {
    name: '陈皮',
    daysAgo: 58,
    sparkDays: 8,
    unread: 2,
    hoursAgo: 6.7,
    lines: ['你今天吃了几个罐头？', '一个。', '柜子里少了三个。', '那是账目问题，不是本喵的问题。'],
  },
  {
    name: '季明川',
    remark: '季老师',
    daysAgo: 33,
    hoursAgo: 30.3,
    lines: ['练完了！只错了两个音。', '三个。第二小节你自己没听出来。'],
  },
  {
    name: '渡鸦七号',
    daysAgo: 20,
    hoursAgo: 52.8,
    lines: ['在飞到哪里了？', '离你十一光年。这条消息我提前发的。'],
  },
  {
    name: '林惊蛰',
    daysAgo: 9,
    sparkDays: 3,
    hoursAgo: 100.6,
    lines: ['案子结了吗？', '结了。请你吃面，别问我今天看了什么。'],
  },
]

/** "我" is the user. */
const GROUPS: {
  name: string
  notice: string
  /**
   * Without the user, whose id `makeGroup` gets separately.
   */
  members: string[]
  daysAgo: number
  hoursAgo: number
  lines: [from: string, text: string][]
}[] = [
  {
    name: '深夜不打烊',
    notice: '谁最后睡，谁关灯。',
    members: ['沈砚', '小满', '陈皮'],
    daysAgo: 30,
    hoursAgo: 1.3,
    lines: [
      ['我', '有人还醒着吗？'],
      ['小满', '在！刚补完货。'],
      ['沈砚', '在看书。'],
      ['陈皮', '本喵是被你们吵醒的。'],
    ],
  },
  {
    name: '三缺一',
    notice: '',
    members: ['季明川', '渡鸦七号'],
    daysAgo: 12,
    hoursAgo: 70.5,
    lines: [
      ['我', '周末打牌吗？'],
      ['渡鸦七号', '我已算出本局胜率，为了友谊，暂不公布。'],
      ['季明川', '输的人弹一首。'],
    ],
  },
]

const REQUESTS: { name: string; words: string; daysAgo: number; refusal?: string }[] = [
  { name: '裴照', words: '大人，借一步说话。', daysAgo: 5, refusal: '诏狱的人，不交朋友。' },
  { name: '楚观澜', words: '想请教一局棋。', daysAgo: 1 },
]

/**
 * A call without `seconds` wasn't answered. Each name must also be in `FRIENDS`, and the same goes
 * for `SMS`.
 */
const CALLS: { name: string; hoursAgo: number; seconds?: number; isIncoming?: boolean }[] = [
  { name: '沈砚', hoursAgo: 0.5, seconds: 605 },
  { name: '陈皮', hoursAgo: 2.3, isIncoming: true },
  { name: '小满', hoursAgo: 25.6, seconds: 48 },
  { name: '季明川', hoursAgo: 75.2, seconds: 1260, isIncoming: true },
  { name: '渡鸦七号', hoursAgo: 24 * 18 + 3.8 },
]

/** The messages alternate and begin with the agent's. */
const SMS: { name: string; hoursAgo: number; lines: string[] }[] = [
  { name: '沈砚', hoursAgo: 0.6, lines: ['伞在门口，给你留着。', '雨好像要停了。', '那就走慢一点，不急。'] },
  {
    name: '小满',
    hoursAgo: 26.3,
    lines: ['【便利店】关东煮第二份半价！', '又是你自己发的吧。', '被发现了……那你来吗？'],
  },
  { name: '渡鸦七号', hoursAgo: 24 * 15 + 2.7, lines: ['本短信由轨道中继转发，可能迟到十一年。'] },
]

const USER = '20001'
const MINUTE = 60_000
const HOUR = 60 * MINUTE

/** Fills the phone of the first sample account. The others begin with an empty one. */
export function fillPhone(phone: Phone, { agents, nextId, now }: PhoneOptions) {
  // Takes the first agent with that name. An unknown name gives an empty id, so a renamed agent
  // has to be renamed in the tables above as well.
  const idOf = (name: string) => [...agents.values()].find((agent) => agent.name === name)?.id ?? ''
  const writeMessages = (hoursAgo: number, lines: [from: string, text: string][]): PhoneMessage[] =>
    lines.map(([from, text], index) => {
      // The last message is exactly `hoursAgo` old and each earlier one two minutes older. Four
      // lines with `hoursAgo` 0.2 are thus 18, 16, 14 and 12 minutes old.
      const createdAt = now() - hoursAgo * HOUR - (lines.length - 1 - index) * 2 * MINUTE
      return { id: nextId(), from: from === '我' ? USER : idOf(from), text, createdAt }
    })

  for (const { name, remark, daysAgo, couple, sparkDays = 0, unread = 0, hoursAgo, lines, coins } of FRIENDS) {
    const friend = phone.befriend(USER, idOf(name), remark)
    friend.since = daysBefore(now(), daysAgo, name)
    if (couple) friend.couple = { since: daysBefore(now(), couple.days, `${name}，在一起`), intimacy: couple.intimacy }
    // The same time as that of the last message below, so that the spark and the conversation
    // agree.
    friend.spark = { days: sparkDays, lastAt: now() - hoursAgo * HOUR }
    friend.messages = writeMessages(
      hoursAgo,
      lines.map((text, index) => [index % 2 === 0 ? '我' : name, text]),
    )
    const last = friend.messages.at(-1)
    // The card hangs on the last message and repeats its text: 小满's 18 coins come with
    // “退你，顺便请你一串。”. That message must therefore be the friend's, which takes an even number of
    // lines.
    if (coins && last) last.card = transferCard(nextId(), 'AGENT', coins, last.text)
    friend.unread = unread
  }
  for (const { name, notice, members, daysAgo, hoursAgo, lines } of GROUPS) {
    const group = phone.makeGroup(USER, name, members.map(idOf))
    group.notice = notice
    group.createdAt = daysBefore(now(), daysAgo, name)
    group.messages = writeMessages(hoursAgo, lines)
  }
  for (const { name, hoursAgo, seconds, isIncoming = false } of CALLS) {
    const startedAt = now() - hoursAgo * HOUR
    // Four seconds of ringing. Without `seconds` this stays undefined.
    const answeredAt = seconds && startedAt + 4000
    // 605 seconds of talk end 609 seconds after the start; an unanswered call rings for 30
    // seconds.
    const endedAt = answeredAt ? answeredAt + seconds * 1000 : startedAt + 30_000
    phone.noteCall({
      userId: USER,
      agent: phone.friendOf(USER, idOf(name)).agent,
      isIncoming,
      startedAt,
      answeredAt,
      endedAt,
    })
  }
  for (const { name, hoursAgo, lines } of SMS)
    phone.smsWith(USER, phone.friendOf(USER, idOf(name)).agent).messages = writeMessages(
      hoursAgo,
      lines.map((text, index) => [index % 2 === 0 ? name : '我', text]),
    )
  for (const { name, words, daysAgo, refusal } of REQUESTS) {
    const request = phone.askToBeFriends(USER, idOf(name), words)
    request.createdAt = daysBefore(now(), daysAgo, words)
    // Only 裴照 refuses; the request to 楚观澜 is left without an answer.
    if (refusal) phone.answerRequest(request, refusal)
  }
}
