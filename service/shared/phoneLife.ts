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
/** Agents don't note down longer sentences of the user. */
const LONGEST = 40

/** What the agent tells about its days. */
const daysOf = ({ life }: Speaker): string[] => life.map(dropActs).filter((line) => line && !line.includes('{'))

/**
 * Everything that an agent's phone can show to a user at a certain time. It agrees with what the agent says in its
 * chats, and only mentions what the two have really done.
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
  // in the chat, the agent's texts also describe its gestures
  const spoken = linesOf(world.findChat(user.id, agent.id)?.messages).flatMap((line) => {
    const text = line.isOwn ? dropActs(line.text).trim() : line.text
    return text ? { ...line, text } : []
  })
  const said = [...spoken, ...written]
    .sort((one, other) => one.at - other.at)
    .flatMap(({ isOwn, text }) => (isOwn ? [] : text))
  /** Begins at another line every minute, so that each look shows something new. */
  const from = <T>(lines: readonly T[]): T[] => {
    const start = Math.floor(at / MINUTE) % Math.max(1, lines.length)
    return [...lines.slice(start), ...lines.slice(0, start)]
  }
  return {
    at,
    agent,
    from,
    isCouple: friend?.couple !== undefined,
    livesInCity: livesInCity(agent),
    /** The messages in the messenger or, if there are none, those of the chat. The latest is last. */
    talk: written.length > 0 ? written : spoken,
    /** What the user has said about themselves, the latest last. */
    told: said
      .flatMap(sentencesOf)
      .filter((text) => text.includes('我') && text.length <= LONGEST && !isQuestion(text) && !answerGrave(text, '')),
    days: from(daysOf(speaker)),
    tell: (fact: 'age' | 'abode' | 'afraid' | 'favourite' | 'yesterday' | 'doing') =>
      [speaker[fact] ?? ''].flat()[0] ?? '',
    /** The agents that are linked with this one. */
    circle: relativesOf(world, user, agent).map(({ agent: other, role }) => ({
      name: other.name,
      role,
      days: from(daysOf(speakerOf(other))),
    })),
    deeds: pastBetween(world, user.id, agent.id, at),
    /** The agent's posts for its friends, newest first. */
    moments: openSpace(user, world, now)
      .filter((post) => post.author === agent && isPast(post))
      .sort((one, other) => other.createdAt - one.createdAt),
    /** The calls between the two, newest first. */
    calls: world.phone.callsOf(user.id).filter((call) => call.agent === agent && call.endedAt <= at),
  }
}

export type PhoneLife = ReturnType<typeof phoneLife>

/** A time on the phone. The date is left out if it is today. */
export const timeSeen = (time: number, { at }: Pick<PhoneLife, 'at'>): string =>
  writeChinaTime(time)
    .slice(chinaDay(time) === chinaDay(at) ? 11 : 5, 16)
    .replace('T', ' ')

export const clockOf = (time: number) => writeChinaTime(time).slice(11, 16)
/** Adds "昨天" to a time of day that hasn't come yet, because the phone can't show anything from the future. */
export const lately = ({ at }: PhoneLife, time: string) => `${time <= clockOf(at) ? '' : '昨天 '}${time}`

/** The agent's conversations with the user, with the agents that it is linked with, and with itself. */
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

/** The calls in the agent's own list. A call from the user is incoming there. */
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
