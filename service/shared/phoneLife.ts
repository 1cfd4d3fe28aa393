import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../server'
import { answerGrave } from '../words/grave'
import { dropActs, isQuestion, sentencesOf } from '../words/sentences'
import { livesInCity, type Speaker, speakerOf } from '../words/speaker'
import type { Agent, Person } from '../world/records'
import { pastBetween } from './deeds'
import { relativesOf } from './relations'
import { openSpace } from './spaceBoard'

const MINUTE = 60_000
/** Nobody notes down more of what somebody has said. */
const LONGEST = 40

/** What it tells of its days. */
const daysOf = ({ life }: Speaker): string[] => life.map(dropActs).filter((line) => line && !line.includes('{'))

/**
 * All that an agent's phone can tell at a moment, to the person who looks through it: the same as it says in its chats,
 * and nothing that the two haven't had.
 */
export function phoneLife(
  { state: world, now }: Pick<Service, 'state' | 'now'>,
  user: Person,
  agent: Agent,
  at: number,
) {
  const speaker = speakerOf(agent)
  const friend = world.phone.friendsOf(user.id).find((one) => one.agent === agent)
  const isPast = ({ createdAt }: { createdAt: number }) => createdAt < at
  const linesOf = (messages: readonly { from: string; text: string; createdAt: number }[] = []) =>
    messages
      .filter((line) => line.text && isPast(line))
      .map(({ from, text, createdAt }) => ({ isOwn: from !== 'user' && from !== user.id, text, at: createdAt }))
  const written = linesOf(friend?.messages)
  // face to face it also says what it does
  const spoken = linesOf(world.findChat(user.id, agent.id)?.messages).flatMap((line) => {
    const text = line.isOwn ? dropActs(line.text).trim() : line.text
    return text ? { ...line, text } : []
  })
  const said = [...spoken, ...written]
    .sort((one, other) => one.at - other.at)
    .flatMap(({ isOwn, text }) => (isOwn ? [] : text))
  /** With each look it has come to something else. */
  const from = (lines: readonly string[]) => {
    const start = Math.floor(at / MINUTE) % Math.max(1, lines.length)
    return [...lines.slice(start), ...lines.slice(0, start)]
  }
  return {
    at,
    agent,
    isCouple: friend?.couple !== undefined,
    livesInCity: livesInCity(agent),
    /** What the two have written to each other, or else said; the latest last. */
    talk: written.length > 0 ? written : spoken,
    /** What the person has told of themselves, the latest last. */
    told: said
      .flatMap(sentencesOf)
      .filter((text) => text.includes('我') && text.length <= LONGEST && !isQuestion(text) && !answerGrave(text, '')),
    days: from(daysOf(speaker)),
    tell: (fact: 'age' | 'abode' | 'afraid' | 'favourite' | 'yesterday' | 'doing') =>
      [speaker[fact] ?? ''].flat()[0] ?? '',
    /** Those whom it is linked with. */
    circle: relativesOf(world, user, agent).map(({ agent: other, role }) => ({
      name: other.name,
      role,
      days: from(daysOf(speakerOf(other))),
    })),
    deeds: pastBetween(world, user.id, agent.id, at),
    /** What it has shown its friends, the latest first. */
    moments: openSpace(user, world, now)
      .filter((post) => post.author === agent && isPast(post))
      .sort((one, other) => other.createdAt - one.createdAt),
    /** Between the two, the latest first. */
    calls: world.phone.callsOf(user.id).filter((call) => call.agent === agent && call.endedAt <= at),
  }
}

export type PhoneLife = ReturnType<typeof phoneLife>

/** On the day of the look without its date. */
export const timeSeen = (time: number, { at }: Pick<PhoneLife, 'at'>): string =>
  writeChinaTime(time)
    .slice(chinaDay(time) === chinaDay(at) ? 11 : 5, 16)
    .replace('T', ' ')

export const clockOf = (time: number) => writeChinaTime(time).slice(11, 16)
/** Nothing on the phone is later than the look at it: what would be was yesterday. */
export const lately = ({ at }: PhoneLife, time: string) => `${time <= clockOf(at) ? '' : '昨天 '}${time}`

/** Those whom it is linked with tell each other of their days. */
export const threadsOn = (life: PhoneLife, you: string) => [
  {
    contactName: you,
    relation: life.isCouple ? '最重要的人' : '',
    unread: 0,
    messages: life.talk.slice(-6).map(({ isOwn, text, at }) => ({
      sender: isOwn ? 'self' : 'other',
      text,
      time: timeSeen(at, life),
    })),
  },
  ...life.circle.map(({ name, role, days: [news = '在忙什么？'] }, index) => ({
    contactName: name,
    relation: role,
    unread: 0,
    messages: [
      { sender: 'other', text: news, time: lately(life, `09:${40 - (index % 10) * 3}`) },
      { sender: 'self', text: life.days[index] ?? '嗯，在听。', time: lately(life, `09:${42 - (index % 10) * 3}`) },
    ],
  })),
  {
    contactName: '写给自己',
    relation: '没有发出去的话',
    unread: 0,
    messages: life.days.slice(-2).map((text) => ({ sender: 'self', text, time: lately(life, '00:40') })),
  },
]

/** As its list of calls has them: whom the person called was called. */
export function callsOn(life: PhoneLife, you = '你') {
  const ours = life.calls.map(({ isIncoming, startedAt, answeredAt, endedAt }) => {
    const seconds = answeredAt === undefined ? 0 : Math.round((endedAt - answeredAt) / 1000)
    return {
      direction: isIncoming ? 'outgoing' : answeredAt === undefined ? 'missed' : 'incoming',
      contactName: you,
      relation: '',
      duration: answeredAt === undefined ? '' : seconds < 60 ? `${seconds} 秒` : `${Math.floor(seconds / 60)} 分钟`,
      time: timeSeen(startedAt, life),
    }
  })
  const others = life.circle.map(({ name, role }, index) => ({
    direction: 'outgoing',
    contactName: name,
    relation: role,
    duration: '6 分钟',
    time: `昨天 20:${50 - (index % 10) * 4}`,
  }))
  const unknown = { direction: 'missed', contactName: '', relation: '', duration: '', time: '上周' }
  return [...ours, ...others, unknown]
}
