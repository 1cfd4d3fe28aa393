import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../server'
import type { Closeness, Occasion } from '../words/answers'
import { answerGrave, isChild } from '../words/grave'
import { writeLetter } from '../words/letter'
import { readName } from '../words/sentences'
import { type Form, type Moment, speak } from '../words/speak'
import { speakerOf } from '../words/speaker'
import { chanceOf } from '../world/chance'
import type { Agent, Person } from '../world/records'
import { TALES, VERDICTS } from '../world/sampleTales'
import { companyIn, type Scope } from './company'
import { toldTo } from './deeds'
import { dateAhead } from './outings'
import { relativesOf } from './relations'
import { countSaid } from './sharedPast'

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

/** Whoever has said so much to an agent is no stranger to it. */
const ACQUAINTED = 8
/** Nobody remembers more sentences. */
const MEMORY = 300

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

  /** What the agent would answer at this moment, and at no other. */
  function answersNow(user: Person, agent: Agent) {
    const friend = friendOf(user, agent)
    const [first] = state.findChat(user.id, agent.id)?.messages ?? []
    const met = Math.min(friend?.since ?? now(), first?.createdAt ?? now())
    const count = (since: number) => chinaDay(now()) - chinaDay(since) + 1
    const together = friend?.couple && `，在一起第${count(friend.couple.since)}天`
    const { scheduledFor, place } = dateAhead(state, user.id, agent.id) ?? {}
    return {
      howLong: `今天是我们认识的第${count(met)}天${together ?? ''}。`,
      ...(scheduledFor && place && { appointed: `${tellTime(scheduledFor)}${place.name}，我记着呢。` }),
      ...(!friend?.couple &&
        state.phone.hasParted(user.id, agent.id) && { us: '我们分开了。不过朋友的那个位置，我还坐着。' }),
    }
  }

  function momentOf(user: Person, agent: Agent, heard = ''): Omit<Moment, 'said' | 'seed'> {
    const told = toldTo(state, user, agent, now())
    const name = told.flatMap((text) => readName(text) ?? []).at(-1) ?? speakerOf(agent).calls ?? user.name
    const hearsChild = isChild([...told, heard])
    const speaker = speakerOf(agent)
    const ties = relativesOf(state, user, agent).map(({ text }) => text)
    return {
      speaker: {
        ...speaker,
        ...answersNow(user, agent),
        knows: [...(speaker.knows ?? []), ...ties],
        isOnlyFriend: speaker.isOnlyFriend || hearsChild,
      },
      self: agent.name,
      name,
      closeness: hearsChild ? 'friend' : closenessOf(user, agent),
      told: [...told.slice(-MEMORY), `我叫${name}。`],
    }
  }

  return {
    say(user: Person, agent: Agent, talk: Talk, { heard, occasion, form, scope, seed = '' }: Turn): string {
      const isOwn = ({ from }: Talk[number]) => from === 'user' || from === user.id
      const said = joinTurns(talk, isOwn)
      const isPlayed = !answerGrave(heard ?? '', agent.name)
      const verdicts = VERDICTS[agent.name]
      if (verdicts && isPlayed) return chanceOf(`${heard} is it so?`).pick(verdicts)
      const tale = TALES[agent.name]
      if (tale && isPlayed) {
        const next = tale.find((part) => !said.some((line) => line.includes(part)))
        return next ?? tale[said.length % tale.length] ?? ''
      }
      const moment = momentOf(user, agent, heard)
      const knowsTime = !scope || companyIn(state).of(user, scope, agent.id).setting.real_time
      const speaker = knowsTime ? { ...moment.speaker, clock: tellTime(now()) } : moment.speaker
      return speak({ ...moment, speaker, said, seed: `${seed} ${said.length}`, heard, occasion }, form)
    },
    /** Of the two, because of what the agent is or how old the person says they are. */
    areOnlyFriends: (user: Person, agent: Agent): boolean => momentOf(user, agent).speaker.isOnlyFriend === true,
    /** `place`: how many the two have exchanged. */
    answerLetter: (user: Person, agent: Agent, { body, place }: { body: string; place: number }): string =>
      writeLetter(
        // letters bear the account's name, not that of whom somebody plays in chats
        { ...momentOf(user, agent, body), name: readName(body) ?? user.name, said: [], seed: `${place}` },
        body,
        place,
      ),
  }
}
