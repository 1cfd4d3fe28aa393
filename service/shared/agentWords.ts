import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../server'
import type { Closeness } from '../words/answers'
import { writeLetter } from '../words/letter'
import { isGrave, type Occasion, readName } from '../words/occasions'
import { type Form, speak } from '../words/speak'
import { speakerOf } from '../words/speaker'
import { TALES, VERDICTS } from '../words/speakers/tales'
import { isChild, type Told } from '../words/told'
import { chanceOf } from '../world/chance'
import type { Agent, Person } from '../world/records'
import { companyIn, type Scope } from './company'
import { pastBetween } from './deeds'
import { dateAhead } from './outings'
import { tiesFor } from './relations'
import { countSaid } from './sharedPast'
import { toldTo } from './toldLines'

/** What was said where they speak, the oldest first; from "user" or the person's id it is the person's. */
export type Talk = readonly { readonly from: string; readonly text: string }[]

interface Turn {
  /** What the agent answers, in words or without; neither: it speaks of its own accord. */
  readonly heard?: string
  readonly occasion?: Occasion
  readonly form?: Form
  /** Only where the user can keep the time from it. */
  readonly scope?: Scope
  /** Asks for other words for the same. */
  readonly seed?: string
}

const HOUR = 3_600_000
/** Whoever has said so much to an agent is no stranger to it. */
const ACQUAINTED = 8

/** "1月1日" */
function tellDate(at: number): string {
  const [, month, day] = writeChinaTime(at).split(/[-T]/).map(Number)
  return `${month}月${day}日`
}

/** "1月1日，星期五，5点42分。" */
function tellTime(now: number): string {
  const [, month, day, hour, minute] = writeChinaTime(now)
    .split(/[-T:.]/)
    .map(Number)
  return `${month}月${day}日，星期${'四五六日一二三'[chinaDay(now) % 7]}，${hour}点${minute ? `${minute}分` : '整'}。`
}

/** What the agents said, by turns: several messages in a row may be parts of one sentence. */
function joinTurns(talk: Talk, isOwn: (line: Talk[number]) => boolean): string[] {
  const turns: string[] = []
  for (const [place, line] of talk.entries()) {
    const before = talk[place - 1]
    if (isOwn(line)) continue
    if (before && !isOwn(before)) turns.push(`${turns.pop()}${line.text}`)
    else turns.push(line.text)
  }
  return turns
}

/** What people last called themselves. */
function lastName(lines: readonly Pick<Told, 'text' | 'name'>[]): string | undefined {
  const line = lines.findLast(({ text, name }) => name || readName(text))
  return line && (line.name || readName(line.text))
}

/** Everything that agents say, wherever they say it: `service/words` has the words, here is who speaks to whom. */
export function agentWords({ state, now }: Pick<Service, 'state' | 'now'>) {
  const friendOf = (user: Person, agent: Agent) =>
    state.phone.friendsOf(user.id).find((one) => one.agent.id === agent.id)
  const closenessOf = (user: Person, agent: Agent): Closeness => {
    const friend = friendOf(user, agent)
    if (friend) return friend.couple ? 'partner' : 'friend'
    const isKnown = agent.authorId === user.id || countSaid(state, user.id, agent.id) >= ACQUAINTED
    return isKnown ? 'friend' : 'stranger'
  }
  const momentOf = (user: Person, agent: Agent, heard = '') => {
    const told = toldTo(state, user, agent, now())
    const hearsChild = isChild([...told, { text: heard, daysAgo: 0 }])
    const friend = friendOf(user, agent)
    const [first] = state.findChat(user.id, agent.id)?.messages ?? []
    const met = Math.min(friend?.since ?? now(), first?.createdAt ?? now())
    const dayOf = (since: number) => ({ count: chinaDay(now()) - chinaDay(since) + 1, date: tellDate(since) })
    const { scheduledFor, place } = dateAhead(state, user.id, agent.id) ?? {}
    const ties = tiesFor(state, user, agent)
    const speaker = { ...speakerOf(agent), ties, ...(hearsChild ? { isOnlyFriend: true } : {}) }
    return {
      speaker,
      self: agent.name,
      name: lastName(told) || speaker.calls || user.name,
      closeness: hearsChild ? 'friend' : closenessOf(user, agent),
      told,
      day: { known: dayOf(met), together: friend?.couple && dayOf(friend.couple.since) },
      hasParted: state.phone.hasParted(user.id, agent.id),
      deeds: pastBetween(state, user.id, agent.id, now()),
      ahead:
        scheduledFor && place
          ? `${tellDate(scheduledFor)}${writeChinaTime(scheduledFor).slice(11, 16)}，${place.name}`
          : undefined,
      // China's, whose clocks are eight hours ahead
      hour: Math.floor(now() / HOUR + 8) % 24,
    }
  }

  return {
    say(user: Person, agent: Agent, talk: Talk, { heard, occasion, form, scope, seed = '' }: Turn): string {
      const isOwn = ({ from }: Talk[number]) => from === 'user' || from === user.id
      const said = joinTurns(talk, isOwn)
      const isPlayed = !isGrave(heard ?? '')
      const verdicts = VERDICTS[agent.name]
      if (verdicts && isPlayed) return chanceOf(`${heard} is it so?`).pick(verdicts)
      const tale = TALES[agent.name]
      if (tale && isPlayed) {
        const next = tale.find((part) => !said.some((line) => line.includes(part)))
        return next ?? tale[said.length % tale.length] ?? ''
      }
      const knowsTime = !scope || companyIn(state).of(user, scope, agent.id).setting.real_time
      const moment = {
        ...momentOf(user, agent, heard),
        ...(knowsTime ? { clock: tellTime(now()) } : { hour: undefined }),
      }
      // what was said just now may not be written down yet
      const name = readName(heard ?? '') ?? moment.name
      return speak({ ...moment, said, seed: `${seed} ${said.length}`, name, heard, occasion }, form)
    },
    /** Of the two, because of what the agent is or how old the person says they are. */
    areOnlyFriends: (user: Person, agent: Agent): boolean => momentOf(user, agent).speaker.isOnlyFriend === true,
    /** Letters bear the account's name: they aren't from whom somebody plays in chats. */
    answerLetter(user: Person, agent: Agent, letter: { body: string; place: number }) {
      const moment = momentOf(user, agent)
      const said = moment.told.filter(({ name }) => !name)
      return writeLetter({ ...moment, name: lastName([...said, { text: letter.body }]) ?? user.name, ...letter })
    },
  }
}
